/*
 * Keeps the hour of the day and announces how it moves. Whatever sets the running time ends in
 * _set_time, which wraps it, updates the tracked copy and the phase, and then emits. Time passes
 * by itself only between begin_session and end_session.
 */
#include "game/world/WorldTimeService.h"

#include "engine/core/Text.h"

void WorldTimeService::begin_session(double start_hour) {
    _is_running = true;
    set_frame_enabled(true);
    _set_time(start_hour, true);
}

void WorldTimeService::end_session() {
    _is_running = false;
    set_frame_enabled(false);
    _set_time(DEFAULT_START_HOUR, true);
}

void WorldTimeService::advance_time(double real_seconds) {
    if (!_is_running || real_seconds <= 0) return;
    // An hour of the island takes 150 real seconds, a minute 2.5.
    const double hours = real_seconds * HOURS_PER_REAL_SECOND;
    _set_time(_time + hours, false);
    natural_time_advanced.emit(hours);
}

void WorldTimeService::synchronize_time(double hours) {
    if (std::isfinite(hours)) _set_time(hours, true);
}

bool WorldTimeService::set_authoritative_time(double hours) {
    if (!is_valid_hour(hours)) return false;
    _set_time(hours, true);
    authoritative_time_set.emit(_time);
    return true;
}

void WorldTimeService::_set_time(double hours, bool is_forced) {
    _time = wrap_hours(hours);
    if (_is_tracking) _persistent_time = _time;
    // The signals below carry these local values, even if a listener to phase_changed sets the
    // clock again.
    const double time = _time;
    const Phase phase = phase_for_hour(time);
    const bool is_new_phase = std::exchange(_phase, phase) != phase;
    const int minute = int(time * 60);
    if (is_new_phase) phase_changed.emit(phase);
    // Frames within one minute stay silent: 8:05 is minute 485 until 486 begins. A forced time or
    // a new phase is announced regardless.
    if (!is_forced && !is_new_phase && minute == _announced_minute) return;
    _announced_minute = minute;
    time_changed.emit(time, phase);
}

void WorldTimeService::set_persistence_tracking_enabled(bool enabled) {
    // Turning tracking on does not copy the time, so this catches the case that the clock has not
    // moved since.
    if (_is_tracking && !enabled) _persistent_time = _time;
    _is_tracking = enabled;
}

bool WorldTimeService::restore_persistent_time_hours(double hours) {
    if (!is_valid_hour(hours)) return false;
    _persistent_time = hours;
    if (_is_tracking) _set_time(hours, true);
    return true;
}

double WorldTimeService::wrap_hours(double hours) {
    // Flooring also handles negative hours: -1 becomes 23, and 25 becomes 1.
    const double wrapped = hours - HOURS_PER_DAY * std::floor(hours / HOURS_PER_DAY);
    return wrapped < HOURS_PER_DAY ? wrapped : 0; // just below midnight rounds up to it
}

WorldTimeService::Phase WorldTimeService::phase_for_hour(double hours) {
    const double time = wrap_hours(hours);
    if (time < DAWN_START_HOUR || time >= DUSK_END_HOUR) return NIGHT;
    return time < DAWN_END_HOUR ? DAWN : time < DUSK_START_HOUR ? DAY : DUSK;
}

std::string WorldTimeService::format_clock_time(double hours) {
    // Part minutes are cut off. 13.5 gives 810 minutes and so 1:30 pm, and the hour 0 is shown as
    // 12.
    const int minutes = int(wrap_hours(hours) * 60), hour = minutes / 60;
    return format("%d:%02d %s", hour % 12 == 0 ? 12 : hour % 12, minutes % 60, hour < 12 ? "am" : "pm");
}
