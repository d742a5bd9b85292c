#include "engine/drawing/Daylight.h"

#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Shader.h"

namespace {

constexpr float SUN_STRENGTH = 6.4f;
constexpr Vec3 MOONLIGHT{0.10f, 0.17f, 0.30f}, MOONLIT_AIR{0.08f, 0.14f, 0.27f};

Vec3 raised(Vec3 direction) {
    const float height = (direction.y + std::sqrt(direction.y * direction.y + 0.1f)) / 2;
    return glm::normalize(Vec3(direction.x, height, direction.z));
}

} // namespace

Daylight::Daylight(const Environment& air, const Sun* sun) {
    _ambient = to_light(air.ambient_color) * air.ambient_energy;
    _ambient_above = to_light(air.ambient_above.value_or(air.ambient_color)) * air.ambient_energy;
    _fog_color = to_light(air.fog_color) * air.fog_energy * 1.32f;
    if (sun) {
        _to_sun = -sun->world_transform().forward();
        _low_sun = std::clamp(1 - std::abs(_to_sun.y) * 7.6f, 0.0f, 1.0f);
        // A low sun is golden and looks strong against the dim sky.
        const Vec3 golden(sun->color.r, sun->color.g, sun->color.b);
        beam = glm::mix(to_light(sun->color), golden, _low_sun / 2) * sun->energy * SUN_STRENGTH *
               (1 + 0.7f * _low_sun);
        to_beam = raised(_to_sun);
        has_shadows = sun->shadow_radius > 0;
    }

    const Material* sky = air.sky ? air.sky->material.get() : nullptr;
    const auto of_sky = [&](const char* name) {
        return sky ? Vec3(sky->get(name) * sky->get(name)) : Vec3(0);
    };
    _horizon = sky ? of_sky("sky_horizon_color") * air.background_energy : _fog_color;
    _top = sky ? of_sky("sky_top_color") * air.background_energy : _fog_color;
    _horizon_away = sky ? of_sky("away_horizon_color") * air.background_energy : _fog_color;
    _top_away = sky ? of_sky("away_top_color") * air.background_energy : _fog_color;

    // Thick air is milky.
    const float milky = std::clamp(air.fog_aerial_perspective * 1.6f - 0.85f, 0.0f, 0.6f);
    for (Vec3* color : {&_horizon, &_horizon_away, &_fog_color})
        *color = glm::mix(*color, Vec3(glm::dot(*color, Vec3(0.36f, 0.42f, 0.22f))), milky);

    const float moon = sky ? std::sqrt(sky->get("moon_visibility").x) : 0,
                disc = sky ? sky->get("sun_visibility").x : 0;
    _road = Vec4(of_sky("sun_color"), _low_sun * std::min(disc * 2, 1.0f));
    for (Vec3* sky_color : {&_horizon, &_horizon_away}) *sky_color += MOONLIT_AIR * (moon * 0.35f);
    for (Vec3* sky_color : {&_top, &_top_away}) *sky_color += MOONLIT_AIR * (moon * 0.09f);
    _ambient += MOONLIT_AIR * moon;
    _ambient_above += MOONLIT_AIR * moon;
    if (sun && sun->energy <= 0) {
        // It takes over when it has risen a little.
        const float risen = moon * std::clamp((-_to_sun.y - 0.13f) * 6, 0.0f, 1.0f);
        beam = MOONLIGHT * risen;
        to_beam = raised(-_to_sun);
        _road = Vec4(of_sky("moon_color") * 0.25f, risen);
    }
    _of_hour = glm::mix(_ambient, _ambient_above, 0.8f) * 0.62f + beam * glm::mix(0.78f, 0.6f, _low_sun);
    // Moonlight leaves animals some of their colour, so that friends know each other at night.
    _of_hour = glm::mix(_of_hour, Vec3(glm::dot(_of_hour, Vec3(0.4f))), 0.5f * moon);
    _haze = std::clamp(air.fog_aerial_perspective * 2 - 1, 0.0f, 0.7f);
    // The lower the sun, the more of the sky's colours hangs in the air.
    _fog = Vec4(air.fog_begin, 1 / std::max(air.fog_end - air.fog_begin, 0.01f), air.fog_curve,
                glm::mix(air.fog_aerial_perspective, 0.9f, _low_sun * 0.8f));
}

void Daylight::set_on(Shader& shader) const {
    shader.set("ambient", _ambient);
    shader.set("ambient_above", _ambient_above);
    shader.set("beam", beam);
    shader.set("to_beam", to_beam);
    shader.set("light_of_hour", _of_hour);
    shader.set("to_sun", _to_sun);
    shader.set("low_sun", _low_sun);
    shader.set("sky_horizon", _horizon);
    shader.set("sky_top", _top);
    shader.set("sky_horizon_away", _horizon_away);
    shader.set("sky_top_away", _top_away);
    shader.set("road", _road);
    shader.set("fog_color", _fog_color);
    shader.set("fog", _fog);
    shader.set("haze", _haze);
}
