#include "game/player/Player.h"
#include "game/world/WaterRecoveryController.h"
#include "tests/WholeGames.h"

namespace {

TEST(SharedGame, AGuestWhoFallsIntoTheWaterIsPutAshoreForEverybody) {
    WholeGames games(2);
    games.meet();
    games.set_line({.loss = 0.02, .delay = 0.08});
    games.run(1);

    const auto& rescue = games[1].get<WaterRecoveryController>();
    const Vec3 land = games[0].avatar(2)->world_position();
    games[0].avatar(2)->place_at({.position = {0, 1, 60}});
    games[0].session.publish_authoritative_teleport(2);
    ASSERT_TRUE(games.run_until([&] { return rescue.is_recovery_active(); }, 5));
    EXPECT_TRUE(games.run_until([&] { return games[0].avatar(2)->is_water_recovery_active(); }));
    ASSERT_TRUE(games.run_until([&] { return !rescue.is_recovery_active(); }, 10));
    games.run(3);
    EXPECT_FALSE(rescue.is_recovery_active());
    EXPECT_FALSE(games[0].avatar(2)->is_water_recovery_active());
    const Vec3 seen_there = games[0].avatar(2)->world_position(),
               seen_here = games[1].avatar(2)->world_position();
    EXPECT_LT(glm::distance(seen_there, seen_here), 0.1f);
    EXPECT_LT(glm::distance(seen_here, land), 40) << "still out at sea";
}

} // namespace
