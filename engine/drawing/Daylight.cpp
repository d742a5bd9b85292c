#include "engine/drawing/Daylight.h"

#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/Sun.h"

namespace {

constexpr float SUN_STRENGTH = 6.4f;
constexpr Vec3 MOONLIGHT{0.10f, 0.17f, 0.30f}, MOONLIT_AIR{0.08f, 0.14f, 0.27f};

Vec3 raised(Vec3 direction) {
    const float height = (direction.y + std::sqrt(direction.y * direction.y + 0.1f)) / 2;
    return glm::normalize(Vec3(direction.x, height, direction.z));
}

Vec3 grey_of(Vec3 light) { return Vec3(glm::dot(light, Vec3(0.36f, 0.42f, 0.22f))); }

Vec3 light_of(const Environment& air, const char* sky_color) {
    return air.sky ? Vec3(air.sky->material->get(sky_color) * air.sky->material->get(sky_color)) : Vec3(0);
}

// The alpha of the second one tells how much of it there is.
Vec3 light_of(const Environment& air, const char* sky_color, const char* veiled_color) {
    const float veil = air.sky ? air.sky->material->get(veiled_color).w : 0;
    return glm::mix(light_of(air, sky_color), light_of(air, veiled_color), veil) * air.background_energy;
}

} // namespace

Daylight::Daylight(const Environment& air, const Sun* sun) {
    _ambient = to_light(air.ambient_color) * air.ambient_energy;
    _ambient_above = to_light(air.ambient_above.value_or(air.ambient_color)) * air.ambient_energy;
    if (sun) _shine(*sun);
    _spread(air.spread_light);
    _color_sky(air);
    _let_moon_rise(air);
    _fill_air(air);
    _ambient = glm::mix(_ambient, _ambient_above, _haze); // in fog light comes from everywhere
    _of_hour = glm::mix(_ambient, _ambient_above, 0.8f) * 0.62f + _beam * glm::mix(0.78f, 1.1f, _low_sun);
    // Moonlight leaves animals some of their colour, so that friends know each other at night.
    _of_hour = glm::mix(_of_hour, grey_of(_of_hour) * 1.2f, 0.5f * _moon);
}

void Daylight::_shine(const Sun& sun) {
    _to_sun = -sun.world_transform().forward();
    _to_beam = raised(_to_sun);
    _low_sun = std::clamp(1 - std::abs(_to_sun.y) * 7.6f, 0.0f, 1.0f);
    // A low sun is golden and looks strong against the dim sky.
    const Vec3 golden(sun.color.r, sun.color.g, sun.color.b);
    _beam = glm::mix(to_light(sun.color), golden, _low_sun / 2) *
            (sun.energy * SUN_STRENGTH * (1 + 0.4f * _low_sun));
    _has_shadows = sun.shadow_radius > 0;
}

// It comes from everywhere and has less colour: so white stays white in rain, in fog and in the morning.
void Daylight::_spread(float share) {
    const Vec3 everywhere = grey_of(_ambient_above) * (0.62f * share);
    for (Vec3* light : {&_ambient, &_ambient_above}) {
        *light += everywhere;
        *light = glm::mix(*light, grey_of(*light), share / 2);
    }
    _beam = glm::mix(_beam, grey_of(_beam), share);
}

void Daylight::_color_sky(const Environment& air) {
    _horizon = light_of(air, "sky_horizon_color", "veiled_horizon_color");
    _top = light_of(air, "sky_top_color", "veiled_top_color");
    _horizon_away = light_of(air, "away_horizon_color", "veiled_away_horizon_color");
    _top_away = light_of(air, "away_top_color", "veiled_top_color");
    // Thick air is milky, and clouds take the colour from a low sun's sky.
    const float clouds = air.sky ? air.sky->material->get("cloud_cover").x : 0;
    const float milky =
        std::max(std::clamp(air.fog_aerial_perspective * 1.6f - 0.85f, 0.0f, 0.6f), 0.55f * clouds);
    for (Vec3* color : {&_horizon, &_horizon_away}) *color = glm::mix(*color, grey_of(*color), milky);
}

