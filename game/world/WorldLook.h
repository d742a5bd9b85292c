#pragma once

#include "game/world/WorldWeatherService.h"

struct Environment;
struct Material;
class Sun;

// How the world looks at one hour in one weather, or between two weathers.
struct WorldLook {
    using Weather = WorldWeatherService::Weather;

    // t is 0 in the first weather and 1 in the second.
    WorldLook(double hour, Weather from, Weather to, double t);

    double daylight, warmth; // warmth is 1 at sunrise and sunset
    bool is_morning;
    Vec3 sun_direction; // from the world towards the sun
    Quat sun_rotation;
    double lamps;        // how brightly they burn: from before sunset until sunrise
    double lamps_in_air; // in rain and fog their glow is seen by day too
    double rain;         // the share of the drops that fall

    void apply(Environment& environment, Sun& sun) const;
    void apply_to_water(Material& water) const;

private:
    double _by_weather(double sunny, double cloudy, double rainy, double foggy) const;
    Color _by_hour(const Color& night, const Color& day, const Color& warm) const;

    Weather _from, _to;
    double _t;
    double _veil; // how much clouds veil a low sun
};
