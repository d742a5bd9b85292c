/*
 * Works out how light, sky, fog and water look at one hour in one weather or between two. The
 * constructor boils the hour down to daylight and warmth and the weathers to a mix, and derives
 * sun, lamps, rain and veil from them. apply and apply_to_water change nothing in the look itself;
 * they write the results into an environment, a sun or a water material. Colours come from the
 * hour through _by_hour, while most strengths are a night-to-day mix multiplied by a factor from
 * _by_weather.
 */
#include "game/world/WorldLook.h"

#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Sun.h"

namespace {

constexpr double SUN_YAW_DEGREES = -32;

constexpr Color NIGHT_SKY_TOP{0.026f, 0.05f, 0.105f}, DAY_SKY_TOP{0.204f, 0.498f, 0.643f},
    WARM_SKY_TOP{0.31f, 0.3f, 0.42f};
constexpr Color NIGHT_SKY_HORIZON{0.1f, 0.17f, 0.28f}, DAY_SKY_HORIZON{0.663f, 0.843f, 0.847f},
    WARM_SKY_HORIZON{0.96f, 0.48f, 0.22f};
constexpr Color NIGHT_GROUND_BOTTOM{0.02f, 0.04f, 0.08f}, DAY_GROUND_BOTTOM{0.157f, 0.361f, 0.439f},
    WARM_GROUND_BOTTOM{0.2f, 0.14f, 0.16f};
constexpr Color NIGHT_GROUND_HORIZON{0.075f, 0.135f, 0.22f}, DAY_GROUND_HORIZON{0.549f, 0.749f, 0.765f},
    WARM_GROUND_HORIZON{0.82f, 0.34f, 0.18f};
constexpr Color NIGHT_AMBIENT{0.28f, 0.35f, 0.48f}, DAY_AMBIENT{0.82f, 0.9f, 0.92f},
    WARM_AMBIENT{0.92f, 0.58f, 0.4f};
constexpr Color NIGHT_FOG{0.13f, 0.21f, 0.32f}, DAY_FOG{0.549f, 0.749f, 0.765f},
    WARM_FOG{0.74f, 0.39f, 0.27f};
constexpr Color NIGHT_SUN{0.35f, 0.44f, 0.62f}, DAY_SUN{0.88f, 0.94f, 0.96f}, WARM_SUN{1.0f, 0.58f, 0.3f};
constexpr Color NIGHT_WATER_TINT{0.34f, 0.48f, 0.58f}, DAY_WATER_TINT{1, 1, 1},
    WARM_WATER_TINT{0.78f, 0.62f, 0.58f};
constexpr Color DAY_SUN_DISC{1.0f, 0.86f, 0.46f}, WARM_SUN_DISC{1.0f, 0.45f, 0.16f},
    MOON_DISC{0.78f, 0.88f, 1.0f};
// On the side away from a low sun the sky is violet, in the morning rosy and brighter. That side lights
// whatever looks up, or all the land would turn orange.
constexpr Color DUSK_AWAY_TOP{0.30f, 0.33f, 0.48f}, DAWN_AWAY_TOP{0.52f, 0.74f, 0.98f};
constexpr Color DUSK_AWAY_HORIZON{0.72f, 0.50f, 0.56f}, DAWN_AWAY_HORIZON{1.12f, 0.94f, 0.93f};
constexpr Color DUSK_AMBIENT_ABOVE{0.80f, 0.70f, 0.84f}, DAWN_AMBIENT_ABOVE{1.0f, 0.98f, 0.98f};

// Clouds let a low sun through as a pale glow, and spread it over the whole sky and the sea.
constexpr Color VEILED_TOP{0.62f, 0.74f, 0.86f}, VEILED_HORIZON{1.5f, 1.2f, 0.9f},
    VEILED_AWAY_HORIZON{1, 1.07f, 1.15f}, VEILED_WATER{0.7f, 0.68f, 0.66f};

// Taken from the clock's own constants, so that the light turns in the same hours as its phases:
// from 7:30 to 8:30 and from 19:30 to 20:30.
constexpr double DAWN = WorldTimeService::DAY_START_HOUR, DUSK = WorldTimeService::NIGHT_START_HOUR,
                 HALF = WorldTimeService::TRANSITION_HALF_HOURS;

// Rises from 0 to 1 with no slope at either end, so nothing starts or stops with a jerk. Outside
// the range it stays at 0 or 1; from and to must differ, as their distance is the divisor.
double ease_between(double from, double to, double x) {
    const double part = std::clamp((x - from) / (to - from), 0.0, 1.0);
    return part * part * (3 - 2 * part);
}

double mix_reals(double a, double b, double part) { return a + (b - a) * part; }

// 0 at night, 1 by day, eased over an hour around 8 and 20. At 7:45 a quarter of the dawn has
// passed, which gives 0.0625 * 2.5 = 0.156; at 8:00 it is 0.5.
double daylight_at(double hour) {
    if (hour >= DAWN - HALF && hour < DAWN + HALF) return ease_between(DAWN - HALF, DAWN + HALF, hour);
    if (hour >= DUSK - HALF && hour < DUSK + HALF) return 1 - ease_between(DUSK - HALF, DUSK + HALF, hour);
    return hour >= DAWN && hour < DUSK ? 1 : 0;
}

// Two straight peaks of half an hour to each side: 1 at 8:00, 0.5 at 8:15, 0 from 8:30 on, and the
// same around 20:00.
double warmth_at(double hour) {
    return std::max({0.0, 1 - std::abs(hour - DAWN) / HALF, 1 - std::abs(hour - DUSK) / HALF});
}

} // namespace

