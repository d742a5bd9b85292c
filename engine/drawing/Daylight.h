#pragma once

#include "engine/core/Math.h"

class Shader;
class Sun;
struct Environment;

// Light adds up in linear colours. The square of what a screen is told comes close enough.
inline Vec3 to_light(const Color& color) {
    return Vec3(color.r * color.r, color.g * color.g, color.b * color.b);
}

// All the light of a stage at one moment, as its shaders want it. What is low on the sky still shines a
// little from above, so that the longest shadows end somewhere.
struct Daylight {
    // Without a sun there are neither shadows nor night.
    Daylight(const Environment& air, const Sun* sun);

    void set_on(Shader& shader) const;

    Vec3 beam{0}, to_beam = UP; // what throws shadows: the sun, or by night the moon
    bool has_shadows = false;

private:
    Vec3 _to_sun = UP;
    float _low_sun = 0;
    Vec3 _ambient, _ambient_above, _of_hour;
    Vec3 _horizon, _top, _horizon_away, _top_away;
    Vec4 _road{0}; // of the sun or the moon on the water: its colour, and how strong it is
    Vec3 _fog_color;
    Vec4 _fog;
    float _haze = 0;
};
