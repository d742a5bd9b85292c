#pragma once

#include "engine/core/Node.h"

// The clock of the island. A day lasts an hour. The host's clock counts; others follow its snapshots.
// Beside the running time stands a persistent one, that of the player's own world: while it is tracked it
// follows the clock, else it keeps its value.
class WorldTimeService : public Node {
public:
    enum Phase : int { DAWN, DAY, DUSK, NIGHT };

    static constexpr double HOURS_PER_DAY = 24.0;
    static constexpr double REAL_SECONDS_PER_CYCLE = 3600.0;
    static constexpr double HOURS_PER_REAL_SECOND = HOURS_PER_DAY / REAL_SECONDS_PER_CYCLE;
    static constexpr double DAY_START_HOUR = 8.0, NIGHT_START_HOUR = 20.0;
    static constexpr double TRANSITION_HALF_HOURS = 0.5; // dawn and dusk reach so far to both sides
    static constexpr double DAWN_START_HOUR = DAY_START_HOUR - TRANSITION_HALF_HOURS;
    static constexpr double DAWN_END_HOUR = DAY_START_HOUR + TRANSITION_HALF_HOURS;
    static constexpr double DUSK_START_HOUR = NIGHT_START_HOUR - TRANSITION_HALF_HOURS;
    static constexpr double DUSK_END_HOUR = NIGHT_START_HOUR + TRANSITION_HALF_HOURS;
    static constexpr double DEFAULT_START_HOUR = 8.0;

    Signal<double, Phase> time_changed; // every minute of the island, and whenever the time is set
    Signal<Phase> phase_changed;
    Signal<double> authoritative_time_set; // the host has set the clock
    Signal<double> natural_time_advanced;  // hours that passed by themselves

    void begin_session(double start_hour = DEFAULT_START_HOUR);
    void end_session();
    void advance_time(double real_seconds);
    // On a joined client: takes over the host's time.
    void synchronize_time(double hours);
    // On the host: sets the clock for everybody.
    bool set_authoritative_time(double hours);

    void set_persistence_tracking_enabled(bool enabled);
    bool restore_persistent_time_hours(double hours);
    double get_persistent_time_hours() const { return _persistent_time; }

    double get_time_hours() const { return _time; }
    Phase get_phase() const { return _phase; }
    bool is_night_period() const { return _time < DAY_START_HOUR || _time >= NIGHT_START_HOUR; }
    bool is_transition() const { return _phase == DAWN || _phase == DUSK; }
    std::string get_clock_text() const { return format_clock_time(_time); }

    static bool is_valid_hour(double hours) { return hours >= 0 && hours < HOURS_PER_DAY; }
    // Any number of hours as an hour of the day.
    static double wrap_hours(double hours);
    static Phase phase_for_hour(double hours);
    static std::string format_clock_time(double hours); // "8:05 am"

protected:
    void on_frame(double seconds) override { advance_time(seconds); }

private:
    void _set_time(double hours, bool is_forced);

    double _time = DEFAULT_START_HOUR, _persistent_time = DEFAULT_START_HOUR;
    Phase _phase = DAWN;
    int _announced_minute = 480;
    bool _is_tracking = false, _is_running = false;
};
