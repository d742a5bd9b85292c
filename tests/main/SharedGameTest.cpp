/*
 * Joins two whole games over a line that delays, loses or drops messages, and checks that a guest
 * in the water is put ashore, with host and guest agreeing on where he stands. The host is
 * games[0] and the guest games[1], whom the host knows as peer 2. Both tests follow the guest's
 * own WaterRecoveryController to learn when a rescue begins and ends, and then compare his
 * position in the two games.
 */
#include "engine/input/Input.h"
#include "game/player/Player.h"
#include "game/world/WaterRecoveryController.h"
#include "tests/play/Angler.h"

namespace {

TEST(SharedGame, AGuestWhoFallsIntoTheWaterIsPutAshoreForEverybody) {
    WholeGames games(2);
    games.meet();
    games.set_line({.loss = 0.02, .delay = 0.08});
    games.run(1);

    const auto& rescue = games[1].get<WaterRecoveryController>();
    const Vec3 land = games[0].avatar(2)->world_position();
    // The move is made in the host's game, so the guest learns of it through the teleport that is
    // published next. His own controller then has to notice the water.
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

// The host hears late that he fell or that he is ashore, or he hears the host's answer late.
TEST(SharedGame, NobodyIsTakenBackToWhereHeWasPutAshore) {
    const Vec3 beach{4, 0.8f, 18.5f}, sea{5, 0, 40}, inland{9, 2, 8};
    WholeGames games(2);
    games.meet();
    games.set_line({.delay = 0.05, .jitter = 0.01});
    Angler guest(games, 1);
    const auto& rescue = games[1].get<WaterRecoveryController>();
    // The second number is how long the rescue has run when the line is cut: 0.0 cuts it as soon
    // as the guest's controller reports the rescue, 1.7 lets it go on first.
    for (const auto& [way, seconds] : {std::pair(TestLine::TO_HOST, 0.0),
                                       {TestLine::TO_HOST, 1.7},
                                       {TestLine::TO_CLIENT, 0.0},
                                       {TestLine::BOTH, 0.0}}) {
        SCOPED_TRACE(format("way %d, cut after %.1f s", way, seconds));
        guest.go_to(beach, sea);
        // The key stays down through the fall, the rescue and the walk inland, and is let go only
        // after the loop.
        games[1].instance.input().push(InputEvent::key_press(key_of('w')));
        ASSERT_TRUE(games.run_until([&] { return rescue.is_recovery_active(); }));
        games.run(seconds);
        games.line(1).set_cut(way);
        ASSERT_TRUE(games.run_until([&] { return !rescue.is_recovery_active(); }));
        guest.look_at(inland);
        Vec3 before = guest.player.world_position();
        // The line is mended at tick 120, so the second half shows what late messages do to him.
        // Each tick is measured against the one before: 0.2 leaves room for a step, but not for a
        // jump back to the beach.
        for (int tick = 0; tick < 240; ++tick) {
            if (tick == 120) games.line(1).set_cut(false);
            games.step();
            EXPECT_LT(glm::distance(guest.player.world_position(), before), 0.2f);
            before = guest.player.world_position();
        }
        games[1].instance.input().push(InputEvent::key_press(key_of('w'), false));
        games.run(1);
        EXPECT_LT(glm::distance(games[0].avatar(2)->world_position(), guest.player.world_position()), 0.1f);
        EXPECT_FALSE(rescue.is_recovery_active());
    }
}

} // namespace
