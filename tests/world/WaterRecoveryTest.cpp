/*
 * Lets a player sink in a small sea and follows the rescue: bobbing at the surface, darkness, the
 * safe place, and control given back. The fixture's callbacks add a word to one string for every
 * stage, so a single comparison checks both what happened and in which order. The running times in
 * the tests are chosen to hit certain stages and must change along with the controller's timing.
 */
#include "game/world/WaterRecoveryController.h"

#include "engine/input/Input.h"
#include "engine/interface/ScreenFade.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/StaticBody.h"
#include "game/GameClasses.h"
#include "game/player/Player.h"
#include "game/world/PlayerWaterTrigger.h"
#include "tests/TestGame.h"

namespace {

// A sea floor at -4 below a sea at 0, with two safe places and one that is closed.
struct WaterRecoveryTest : testing::Test {
    TestGame game;
    Player* player;
    PlayerWaterTrigger* water;
    WaterRecoveryController* rescue;
    std::string heard;

    WaterRecoveryTest() {
        add_game_classes(game.instance.classes());
        game.instance.input().load_action_file("input/actions.txt");
        auto& floor = game.root().add_new<StaticBody>("floor");
        floor.add_new<CollisionShape>("Shape").set_shape(Shape::box({200, 1, 200}));
        // The box is 1 thick, so its top lies at -4. The water reaches from 0 down to -4.8 and so
        // overlaps the floor, leaving no gap between them.
        floor.set_position({0, -4.5f, 0});
        water = &game.root().add_new<PlayerWaterTrigger>("water");
        water->add_new<CollisionShape>("Shape").set_shape(Shape::box({100, 4.8f, 100}));
        water->set_position({0, -2.4f, 0});
        water->surface_height = 0;
        std::vector<SafeRespawnPoint*> points;
        // The sinking player is at x = 0. The closed point at 1 would be nearest, so arriving at
        // -3 instead of 5 shows that it is passed over and that distance decides among the rest.
        for (const auto& [x, enabled] : {std::pair(1, false), std::pair(5, true), std::pair(-3, true)}) {
            points.push_back(&game.root().add_new<SafeRespawnPoint>("point"));
            points.back()->enabled = enabled;
            points.back()->set_position({float(x), 9, 60});
        }
        player = &game.root().add(game.instance.make_scene<Player>("player/player"));
        // High above the sea and away from the safe points; the last test expects to be brought
        // back here.
        player->place_at({{0, 20, 70}});
        auto& fade = game.root().add_new<ScreenFade>("fade");
        rescue = &game.root().add_new<WaterRecoveryController>("rescue");
        rescue->setup(
            *player, [this](bool pauses) { heard += pauses ? "pause " : "fish "; }, fade, {water}, points);
        rescue->recovery_starting.connect(rescue, [this] { heard += "start "; });
        rescue->local_respawn_completed.connect(
            rescue, [this](Vec3 entry) { heard += format("ashore from %.0f ", entry.z); });
        rescue->recovery_finished.connect(rescue, [this] { heard += "end"; });
        rescue->set_recovery_enabled(true);
    }
    // Starts 1 above the surface and falls in. The z of 20 returns in the words "ashore from 20",
    // and the yaw of 1 must outlast the rescue.
    void sink() { player->place_at({{0, 1, 20}, yaw_rotation(1)}); }
};

TEST_F(WaterRecoveryTest, BringsThePlayerToTheNearestSafePlaceAndLetsHimGo) {
    // Stays down throughout, so the player would move whenever something let him.
    game.instance.input().push(InputEvent::key_press(key_of('w')));
    player->hold_movement("player_menu");
    sink();
    game.run(0.6);
    ASSERT_EQ(heard, "start pause ");
    // The menu's hold and the rescue's are separate: letting go of one must not free the player
    // while the other lasts.
    player->release_movement("player_menu"); // the menu closes meanwhile
    for (int i = 0; i < 40; ++i) {
        game.step();
        EXPECT_NEAR(player->get_body_center_position().y, 0, 0.081);
        EXPECT_EQ(player->velocity, Vec3(0));
        EXPECT_FALSE(player->is_movement_enabled() || player->is_camera_input_enabled());
    }
    game.run(0.7);
    EXPECT_EQ(heard, "start pause ashore from 20 ");
    // The feet arrive 0.08 above the point's height of 9.
    EXPECT_LT(glm::distance(player->position(), Vec3(-3, 9.08f, 60)), 1e-3f);
    EXPECT_NEAR(yaw_of(player->rotation()), 1, 1e-4);
    game.run(0.6);
    EXPECT_EQ(heard, "start pause ashore from 20 fish end");
    EXPECT_TRUE(player->is_movement_enabled() && player->is_camera_input_enabled());
    EXPECT_GT(glm::length(player->velocity), 1);
}

TEST_F(WaterRecoveryTest, AsksOnceForEachStay) {
    // Keeps the controller from acting, so that the requests of the water alone are counted.
    rescue->set_recovery_enabled(false);
    int asked = 0;
    water->recovery_requested.connect(rescue, [&](Player&, float surface) { asked += surface == 0; });
    const auto dive_to = [&](float center) {
        // The body's middle is 0.9 above the feet, so a middle of -0.34 puts the feet at -1.24.
        player->place_at({{0, center - 0.9f, 0}});
        player->set_water_recovery_active(true); // stays there
        game.run(0.1);
        return asked;
    };
    EXPECT_EQ(dive_to(-0.34f), 0);
    // Sinking begins between 0.34 and 0.36 below the surface. Going deeper is still the same stay
    // and asks nothing new; coming out to 5 ends it, so the next dive asks again.
    EXPECT_EQ(dive_to(-0.36f), 1);
    EXPECT_EQ(dive_to(-2), 1);
    EXPECT_EQ(dive_to(5), 1);
    EXPECT_EQ(dive_to(-1), 2);
    player->set_water_recovery_active(false);
    rescue->set_recovery_enabled(true); // who sank before is not left there
    game.run(0.1);
    EXPECT_TRUE(rescue->is_recovery_active());
}

TEST_F(WaterRecoveryTest, EndsCleanlyWhenItLeaves) {
    sink();
    game.run(0.9);
    ASSERT_TRUE(rescue->is_recovery_active());
    // Freed in the middle of a rescue, it must give back the movement and the water state that it
    // took, without going on to the later stages.
    rescue->free();
    game.run(3);
    EXPECT_TRUE(player->is_movement_enabled());
    EXPECT_FALSE(player->is_water_recovery_active());
    EXPECT_EQ(heard, "start pause ");
}

// The server may be lost meanwhile.
TEST_F(WaterRecoveryTest, ATitleThatOpensMeanwhileStaysBright) {
    auto& fade = game.root().require<ScreenFade>();
    for (const double seconds : {0.8, 1.7, 2.1}) { // while he bobs, and as it gets dark and bright again
        heard.clear();
        // Needed in each round, because the round before ended by switching it off.
        rescue->set_recovery_enabled(true);
        sink();
        game.run(seconds);
        ASSERT_TRUE(rescue->is_recovery_active());
        rescue->set_recovery_enabled(false);
        // Switching off finishes the rescue within the call, with no step in between, and whatever
        // stage it was in, each word is heard exactly once.
        EXPECT_EQ(heard, "start pause ashore from 20 fish end");
        EXPECT_TRUE(player->is_movement_enabled());
        // Two hundred more ticks would tell no more than these 120: a fade still under way must
        // not show up again.
        for (int i = 0; i < 120; ++i) {
            game.step();
            EXPECT_FALSE(fade.is_visible());
        }
    }
}

TEST_F(WaterRecoveryTest, WithoutASafePlaceItIsWhereThePlayerBegan) {
    game.root().for_each<SafeRespawnPoint>([](SafeRespawnPoint& point) { point.enabled = false; });
    sink();
    game.run(2.3);
    // Nothing solid is up there, so the player falls again after arriving. That is why the
    // distance may reach almost 6, while z must be exactly 70.
    EXPECT_LT(glm::distance(player->position(), Vec3(0, 20.08f, 70)), 6);
    EXPECT_EQ(player->position().z, 70);
}

} // namespace
