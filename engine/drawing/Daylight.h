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
class Daylight {
public:
    // Without a sun there are neither shadows nor night.
    Daylight(const Environment& air, const Sun* sun);

    void set_on(Shader& shader) const;

    // What throws shadows: the sun, or by night the moon.
    Vec3 to_beam() const { return _to_beam; }
    bool has_shadows() const { return _has_shadows && _beam != Vec3(0); }
    // Whether there is a moon, or a sun so low that it lays a road on the water.
    bool is_dark() const { return _moon > 0 || _road.w > 0; }
    float haze() const { return _haze; } // 0 in clear air, 0.7 in thick fog

private:
    void _shine(const Sun& sun);
    void _spread(float share);
    void _color_sky(const Environment& air);
    void _let_moon_rise(const Environment& air);
    void _fill_air(const Environment& air);

    Vec3 _beam{0}, _to_beam = UP, _to_sun = UP;
    bool _has_shadows = false;
    float _low_sun = 0, _moon = 0;
    Vec3 _ambient, _ambient_above, _of_hour;
    Vec3 _horizon, _top, _horizon_away, _top_away; // towards the sun and on the other side
    Vec3 _air, _air_away;                          // what far things fade into
    Vec3 _fog;
    float _haze = 0;
    Vec4 _road{0}; // of the sun or the moon on the water: its colour, and how strong it is
};
