#pragma once

#include <string>

#include "engine/core/Entries.h"
#include "engine/core/Node.h"
#include "engine/core/Random.h"
#include "game/world/WorldTimeService.h"

// The weather of the island. The host makes it: by chance, or by the plan of the day once there is one.
// Others show what the host says. As with the clock, the player's own world keeps a weather of its own.
class WorldWeatherService : public Node {
public:
    enum Weather : int { SUNNY, CLOUDY, RAINY, FOGGY };
    struct Range {
        double least, most;
    };

    static constexpr Weather DEFAULT_WEATHER = SUNNY;
    // How long each lasts, in seconds.
    static constexpr Range SUNNY_DURATION_RANGE{480, 900}, CLOUDY_DURATION_RANGE{300, 720},
        RAINY_DURATION_RANGE{300, 600}, FOGGY_DURATION_RANGE{300, 600};
    static constexpr double MAX_PERSISTED_SECONDS = 1800;
    static constexpr double DAILY_PLAN_SEGMENT_HOURS = 2;
    static constexpr int DAILY_PLAN_SEGMENT_COUNT = 12; // from 8:00 on
    struct PlannedWeather {
        double start_hour;
        Weather weather;

        static void describe(Entries<PlannedWeather>& entries);
        bool operator==(const PlannedWeather&) const = default;
    };
    using DailyPlan = std::vector<PlannedWeather>;

    Signal<Weather, double> weather_changed; // and the seconds that it will last
    Signal<> arrived;                        // in another world, where nobody saw the weather come

    // The host's own, always the same for one seed.
    void begin_authoritative_session(uint64_t seed);
    void begin_remote_session();
    void end_session() { begin_remote_session(); }
    void advance_weather(double real_seconds);
    void apply_authoritative_snapshot(int64_t weather, double seconds_remaining);

    // Takes the place of chance until another one comes.
    bool configure_daily_plan(const std::string& plan_id, const DailyPlan& schedule, WorldTimeService* clock);

    void set_persistence_tracking_enabled(bool enabled);
    bool restore_persistent_state(int64_t weather, double seconds_remaining);
    void reset_persistent_state();
    Weather get_persistent_weather() const { return _persistent.weather; }
    double get_persistent_seconds_remaining() const { return _persistent.seconds; }

    Weather get_weather() const { return _current.weather; }
    double get_seconds_remaining() const { return _current.seconds; }
    bool is_raining() const { return get_weather() == RAINY; }
    bool is_foggy() const { return get_weather() == FOGGY; }

    static bool is_valid_weather(int64_t weather) { return weather >= SUNNY && weather <= FOGGY; }
    static bool is_valid_persistent_state(int64_t weather, double seconds);
    // The place in a day's plan of an hour of the clock.
    static int daily_plan_segment(double clock_hours);
    static std::string weather_name(int64_t weather);

protected:
    void on_frame(double seconds) override { advance_weather(seconds); }

private:
    struct State {
        Weather weather = DEFAULT_WEATHER;
        double seconds = SUNNY_DURATION_RANGE.least;
    };
    void _set_weather(Weather weather, double seconds, bool is_forced);
    void _track();
    void _follow_plan(bool is_forced);
    void _set_authority(bool has_authority);
    Weather _draw_next_weather();
    double _draw_duration(Weather weather);

    State _current, _persistent;
    bool _has_persistent = false, _is_tracking = false, _has_authority = false;
    bool _is_arriving = false; // until a host tells of his weather
    Random _rng;
    DailyPlan _plan; // empty without one
    Ref<WorldTimeService> _plan_clock;
};