// The weathers and t are set before the body, because _by_weather reads them there. Daylight and
// warmth must come before the lamps and the veil, which are built on them.
WorldLook::WorldLook(double hour, Weather from, Weather to, double t) : _from(from), _to(to), _t(t) {
    hour = WorldTimeService::wrap_hours(hour);
    daylight = daylight_at(hour);
    warmth = warmth_at(hour);
    // A full circle a day that starts at sunrise: 0 at 8:00 with the sun on the horizon, a quarter
    // at 14:00 with the sun straight overhead, a half at 20:00, and straight below at 2:00.
    const double turn = 2 * PI * WorldTimeService::wrap_hours(hour - DAWN) / 24,
                 yaw = glm::radians(SUN_YAW_DEGREES);
    sun_direction = Vec3(std::sin(yaw) * std::cos(turn), std::sin(turn), std::cos(yaw) * std::cos(turn));
    // The same two angles as in sun_direction, the tilt about x first and the yaw after it. The
    // tilt is negative because a positive turn about x would push the z axis down instead of up.
    sun_rotation = yaw_rotation(float(yaw)) * glm::angleAxis(float(-turn), Vec3(1, 0, 0));
    is_morning = hour < 12;
    // Lamps go out in the first half of dawn and come on in the first half of dusk. At 8:00 and at
    // 20:00 daylight is 0.5, which gives 0 in the morning and 1 in the evening. The clamp keeps
    // deep night at 1, where the evening side would give 2.
    lamps = std::clamp(is_morning ? 1 - 2 * daylight : 2 - 2 * daylight, 0.0, 1.0);
    lamps_in_air = _by_weather(0, 0, 0.6, 0.8);
    rain = _by_weather(0, 0, 1, 0);
    // Doubled daylight holds the veil back before sunrise and reaches its full share at 8:00. Rain
    // then gives 1 in the morning and 0.5 in the evening, clouds a quarter of that.
    _veil = warmth * std::min(2 * daylight, 1.0) * _by_weather(0, 0.25, 1, 0) * (is_morning ? 1 : 0.5);
}

// The weather is the index, so the four values must stand in the order of the enum. Halfway from
// sunny to rainy, a fog that begins at 42 and at 20 begins at 31.
double WorldLook::_by_weather(double sunny, double cloudy, double rainy, double foggy) const {
    const double values[] = {sunny, cloudy, rainy, foggy};
    return mix_reals(values[_from], values[_to], _t);
}

// The warm colour is laid over the mix of night and day. At 8:00 warmth is 1 and hides both; at
// 7:30 and 8:30 it is 0 and leaves pure night or pure day.
Color WorldLook::_by_hour(const Color& night, const Color& day, const Color& warm) const {
    return night.mixed(day, float(daylight)).mixed(warm, float(warmth));
}

