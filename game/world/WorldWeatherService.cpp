/*
 * Decides which weather reigns and for how long. With authority it follows a daily plan read off
 * the clock if there is one, and otherwise draws a new weather whenever the time of the last runs
 * out. Without authority it takes its weather from snapshots. Every change of weather passes
 * through _set_weather, which stores it, keeps the tracked copy and emits weather_changed.
 */
#include "game/world/WorldWeatherService.h"

void WorldWeatherService::PlannedWeather::describe(Entries<PlannedWeather>& entries) {
    entries.add("start_hour", &PlannedWeather::start_hour);
    entries.add("weather", &PlannedWeather::weather, SUNNY, FOGGY);
    entries.must(
        [](const PlannedWeather& planned) { return WorldTimeService::is_valid_hour(planned.start_hour); });
}

void WorldWeatherService::_set_authority(bool has_authority) {
    _has_authority = has_authority;
    set_frame_enabled(has_authority);
}

void WorldWeatherService::begin_authoritative_session(uint64_t seed) {
    // The seed comes first, because the duration of a fresh sunny start is already drawn from it.
    _rng.set_seed(seed);
    _set_authority(true);
    // A plan goes before a kept weather, and a kept weather before a fresh start.
    if (_plan_clock)
        _follow_plan(true);
    else if (_has_persistent)
        _set_weather(_persistent.weather, _persistent.seconds, true);
    else
        _set_weather(SUNNY, _draw_duration(SUNNY), true);
    arrived.emit();
}

void WorldWeatherService::begin_remote_session() {
    _set_authority(false);
    // The default weather only bridges the time until the first valid snapshot, which then emits
    // arrived.
    _is_arriving = true;
    _set_weather(DEFAULT_WEATHER, SUNNY_DURATION_RANGE.least, true);
}

void WorldWeatherService::advance_weather(double real_seconds) {
    if (!_has_authority || real_seconds <= 0) return;
    if (_plan_clock) return _follow_plan(false);
    _current.seconds -= real_seconds;
    // A long step may outlast several weathers, so what is overrun is taken from the next. With 5
    // seconds left, a step of 12 overruns by 7, and a next weather of 100 seconds begins with 93.
    while (_current.seconds <= 0) {
        const double overrun = -_current.seconds;
        const Weather next = _draw_next_weather();
        _set_weather(next, _draw_duration(next), true);
        _current.seconds -= overrun;
    }
    // _set_weather has tracked the full duration, before the overrun was taken off, so the copy is
    // renewed here.
    _track();
}

void WorldWeatherService::apply_authoritative_snapshot(int64_t weather, double seconds_remaining) {
    if (!is_valid_weather(weather) || !std::isfinite(seconds_remaining)) return;
    // Not forced, so a snapshot of the same weather corrects the seconds without announcing
    // anything.
    _set_weather(Weather(weather), seconds_remaining, false);
    if (std::exchange(_is_arriving, false)) arrived.emit();
}

bool WorldWeatherService::configure_daily_plan(const std::string& plan_id, const DailyPlan& schedule,
                                               WorldTimeService* clock) {
    if (plan_id.empty() || !clock || schedule.size() != DAILY_PLAN_SEGMENT_COUNT) return false;
    _plan = schedule;
    _plan_clock = clock;
    if (_has_authority) _follow_plan(true);
    return true;
}

void WorldWeatherService::_follow_plan(bool is_forced) {
    // The day of the plan begins at 8:00, so 9:30 is 1.5 hours into it and 7:00 is 23.
    const double hours =
        WorldTimeService::wrap_hours(_plan_clock->get_time_hours() - WorldTimeService::DAY_START_HOUR);
    const int segment = daily_plan_segment(_plan_clock->get_time_hours());
    const double hours_left = std::max((segment + 1) * DAILY_PLAN_SEGMENT_HOURS - hours, 0.0);
    // The hours left become real seconds, 150 for each: 2 hours make 300 seconds.
    _set_weather(_plan[size_t(segment)].weather, hours_left / WorldTimeService::HOURS_PER_REAL_SECOND,
                 is_forced);
}

void WorldWeatherService::_set_weather(Weather weather, double seconds, bool is_forced) {
    const bool is_new = _current.weather != weather;
    // Seconds below 0 become 0, so listeners do not get a negative duration.
    _current = {weather, std::max(seconds, 0.0)};
    _track();
    if (is_forced || is_new) weather_changed.emit(weather, _current.seconds);
}

void WorldWeatherService::_track() {
    if (!_is_tracking) return;
    _persistent = _current;
    _has_persistent = true;
}

void WorldWeatherService::set_persistence_tracking_enabled(bool enabled) {
    // Must come before the flag is cleared, as _track does nothing without it. This keeps the last
    // weather of the tracked time.
    if (!enabled) _track();
    _is_tracking = enabled;
}

bool WorldWeatherService::restore_persistent_state(int64_t weather, double seconds_remaining) {
    if (!is_valid_persistent_state(weather, seconds_remaining)) return false;
    _persistent = {Weather(weather), seconds_remaining};
    _has_persistent = true;
    // While tracked, the restored weather reigns at once. Otherwise it waits for
    // begin_authoritative_session.
    if (_is_tracking) {
        _set_weather(_persistent.weather, _persistent.seconds, true);
        arrived.emit();
    }
    return true;
}

void WorldWeatherService::reset_persistent_state() {
    _persistent = {};
    _has_persistent = false;
    // Only with authority may a new weather be drawn; a follower keeps the one it was sent.
    if (_is_tracking && _has_authority) _set_weather(SUNNY, _draw_duration(SUNNY), true);
}

// Between two kinds of weather it is always cloudy.
WorldWeatherService::Weather WorldWeatherService::_draw_next_weather() {
    if (_current.weather != CLOUDY) return CLOUDY;
    const double draw = _rng.real();
    // After clouds, 0.45 of the range from 0 to 1 leads to sun, 0.35 to rain and 0.2 to fog.
    return draw < 0.45 ? SUNNY : draw < 0.8 ? RAINY : FOGGY;
}

double WorldWeatherService::_draw_duration(Weather weather) {
    // The weather is the index, so the ranges must stand in the order of the enum.
    constexpr Range RANGES[] = {SUNNY_DURATION_RANGE, CLOUDY_DURATION_RANGE, RAINY_DURATION_RANGE,
                                FOGGY_DURATION_RANGE};
    return _rng.real(RANGES[weather].least, RANGES[weather].most);
}

bool WorldWeatherService::is_valid_persistent_state(int64_t weather, double seconds) {
    // Not-a-number fails these comparisons too and is refused.
    return is_valid_weather(weather) && seconds >= 0 && seconds <= MAX_PERSISTED_SECONDS;
}

int WorldWeatherService::daily_plan_segment(double clock_hours) {
    const double hours = WorldTimeService::wrap_hours(clock_hours - WorldTimeService::DAY_START_HOUR);
    // The clamp keeps the result a valid index into the plan, even if rounding reaches the end of
    // the day.
    return std::clamp(int(hours / DAILY_PLAN_SEGMENT_HOURS), 0, DAILY_PLAN_SEGMENT_COUNT - 1);
}

std::string WorldWeatherService::weather_name(int64_t weather) {
    constexpr const char* NAMES[] = {"sunny", "cloudy", "rainy", "foggy"};
    // The check comes before the lookup, so a number outside the enum does not read past the
    // names.
    return is_valid_weather(weather) ? NAMES[weather] : "unknown";
}
