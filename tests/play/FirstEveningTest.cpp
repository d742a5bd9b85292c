/*
 * Plays a first evening from the title screen on: a visitor starts a new game, an angler lands
 * three fish, and the game is restarted and continued. An Evening is taken before and after the
 * restart, and the two are compared.
 */
#include "game/collection/CollectionLog.h"
#include "game/economy/PlayerWallet.h"
#include "game/inventory/FishInventory.h"
#include "game/player/Player.h"
#include "game/progression/PlayerExperience.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"
#include "tests/main/Visitor.h"
#include "tests/play/Angler.h"

namespace {

// What somebody would miss the next day.
struct Evening {
    size_t fish, species;
    int64_t experience;
    WorldWeatherService::Weather weather;
    double hour;

    // Copies plain values, so that one Evening can still be compared after its game has been
    // restarted.
    explicit Evening(const WholeGame& game)
        : fish(game.player.inventory->get_all_catches().size()),
          species(game.player.collection_log->get_discovered_ids().size()),
          experience(game.player.experience->get_total_experience()),
          weather(game.get<WorldWeatherService>().get_weather()),
          hour(game.get<WorldTimeService>().get_time_hours()) {}
};

TEST(FirstEvening, EndsWithAClosedWindowAndGoesOnTheNextDay) {
    WholeGames games(1, WholeGames::AT_TITLE);
    const Visitor visitor{games};
    visitor.enter_menu();
    visitor.click("NewGameButton");
    ASSERT_TRUE(visitor.is_playing());
    {
        Angler angler(games, 0);
        angler.go_to({3.4, 2.5, 5.6}, {9.7, 1.7, 1});
        ASSERT_TRUE(games.run_until(
            [&] {
                // Three landed fish are not enough: the spot must also be READY again, so the last
                // catch is over and done with.
                if (angler.landed.size() == 3 && angler.spot.state == FishingSpot::READY) return true;
                angler.act();
                return false;
            },
            400));
    }
    games.run(1);
    const Evening before(games[0]);
    EXPECT_EQ(before.fish, 3u);
    games.restart(0);
    visitor.enter_menu();
    visitor.click("ContinueButton");
    ASSERT_TRUE(visitor.is_playing());
    const Evening after(games[0]);
    EXPECT_EQ(after.fish, before.fish);
    EXPECT_EQ(after.species, before.species);
    EXPECT_EQ(after.experience, before.experience);
    EXPECT_EQ(after.weather, before.weather);
    // The clock may be off by a tenth of an hour, six minutes.
    EXPECT_NEAR(after.hour, before.hour, 0.1);
}

} // namespace
