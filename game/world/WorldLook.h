#pragma once

#include <array>

#include "engine/core/Math.h"

struct Environment;
struct Material;
class Sun;

// How the world looks at one hour in one weather, or between two weathers.
struct WorldLook {
    // Weathers by their number: sunny, cloudy, rainy, foggy. t is 0 in the first and 1 in the second.
    WorldLook(double hour, int from_weather, int to_weather, double t);

    double daylight, warmth; // warmth is 1 at sunrise and sunset
    Vec3 sun_direction;      // from the world towards the sun
    Quat sun_rotation;
    double rain; // the share of the drops that fall

    void apply(Environment& environment, Sun& sun) const;
    void apply_to_water(Material& water) const;

private:
    double _by_weather(double sunny, double cloudy, double rainy, double foggy) const;
    Color _by_hour(const Color& night, const Color& day, const Color& warm) const;

    int _from, _to;
    double _t;
};
