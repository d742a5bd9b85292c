/*
 * Checks the world's clock and its weather, mostly by driving them by hand with hours and seconds.
 * One game hour takes 150 seconds, so a day takes 3600, and a daily plan of the weather is read
 * against the same clock. Both services keep two states, the running one and the player's own,
 * which stops following the first while persistence tracking is off. Signals are collected in
 * locals, so that the tests see how often something is told.
 */
#include "tests/TestGame.h"

#include "game/world/WorldWeatherService.h"

namespace {

using Time = WorldTimeService;
using Sky = WorldWeatherService;

// A phase includes its first moment and not its last: 8.49 is dawn and 8.5 is day. Hours outside 0
// to 24 wrap, so 32 counts as 8 and -0.5 as 23.5.
TEST(WorldTimeService, PartsTheDay) {
    for (const auto& [hour, phase] : std::map<double, Time::Phase>{{-0.5, Time::NIGHT},
                                                                   {7.49, Time::NIGHT},
                                                                   {7.5, Time::DAWN},
                                                                   {8.49, Time::DAWN},
                                                                   {8.5, Time::DAY},
                                                                   {19.5, Time::DUSK},
                                                                   {20.5, Time::NIGHT},
                                                                   {32, Time::DAWN}})
        EXPECT_EQ(Time::phase_for_hour(hour), phase) << hour;
    // Adding 24 to -1e-18 rounds to exactly 24 in a double, which must still read as midnight.
    for (const auto& [hour, text] : std::map<double, std::string>{
             {0, "12:00 am"}, {8, "8:00 am"}, {12.5, "12:30 pm"}, {20.5, "8:30 pm"}, {-1e-18, "12:00 am"}})
        EXPECT_EQ(Time::format_clock_time(hour), text);
}

TEST(WorldTimeService, RunsAndTellsEveryMinute) {
    TestGame game;
    auto& clock = game.root().add_new<Time>("Time");
    game.step(1000);
    EXPECT_EQ(clock.get_time_hours(), 8.0); // nothing runs before a session

    clock.begin_session(12 + 31 / 60.0);
    int minutes = 0;
    double passed = 0;
    std::string phases;
    clock.time_changed.connect([&](double, Time::Phase) { ++minutes; });
    clock.natural_time_advanced.connect([&](double hours) { passed += hours; });
    clock.phase_changed.connect([&](Time::Phase phase) { phases += std::to_string(phase); });
    // 1201 frames are a little over 5 seconds, or 2.002 game minutes, so the clock passes 12:32
    // and 12:33 and tells of two minutes. The odd frame carries it clearly past the second one.
    for (int i = 0; i < 1201; ++i) game.step(1 / 240.0);
    EXPECT_EQ(clock.get_clock_text(), "12:33 pm");
    EXPECT_EQ(minutes, 2);
    EXPECT_NEAR(passed, 1201 / 240.0 / 150, 1e-9);

    // 32 wraps to 8, and infinity is ignored; 1800 seconds are then twelve hours, which gives
    // exactly 20.
    clock.synchronize_time(32);
    clock.synchronize_time(INFINITY);
    clock.advance_time(1800);
    EXPECT_EQ(clock.get_time_hours(), 20.0);
    EXPECT_TRUE(clock.is_night_period() && clock.is_transition());
    clock.advance_time(1800);
    EXPECT_EQ(clock.get_time_hours(), 8.0);
    EXPECT_TRUE(!clock.is_night_period() && clock.is_transition());
    EXPECT_EQ(phases, "020"); // dawn, dusk, dawn

    int commands = 0;
    clock.authoritative_time_set.connect([&](double) { ++commands; });
    // Setting the time by command isn't natural passing, so this sum must stay zero. Here 24 is
    // refused and not wrapped, and a refused call tells nobody.
    passed = 0;
    EXPECT_TRUE(clock.set_authoritative_time(14));
    EXPECT_FALSE(clock.set_authoritative_time(24) || clock.set_authoritative_time(-1) ||
                 clock.set_authoritative_time(NAN));
    EXPECT_EQ(commands, 1);
    EXPECT_EQ(passed, 0);
}

TEST(WorldTimeService, KeepsThePlayersOwnTimeWhileVisiting) {
    Time clock;
    EXPECT_TRUE(clock.restore_persistent_time_hours(18.75));
    EXPECT_FALSE(clock.restore_persistent_time_hours(-1) || clock.restore_persistent_time_hours(24));
    // Without tracking and before a session, a restored hour is only stored; the running clock
    // stays at its first 8.0. Further down, with both on, restoring 3 moves the running clock too.
    EXPECT_EQ(clock.get_time_hours(), 8.0);
    clock.set_persistence_tracking_enabled(true);
    clock.begin_session(clock.get_persistent_time_hours());
    clock.synchronize_time(19.25);
    EXPECT_EQ(clock.get_persistent_time_hours(), 19.25);
    clock.set_persistence_tracking_enabled(false);
    clock.synchronize_time(6.5);
    EXPECT_EQ(clock.get_time_hours(), 6.5);
    EXPECT_EQ(clock.get_persistent_time_hours(), 19.25);
    clock.set_persistence_tracking_enabled(true);
    EXPECT_TRUE(clock.restore_persistent_time_hours(3));
    EXPECT_EQ(clock.get_time_hours(), 3);
}

TEST(WorldWeatherService, ChangesByChanceButAlwaysThroughClouds) {
    Sky sky, same;
    std::vector<std::pair<Sky::Weather, double>> heard;
    sky.weather_changed.connect(
        [&](Sky::Weather weather, double seconds) { heard.emplace_back(weather, seconds); });
    // Starting a session is told as well, so entry 0 is the opening weather and the clouds fall on
    // the odd entries.
    for (Sky* each : {&sky, &same}) each->begin_authoritative_session(7);
    constexpr std::pair<double, double> RANGES[] = {{480, 900}, {300, 720}, {300, 600}, {300, 600}};
    constexpr int CHANGES = 6000;
    std::map<Sky::Weather, double> after_clouds;
    while (heard.size() < CHANGES)
        sky.advance_weather(sky.get_seconds_remaining() + 1); // one second late each time
    for (size_t i = 0; i < heard.size(); ++i) {
        const auto [weather, seconds] = heard[i];
        EXPECT_TRUE(seconds >= RANGES[weather].first && seconds <= RANGES[weather].second);
        EXPECT_EQ(weather == Sky::CLOUDY, i % 2 == 1);
        // Half of the 6000 entries aren't clouds, and each of those adds 200 / 6000, so the three
        // shares add up to 100 percent.
        if (weather != Sky::CLOUDY) after_clouds[weather] += 200.0 / CHANGES;
    }
    EXPECT_NEAR(after_clouds[Sky::SUNNY], 45, 3);
    EXPECT_NEAR(after_clouds[Sky::RAINY], 35, 3);
    EXPECT_NEAR(after_clouds[Sky::FOGGY], 20, 3);
    EXPECT_DOUBLE_EQ(sky.get_seconds_remaining(), heard.back().second - 1); // being late is made up for
    same.advance_weather(heard[0].second + 1);
    EXPECT_EQ(same.get_seconds_remaining(), heard[1].second - 1);
}

TEST(WorldWeatherService, KeepsThePlayersOwnWeatherWhileVisiting) {
    Sky sky;
    sky.set_persistence_tracking_enabled(true);
    sky.begin_authoritative_session(1);
    sky.apply_authoritative_snapshot(Sky::RAINY, 200);
    // 200 less 12.5 leaves the 187.5 that must survive the visit and be taken up again by the next
    // session of his own.
    sky.advance_weather(12.5);
    sky.set_persistence_tracking_enabled(false);
    sky.begin_remote_session();
    sky.apply_authoritative_snapshot(Sky::FOGGY, 45);
    sky.apply_authoritative_snapshot(99, 45);
    sky.apply_authoritative_snapshot(Sky::SUNNY, NAN);
    sky.advance_weather(100); // the host counts, not this one
    EXPECT_TRUE(sky.is_foggy());
    EXPECT_EQ(sky.get_seconds_remaining(), 45);
    EXPECT_EQ(sky.get_persistent_weather(), Sky::RAINY);
    EXPECT_EQ(sky.get_persistent_seconds_remaining(), 187.5);

    sky.set_persistence_tracking_enabled(true);
    sky.begin_authoritative_session(2);
    EXPECT_TRUE(sky.is_raining());
    EXPECT_EQ(sky.get_seconds_remaining(), 187.5);
    EXPECT_FALSE(sky.restore_persistent_state(Sky::SUNNY, 1801) || sky.restore_persistent_state(4, 10) ||
                 sky.restore_persistent_state(0, -1));
    EXPECT_TRUE(sky.restore_persistent_state(Sky::FOGGY, 1800) && sky.is_foggy());
    sky.reset_persistent_state();
    EXPECT_EQ(sky.get_weather(), Sky::SUNNY);
}

TEST(WorldWeatherService, FollowsThePlanOfTheDay) {
    Sky::DailyPlan good;
    // Twelve spans of 8 fill the day from 8 in the morning, so each is two hours, or 300 seconds.
    // Fog is only in the last one, which at 7 o'clock has one hour, or 150 seconds, left.
    for (int i = 0; i < 12; ++i) good.push_back({8, i < 11 ? Sky::Weather(i % 3) : Sky::FOGGY});
    Sky::DailyPlan longer = good;
    longer.push_back(good[0]);
    Time clock;
    Sky sky;
    EXPECT_FALSE(
        sky.configure_daily_plan("", good, &clock) || sky.configure_daily_plan("plan", good, nullptr) ||
        sky.configure_daily_plan("plan", longer, &clock) || sky.configure_daily_plan("plan", {}, &clock));
    EXPECT_TRUE(sky.configure_daily_plan("plan", good, &clock));
    EXPECT_EQ(sky.get_seconds_remaining(), 480); // only the host follows it

    sky.begin_authoritative_session(1);
    int changes = 0;
    sky.weather_changed.connect([&](Sky::Weather, double) { ++changes; });
    struct Case {
        double hour;
        Sky::Weather weather;
        double seconds;
    };
    for (const Case& c :
         {Case{7, Sky::FOGGY, 150}, {8, Sky::SUNNY, 300}, {13, Sky::RAINY, 150}, {13.5, Sky::RAINY, 75}}) {
        clock.synchronize_time(c.hour);
        // What remains comes from the clock and not from the 0.01 seconds passed in, hence the
        // narrow tolerance.
        sky.advance_weather(0.01);
        EXPECT_EQ(sky.get_weather(), c.weather) << c.hour;
        EXPECT_NEAR(sky.get_seconds_remaining(), c.seconds, 1e-9) << c.hour;
    }
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(Sky::weather_name(Sky::FOGGY) + Sky::weather_name(4), "foggyunknown");
}

} // namespace