// Overwrites the sky material in place, so the environment must have a sky with a material, and
// whoever shares that material sees the change.
void WorldLook::apply(Environment& air, Sun& sun) const {
    const auto by_day = [&](double night, double day) { return mix_reals(night, day, daylight); };
    Material& sky = *air.sky->material;
    sky.set("sky_top_color", _by_hour(NIGHT_SKY_TOP, DAY_SKY_TOP, WARM_SKY_TOP));
    sky.set("sky_horizon_color", _by_hour(NIGHT_SKY_HORIZON, DAY_SKY_HORIZON, WARM_SKY_HORIZON));
    // Only the warm colour differs from the side of the sun, so both sides agree again once warmth
    // is 0.
    sky.set("away_top_color",
            _by_hour(NIGHT_SKY_TOP, DAY_SKY_TOP, is_morning ? DAWN_AWAY_TOP : DUSK_AWAY_TOP));
    sky.set("away_horizon_color",
            _by_hour(NIGHT_SKY_HORIZON, DAY_SKY_HORIZON, is_morning ? DAWN_AWAY_HORIZON : DUSK_AWAY_HORIZON));
    // The strength of the veil travels as alpha; the colours themselves stay fixed.
    sky.set("veiled_top_color", VEILED_TOP.with_alpha(float(_veil)));
    sky.set("veiled_horizon_color", VEILED_HORIZON.with_alpha(float(_veil)));
    sky.set("veiled_away_horizon_color", VEILED_AWAY_HORIZON.with_alpha(float(_veil)));
    sky.set("ground_bottom_color", _by_hour(NIGHT_GROUND_BOTTOM, DAY_GROUND_BOTTOM, WARM_GROUND_BOTTOM));
    sky.set("ground_horizon_color", _by_hour(NIGHT_GROUND_HORIZON, DAY_GROUND_HORIZON, WARM_GROUND_HORIZON));
    air.background_energy = float(by_day(0.52, 0.85) * _by_weather(1, 0.82, 0.66, 1));

    air.ambient_color = _by_hour(NIGHT_AMBIENT, DAY_AMBIENT, WARM_AMBIENT);
    air.ambient_above =
        _by_hour(NIGHT_AMBIENT, DAY_AMBIENT, is_morning ? DAWN_AMBIENT_ABOVE : DUSK_AMBIENT_ABOVE);
    air.ambient_energy = float(by_day(0.66, 1.08) * _by_weather(1, 0.88, 0.76, 0.82));
    // The root lets cloudy light spread early in the dawn: daylight of 0.25 already counts as 0.5.
    // A clear sunrise has no share from the weather and gets 0.4 from its warmth instead.
    air.spread_light =
        float(std::max(_by_weather(0, 0.4, 0.9, 0.6) * std::sqrt(daylight), is_morning ? 0.4 * warmth : 0) +
              0.25 * _veil);

    air.fog_color = _by_hour(NIGHT_FOG, DAY_FOG, WARM_FOG);
    air.fog_energy = float(by_day(0.56, 0.82) * _by_weather(1, 0.92, 0.82, 1.05));
    air.fog_aerial_perspective = float(_by_weather(0.35, 0.48, 0.62, 0.92));
    air.fog_curve = float(_by_weather(1.6, 1.5, 1.4, 1.18));
    air.fog_begin = float(_by_weather(42, 32, 20, 3));
    air.fog_end = float(_by_weather(170, 140, 95, 28));

    air.brightness = float(by_day(0.93, 0.98) * _by_weather(1, 0.97, 0.92, 1));
    air.saturation = float(by_day(0.82, 0.91) * _by_weather(1, 0.88, 0.78, 1));
    air.wind = float(_by_weather(1, 1.2, 1.7, 0.6));
    air.rain = float(rain);

    sun.set_rotation(sun_rotation);
    sky.set("sun_direction", sun_direction);
    sky.set("sun_color", DAY_SUN_DISC.mixed(WARM_SUN_DISC, float(warmth)));
    sky.set("sun_visibility", float(daylight * _by_weather(1, 0.65, 0.28, 1)));
    // The moon stands opposite the sun, so it rises as the sun sets and fades in as daylight fades
    // out.
    sky.set("moon_direction", -sun_direction);
    sky.set("moon_color", MOON_DISC);
    sky.set("moon_visibility", float((1 - daylight) * _by_weather(1, 0.72, 0.36, 1)));
    sky.set("cloud_cover", float(_by_weather(0, 0.6, 1, 0)));
    sun.color = _by_hour(NIGHT_SUN, DAY_SUN, WARM_SUN);
    // With no daylight the energy is 0, so the night colour of the sun shows only during dawn and
    // dusk.
    sun.energy = float(by_day(0, 0.1) * _by_weather(1, 0.55, 0.25, 0.35));
}

void WorldLook::apply_to_water(Material& water) const {
    const Color tint = _by_hour(NIGHT_WATER_TINT, DAY_WATER_TINT, WARM_WATER_TINT);
    // Even at night a third of the brightness stays. At 8:00 in the sun it is 0.34 + 0.66 * 0.5 =
    // 0.67.
    const auto brightness = float(mix_reals(0.34, 1.0, daylight) * _by_weather(1, 0.9, 0.78, 1));
    water.set("environment_tint", tint);
    water.set("environment_brightness", brightness);
    // Both in one, and what the sky adds: all that the shaders ask for.
    water.set("environment_light", Color(tint.r * brightness, tint.g * brightness, tint.b * brightness)
                                       .mixed(VEILED_WATER, float(_veil)));
}