void Daylight::_let_moon_rise(const Environment& air) {
    if (!air.sky) return;
    _road = Vec4(light_of(air, "sun_color"),
                 _low_sun * std::min(air.sky->material->get("sun_visibility").x * 2, 1.0f));
    _moon = std::sqrt(air.sky->material->get("moon_visibility").x);
    if (_moon <= 0) return;
    for (Vec3* color : {&_horizon, &_horizon_away}) *color += MOONLIT_AIR * (_moon * 0.35f);
    for (Vec3* color : {&_top, &_top_away}) *color += MOONLIT_AIR * (_moon * 0.09f);
    // Rain clouds hide the moon, but spread its light.
    const float spread = _moon * (1 + 1.2f * air.rain);
    for (Vec3* color : {&_ambient, &_ambient_above}) *color += MOONLIT_AIR * spread;
    if (_beam != Vec3(0)) return;
    // It takes over from the sun when it has risen a little.
    const float risen = _moon * std::clamp((-_to_sun.y - 0.135f) * 6, 0.0f, 1.0f);
    _beam = MOONLIGHT * risen;
    _to_beam = raised(-_to_sun);
    _road = Vec4(light_of(air, "moon_color") * 0.25f, risen * _moon * _moon); // none through rain clouds
}

void Daylight::_fill_air(const Environment& air) {
    _haze = std::clamp(air.fog_aerial_perspective * 2 - 1, 0.0f, 0.7f);
    _road.w *= std::max(1 - _haze * 1.5f, 0.0f); // in fog nothing glitters
    _fog = Vec3(air.fog_begin, 1 / std::max(air.fog_end - air.fog_begin, 0.01f), air.fog_curve);
    const Vec3 fog = to_light(air.fog_color) * air.fog_energy * 1.32f;
    _air = _air_away = fog;
    if (!air.sky) return;
    // The lower the sun, the more of the sky's colours hangs in the air.
    const float sky_part = glm::mix(air.fog_aerial_perspective, 0.9f, _low_sun * 0.8f);
    const float glow = 1.24f - 0.16f * _low_sun;
    _air = glm::mix(fog, _horizon * glow, sky_part);
    _air_away = glm::mix(fog, _horizon_away * glow, sky_part);
    // Thick fog is as pale as the light that falls on it: golden before a low sun, blue by night.
    const float day = std::min(air.sky->material->get("sun_visibility").x * 2, 1.0f), low = _low_sun * day;
    const Vec3 lit = _ambient_above * 0.46f + grey_of(_ambient_above) * (0.32f * day);
    _air = glm::mix(_air, lit * glm::mix(Vec3(1), Vec3(1.22f, 1.0f, 0.72f), low), _haze * 1.25f);
    _air_away = glm::mix(_air_away, lit * glm::mix(Vec3(1), Vec3(0.94f, 0.97f, 1.0f), low), _haze * 1.25f);
}

void Daylight::set_on(Shader& shader) const {
    shader.set("ambient", _ambient);
    shader.set("ambient_above", _ambient_above);
    shader.set("beam", _beam);
    shader.set("to_beam", _to_beam);
    shader.set("light_of_hour", _of_hour);
    shader.set("to_sun", _to_sun);
    shader.set("low_sun", _low_sun);
    shader.set("sky_horizon", _horizon);
    shader.set("sky_top", _top);
    shader.set("sky_horizon_away", _horizon_away);
    shader.set("sky_top_away", _top_away);
    shader.set("road", _road);
    shader.set("air", _air);
    shader.set("air_away", _air_away);
    shader.set("fog", _fog);
    shader.set("haze", _haze);
    const float bank = (_haze + 0.001f) / 10;
    shader.set("banks", Vec2(1 / bank, bank));
}
