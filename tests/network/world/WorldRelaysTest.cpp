/*
 * Plays two whole games that begin at different hours, lets them meet and checks that the guest's
 * clock, weather and job plan turn into the host's and follow them when the host's time is moved
 * on. The guest's own plan and weather are noted before the meeting, since the end compares them
 * with what he finds after he has left and started a private game.
 */
#include "game/jobs/PlayerJobService.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"
#include "tests/network/FalsePlayers.h"
#include "tests/WholeGames.h"

namespace {

struct Worlds : WholeGames {
    using WholeGames::WholeGames;
    WorldTimeService& clock(size_t game) { return (*this)[game].get<WorldTimeService>(); }
    WorldWeatherService& weather(size_t game) { return (*this)[game].get<WorldWeatherService>(); }
    PlayerJobService& jobs(size_t game) { return (*this)[game].get<PlayerJobService>(); }
};

TEST(WorldRelays, AGuestLivesInTheHostsWorldAndFindsHisOwnAsItWas) {
    Worlds games(2);
    games.clock(0).set_authoritative_time(19.75);
    games.clock(1).set_authoritative_time(3);
    games.run(1);
    const std::string own_plan = games.jobs(1).get_plan_id();
    const int own_weather = games.weather(1).get_weather();
    games.meet();
    games.set_line({.loss = 0.05, .delay = 0.15});
    EXPECT_TRUE(games.run_until([&] { return games.clock(1).get_phase() == WorldTimeService::DUSK; }, 1));
    EXPECT_NEAR(games.clock(1).get_time_hours(), 19.76, 0.03);
    const auto is_same_world = [&] {
        return games.jobs(1).get_plan_id() == games.jobs(0).get_plan_id() &&
               games.weather(1).get_weather() == games.weather(0).get_weather() &&
               std::abs(games.clock(1).get_time_hours() - games.clock(0).get_time_hours()) < 0.01;
    };
    EXPECT_TRUE(games.run_until(is_same_world, 6));
    // Equal plan ids alone wouldn't show that the jobs came along, so the lists are compared by
    // length too, and two empty ones don't count.
    EXPECT_EQ(games.jobs(1).get_daily_jobs().size(), games.jobs(0).get_daily_jobs().size());
    EXPECT_FALSE(games.jobs(1).get_daily_jobs().empty());

    // Whatever changes there, and the next day with its new jobs. It may be sunny for days.
    const auto weather_now = games.weather(0).get_weather();
    // Each round moves on by a twelfth of a cycle, so 100 rounds cover a little over eight; the
    // bound ends the loop if the weather never turns.
    for (int i = 0; i < 100 && games.weather(0).get_weather() == weather_now; ++i) {
        games.clock(0).advance_time(WorldTimeService::REAL_SECONDS_PER_CYCLE / 12);
        games.run(0.1);
    }
    EXPECT_NE(games.weather(0).get_weather(), weather_now);
    EXPECT_TRUE(games.run_until(is_same_world, 6));
    const std::string yesterday = games.jobs(0).get_plan_id();
    games.clock(0).advance_time(WorldTimeService::REAL_SECONDS_PER_CYCLE);
    EXPECT_NE(games.jobs(0).get_plan_id(), yesterday);
    EXPECT_TRUE(games.run_until(is_same_world, 6));

    const double hour = games.clock(0).get_time_hours();
    ASSERT_TRUE(games[0].session.set_host_open(false));
    games.run(0.5);
    EXPECT_NEAR(games.clock(0).get_time_hours(), hour, 0.01);
    EXPECT_TRUE(is_same_world());

    // His own hour is kept beside the host's. The tolerance leaves room for the second that his
    // clock ran after it was set to 3.
    EXPECT_NEAR(games.clock(1).get_persistent_time_hours(), 3, 0.02);
    games[1].session.disconnect_session();
    // Leaving alone doesn't bring his hour back: the clock shows the default until his own game
    // starts.
    EXPECT_EQ(games.clock(1).get_time_hours(), WorldTimeService::DEFAULT_START_HOUR);
    ASSERT_TRUE(games[1].session.start_private_host(20000, 1000));
    EXPECT_NEAR(games.clock(1).get_time_hours(), 3, 0.02);
    EXPECT_EQ(games.weather(1).get_weather(), own_weather);
    EXPECT_EQ(games.jobs(1).get_plan_id(), own_plan);
}

} // namespace
