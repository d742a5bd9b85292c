/*
 * Shows another player's cast in the first of two connected games. One presentation is taken
 * through flight, reeling, bite and return, and then through a return during which the player
 * leaves. A counter of finished returns runs through the whole test, so the numbers expected later
 * include the earlier returns.
 */
#include "game/fishing/RemoteFishingPresentation.h"

#include "game/player/Player.h"
#include "tests/TestContent.h"
#include "tests/WholeGames.h"

namespace {

TEST(RemoteFishingPresentation, ShowsACastFromTheFlightToTheFishInHand) {
    WholeGames games(2);
    games.meet();
    games.run(0.5);
    Player& angler = *games[0].avatar(2);
    auto& fishing = games[0].main.add_new<RemoteFishingPresentation>("Fishing");
    fishing.setup(angler);
    int completed = 0;
    fishing.return_completed.connect([&] { ++completed; });
    fishing.play_return();
    EXPECT_EQ(completed, 1) << "nothing was there to return";

    const auto* bobber = fishing.at<Node3D>("Bobber");
    const Vec3 origin = angler.get_fishing_rod_tip()->world_position(), target = origin + Vec3(4, -0.5, 0);
    fishing.show_cast(origin, target);
    EXPECT_TRUE(bobber->is_visible_in_tree());
    games.run(0.3);
    // The target lies 0.5 below the start, so a bobber more than 1 above the start must be flying
    // in an arc.
    EXPECT_GT(bobber->world_position().y, origin.y + 1);
    const Vec3 reeled_in = target - Vec3(0.5, 0, 0);
    fishing.update_bobber(reeled_in);
    games.run(0.4);
    const Vec3 resting = bobber->world_position();
    EXPECT_LT(glm::distance(resting, reeled_in), 0.1f);
    games.run(0.2);
    // The bobber has arrived, but its height must go on changing, as it rocks on the water.
    EXPECT_NE(bobber->world_position().y, resting.y);
    // Hiding the angler must hide the bobber too, although it hangs under a node of its own.
    angler.set_remote_presentation_visible(false);
    games.step();
    EXPECT_FALSE(bobber->is_visible_in_tree());
    angler.set_remote_presentation_visible(true);
    fishing.show_bite();
    games.run(0.1);
    // A bite shows as a bobber that shrinks to less than 0.9 of its width.
    EXPECT_LT(bobber->scale().x, 0.9f);

    const auto caught = make_catch(games[0].player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
    fishing.play_return(caught);
    games.run(0.6);
    EXPECT_FALSE(bobber->is_visible_in_tree());
    EXPECT_TRUE(games[0].sees(2, "CatchDisplay"));
    // Two, because the empty return at the top has been counted already.
    EXPECT_TRUE(games.run_until([&] { return completed == 2; }, 3));
    EXPECT_FALSE(games[0].sees(2, "CatchDisplay"));

    // Its player leaves while it is still to be seen.
    fishing.show_cast(origin, target);
    games.run(0.7);
    fishing.play_return(caught);
    games.run(0.2);
    // The return must still be reported as completed, or whoever waits for that signal would never
    // hear it.
    games[1].session.disconnect_session();
    EXPECT_TRUE(games.run_until([&] { return completed == 3; }, 1));
    EXPECT_FALSE(bobber->is_visible_in_tree());
}

} // namespace
