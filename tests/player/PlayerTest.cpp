/*
 * Drives one player in a small world through the same input queue that the game uses, and reads
 * back speed, position, camera and shadow after a number of ticks. Pushed events take effect when
 * the game steps, so nearly every check follows a step or a short run. Each test gets a new world
 * from the fixture, but within a test the held keys, the zoom and the pose carry over from one
 * part to the next. Many bounds follow from a few constants, such as a walk of 2.25, a sprint of
 * 7.2 and a jump that starts at 4.6.
 */
#include "game/player/Player.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/MeshNode.h"
#include "engine/input/Input.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/Physics.h"
#include "engine/physics/StaticBody.h"
#include "game/GameClasses.h"
#include "game/inventory/PlayerBag.h"
#include "game/player/CameraArm.h"
#include "game/player/MovementInput.h"
#include "game/progression/PlayerItemEffects.h"
#include "tests/TestContent.h"
#include "tests/TestGame.h"

namespace {

// A meadow with an animal on it.
struct Meadow : TestGame {
    // Owned by the scene tree of this game, not by the fixture.
    Player* player;

    Meadow() {
        add_game_classes(instance.classes());
        instance.input().load_action_file("input/actions.txt");
        auto& ground = root().add_new<StaticBody>("ground");
        ground.add_new<CollisionShape>("Shape").set_shape(Shape::box({400, 1, 400}));
        ground.set_position({0, -0.5f, 0});
        player = &add_player();
        // Lets the player settle on the ground, since a jump needs a floor that has already been
        // noticed.
        run(0.2);
    }
    Player& add_player() { return root().add(instance.make_scene<Player>("player/player")); }

    void hold(Key key, bool pressed = true) { instance.input().push(InputEvent::key_press(key, pressed)); }
    // Both events are queued before the next step, so this also tests that a press shorter than a
    // tick isn't lost.
    void tap(Key key) { hold(key), hold(key, false); }
    // Leaves out the height, so falling or jumping doesn't count as walking.
    float speed() const { return glm::length(Vec2(player->velocity.x, player->velocity.z)); }
};

constexpr Key W = key_of('w');

struct PlayerTest : testing::Test {
    // Must stay before the reference below, which is initialized from it.
    Meadow game;
    Player& player = *game.player;
};

TEST_F(PlayerTest, GoesAsFastAsItsGaitAndWhereTheCameraLooks) {
    struct Case {
        std::vector<Key> keys;
        float speed;
    };
    // Two directions at once give no extra speed. Where several gait keys are held, Ctrl wins over
    // Alt and Alt over Shift, so the last case goes at 1.8 in spite of the sprint key.
    const Case cases[] = {{{W}, 2.25f},
                          {{W, key_of('d')}, 2.25f},
                          {{W, Key::LEFT_SHIFT}, 7.2f},
                          {{W, Key::LEFT_ALT, Key::LEFT_SHIFT}, 2.9f},
                          {{W, Key::LEFT_CTRL, Key::LEFT_ALT, Key::LEFT_SHIFT}, 1.8f}};
    for (const Case& test : cases) {
        for (const Key key : test.keys) game.hold(key);
        game.run(0.1);
        EXPECT_NEAR(game.speed(), test.speed, 1e-3);
        for (const Key key : test.keys) game.hold(key, false);
        game.run(0.1);
        // Exactly zero: a player who lets go stops completely within six ticks and doesn't creep
        // on.
        EXPECT_EQ(game.speed(), 0);
    }
    ASSERT_TRUE(player.item_effects->activate_authoritative("coffee", 60));
    game.hold(W), game.hold(Key::LEFT_SHIFT);
    game.run(0.1);
    // Coffee adds a tenth: 7.2 * 1.1 = 7.92. It lasts for the rest of this test, so the later
    // speeds contain it too.
    EXPECT_NEAR(game.speed(), 7.92, 1e-3);
    game.hold(Key::LEFT_SHIFT, false);

    // With the camera a quarter turn to the left, forward is -x, and the walk has to follow at
    // 2.25 * 1.1 = 2.475.
    player.find<Node3D>("CameraYaw")->set_yaw(float(PI / 2));
    game.run(1);
    EXPECT_LT(player.velocity.x, -2);
    EXPECT_NEAR(player.get_facing_direction().x, -1, 0.01);
    EXPECT_EQ(player.rotation(), Quat(1, 0, 0, 0)); // the body never turns

    game.hold(W, false);
    game.instance.input().push(InputEvent::controller_move(0, 0, 0.6)); // half way beyond the dead zone
    // Half the way beyond the dead zone means half the speed: (0.6 - 0.2) / 0.8 = 0.5.
    game.run(0.1);
    EXPECT_NEAR(game.speed(), 2.25 * 1.1 / 2, 0.01);
}

TEST_F(PlayerTest, JumpsOnlyFromTheGroundAndStandsUpToDoSo) {
    game.tap(Key::SPACE);
    game.step();
    EXPECT_NEAR(player.velocity.y, 4.6, 1e-3);
    float top = 0;
    for (int i = 0; i < 60; ++i) {
        if (i == 10) game.tap(Key::SPACE); // in the air: forgotten
        game.step();
        top = std::max(top, player.position().y);
    }
    EXPECT_NEAR(top, 0.8, 0.05);
    // The flight takes about 42 of the 60 ticks. Had the press in the air been kept for the
    // landing, a second jump would still be under way here.
    EXPECT_TRUE(player.is_on_floor());

    player.toggle_sitting();
    game.hold(W);
    game.run(0.2);
    EXPECT_TRUE(player.is_sitting());
    EXPECT_EQ(game.speed(), 0);
    // One press does both: he stands up and leaves the ground in the same tick.
    game.tap(Key::SPACE);
    game.step();
    EXPECT_FALSE(player.is_sitting());
    EXPECT_GT(player.velocity.y, 4);

    // Leaves a jump, a sitting pose and a free camera behind, all of which the change of control
    // has to clear.
    player.toggle_sitting();
    game.tap(Key::F9);
    game.step();
    EXPECT_FALSE(player.get_gameplay_camera()->is_current());
    player.set_local_control(true); // as a new host lets in a player who jumped, sat and flew before
    EXPECT_FALSE(player.capture_network_input(1).jump);
    EXPECT_FALSE(player.is_sitting());
    EXPECT_TRUE(player.get_gameplay_camera()->is_current());

    player.toggle_sitting(); // in mid-air it stays there
    const Vec3 seat = player.position();
    // The seat is compared exactly, so neither gravity nor the W key that is still held may move
    // him at all.
    game.run(1);
    EXPECT_EQ(player.position(), seat);
}

TEST_F(PlayerTest, WalksOnlyWhenNobodyHoldsIt) {
    game.hold(W);
    // Three ticks are enough to start or stop, and W stays down throughout, so the answer depends
    // on the holds alone.
    const auto walks = [&] {
        game.run(0.05);
        return game.speed() > 0;
    };
    EXPECT_TRUE(walks());
    player.hold_movement("chat");
    // No step lies between, so the hold itself must clear the speed.
    EXPECT_EQ(game.speed(), 0);
    player.hold_movement("fishing");
    player.release_movement("fishing");
    EXPECT_FALSE(walks()); // one who lets go doesn't free it from another
    // This switch is separate from the named holds: releasing the last name doesn't turn it on
    // again.
    player.set_movement_enabled(false);
    player.release_movement("chat");
    EXPECT_FALSE(walks()); // nor from the title screen
    player.set_position({0, 3, 0});
    game.run(2);
    EXPECT_TRUE(player.is_on_floor()); // it still falls
    player.set_movement_enabled(true);
    EXPECT_TRUE(walks());
    // Stronger than a hold: gravity stops as well, which is why the height stays at exactly 3
    // below.
    player.set_water_recovery_active(true);
    player.set_position({0, 3, 0});
    EXPECT_FALSE(walks());
    EXPECT_EQ(player.position().y, 3);
}

TEST_F(PlayerTest, DoesNotJumpWhenAMenuIsClosedWithTheButtonForIt) {
    player.hold_movement("menu");
    game.run(0.1);
    // The listener releases the hold while the press is still being handed round. By the time the
    // player moves he is free, yet this press must not count for him.
    game.instance.input().reached_interface.connect(&player, [&](InputEvent& event) {
        if (event.presses("jump")) player.release_movement("menu");
    });
    game.tap(Key::SPACE);
    game.run(0.1);
    EXPECT_TRUE(player.is_on_floor());
    // Nor with one that a screen has used for something else, beside which one may walk.
    bool is_used = true;
    // A press marked as handled is lost to the player even though nothing holds him now. Clearing
    // the flag shows that the same key works otherwise.
    game.instance.input().reached_interface.connect(&player,
                                                    [&](InputEvent& event) { event.handled = is_used; });
    game.tap(Key::SPACE);
    game.run(0.1);
    EXPECT_TRUE(player.is_on_floor());
    is_used = false;
    game.tap(Key::SPACE);
    game.run(0.1);
    EXPECT_FALSE(player.is_on_floor());
}

TEST_F(PlayerTest, TheCameraComesBackFromNowhere) {
    const Vec3 before = player.get_gameplay_camera()->world_position();
    // The last value is finite, but its square overflows a float, so a distance made from it
    // becomes infinite.
    for (const float nowhere : {NAN, INFINITY, 3e38f}) {
        player.set_position({nowhere, nowhere, 0});
        // Gives the camera six ticks to follow. A camera that moves on from its last place would
        // never get rid of a NaN, so it must drop such a place and start afresh.
        game.run(0.1);
        player.place_at({});
        game.run(2);
        EXPECT_LT(glm::distance(player.get_gameplay_camera()->world_position(), before), 0.2f) << nowhere;
    }
}

TEST_F(PlayerTest, TheCameraTurnsZoomsAndFliesWithinItsLimits) {
    Input& input = game.instance.input();
    auto& arm = player.require<CameraArm>();
    auto& pitch = *player.find<Node3D>("CameraPitch");
    // The button is down again and up again within one tick, so the movement must be counted as it
    // arrives and not by the state of the button at the step.
    const auto drag = [&](Vec2 by) {
        input.push(InputEvent::mouse_press(MouseButton::RIGHT, {0, 0}));
        input.push(InputEvent::mouse_move({0, 0}, by));
        input.push(InputEvent::mouse_press(MouseButton::RIGHT, {0, 0}, false));
        game.step();
    };
    const auto wheel = [&](MouseButton direction, bool shift) {
        InputEvent event = InputEvent::mouse_press(direction, {0, 0});
        event.shift = shift;
        input.push(event);
        event.pressed = false;
        input.push(event);
    };
    // The angle of view above the horizon in radians, taken from the height of the turned forward
    // vector.
    const auto height = [&] { return std::asin((pitch.rotation() * FORWARD).y); };
    const float yaw = player.find<Node3D>("CameraYaw")->yaw();
    drag({100, 0});
    // 100 pixels turn by 0.5, which is 0.005 a pixel, and dragging to the right lowers the yaw.
    // The 9000 below would be 45 radians, far past either limit.
    EXPECT_NEAR(player.find<Node3D>("CameraYaw")->yaw(), yaw - 0.5, 1e-4);
    drag({0, 9000});
    EXPECT_NEAR(height(), glm::radians(-65.0), 1e-3);
    drag({0, -9000});
    EXPECT_NEAR(height(), glm::radians(45.0), 1e-3);
    input.push(InputEvent::mouse_move({0, 0}, {100, 100}));
    game.step();
    EXPECT_NEAR(height(), glm::radians(45.0), 1e-3); // only while it is dragged

    wheel(MouseButton::WHEEL_UP, false);
    // The arm glides to its new length, so each check waits before it measures.
    game.run(1);
    EXPECT_NEAR(arm.length, 5, 0.01);
    wheel(MouseButton::WHEEL_UP, true);
    game.run(1);
    EXPECT_NEAR(arm.length, 4.25, 0.01);
    // With Shift a notch is 0.75, as from 5 to 4.25 above. Twenty of them would lead to 19.25, but
    // the arm ends at 8.
    for (int i = 0; i < 20; ++i) wheel(MouseButton::WHEEL_DOWN, true);
    game.run(2);
    EXPECT_NEAR(arm.length, 8, 0.01);

    // Somebody without a mouse has the arrow keys.
    const float before = player.find<Node3D>("CameraYaw")->yaw();
    game.hold(Key::LEFT);
    game.run(0.2);
    game.hold(Key::LEFT, false);
    // 0.2 seconds make half a radian, which is about 2.5 a second.
    EXPECT_NEAR(player.find<Node3D>("CameraYaw")->yaw(), before + 0.5, 0.1);

    // The right stick turns, or zooms while the trigger is held.
    input.push(InputEvent::controller_move(0, 3, -1));
    // Axis 4 is the trigger, and while it is held axis 3 changes the length instead of the angle.
    input.push(InputEvent::controller_move(0, 4, 1));
    game.run(0.5);
    EXPECT_NEAR(height(), glm::radians(45.0), 1e-3);
    // Centering the stick ends the zoom while the trigger stays down. Half a second has taken the
    // arm from 8 to 6, which is 4 a second.
    input.push(InputEvent::controller_move(0, 3, 0));
    game.run(1);
    EXPECT_NEAR(arm.length, 6, 0.05);

    // The free one leaves the animal where it is.
    drag({0, 200});
    const Vec3 place = player.position();
    game.tap(Key::F9);
    game.hold(W);
    game.run(0.5);
    Camera* free_camera = game.root().at<Camera>("FreeCameraBody/FreeCamera");
    ASSERT_TRUE(free_camera && free_camera->is_current());
    EXPECT_LT(glm::distance(player.position(), place), 1e-3f);
    const Vec3 flown = free_camera->world_position();
    EXPECT_GT(glm::distance(flown, player.get_gameplay_camera()->world_position()), 3);
    EXPECT_GT(flown.y, 0);
    // A hold stops the flying as well, though W is still down.
    player.hold_movement("chat");
    game.run(0.2);
    EXPECT_EQ(free_camera->world_position(), flown);
    // A player who is no longer steered here needs no camera here: the free one goes, and his own
    // doesn't take over.
    player.set_local_control(false);
    game.step();
    EXPECT_EQ(game.root().node_at("FreeCameraBody"), nullptr);
    EXPECT_FALSE(player.get_gameplay_camera()->is_current());
}

TEST_F(PlayerTest, TheCameraStaysOnThisSideOfAWallAndLooksOverALedge) {
    const auto camera = [&] { return player.get_gameplay_camera()->world_position(); };
    auto& wall = game.root().add_new<StaticBody>("wall");
    auto& shape = wall.add_new<CollisionShape>("Shape");
    shape.set_shape(Shape::box({20, 9, 1}));
    wall.set_position({0, 4, 2.5f});
    game.run(0.5);
    // The wall is 1 thick around z = 2.5, so its near side is at 2, between the player and the
    // usual place of the camera.
    EXPECT_LT(camera().z, 2);
    // The box now reaches up to y = 2 and starts 1 behind the player. Moving the camera close in
    // front of it would leave almost no distance, so it has to rise instead.
    shape.set_shape(Shape::box({20, 4, 20})); // from which the animal has come down
    wall.set_position({0, 0, 11});
    game.run(2);
    EXPECT_GT(camera().y, 4);
    EXPECT_GT(glm::distance(camera(), player.position()), 4);
    EXPECT_FALSE(game.instance.physics().ray(player.get_body_center_position(), camera()));
    // Looking up would normally lower the camera behind the player and into the ledge, so it must
    // stay above it all the same.
    player.find<Node3D>("CameraPitch")->set_rotation(glm::angleAxis(0.1f, Vec3(1, 0, 0))); // a little up
    game.run(2);
    EXPECT_GT(camera().y, 4);
    player.find<Node3D>("CameraPitch")->set_rotation(glm::angleAxis(-0.2f, Vec3(1, 0, 0)));
    // With the obstacle gone the camera must return to its usual place, low and well behind.
    wall.free();
    game.run(2);
    EXPECT_GT(camera().z, 4);
    EXPECT_LT(camera().y, 3);
}

TEST_F(PlayerTest, ItsShadowShowsHowHighItIs) {
    auto& shadow = *player.find<MeshNode>("GroundShadowVisual");
    auto& placement = *player.find<Node3D>("GroundShadowPlacement");
    // Waits a second so that a fade can finish, and treats a hidden shadow as having no darkness
    // whatever its transparency says.
    const auto darkness = [&] {
        game.run(1);
        return shadow.is_visible() ? 1 - shadow.transparency() : 0;
    };
    player.toggle_sitting(); // hangs where it is put
    struct Case {
        float height, darkness, size;
    };
    // Darkness and size shrink together: at 1.06 half the darkness is gone, and 0.86 is half way
    // from 1 to 0.72.
    for (const Case& test : {Case{0.1f, 1, 1}, Case{1.06f, 0.5f, 0.86f}, Case{2.2f, 0, 0.72f}}) {
        player.place_at({{0, test.height, 0}});
        EXPECT_NEAR(darkness(), test.darkness, 0.01) << test.height;
        EXPECT_NEAR(placement.scale().x, test.size, 0.01) << test.height;
        if (test.darkness == 0) continue;
        // The shadow stays just above the ground however high the player hangs.
        EXPECT_NEAR(placement.world_position().y, 0.018, 1e-3);
    }
    player.place_at({});
    EXPECT_NEAR(darkness(), 1, 0.01);
    player.set_water_recovery_active(true);
    EXPECT_EQ(darkness(), 0);
}

TEST_F(PlayerTest, ShowsACatchAndGivesEverythingBack) {
    // A copy, so that the picture can be set without changing the fish that was made.
    const auto fish = std::make_shared<FishData>(*make_fish());
    fish->display_texture = "art/exported/fish/bass";
    // The showcase gets a bare pointer, so this must live until the last one has ended.
    const auto fish_catch = make_catch(fish);
    auto& catch_display =
        *player.get_fishing_rod()->parent()->parent()->at<Node3D>("HeldItemAttachment/CatchDisplay");
    game.run(0.3);
    const Transform camera = player.get_gameplay_camera()->world_transform();

    game.instance.input().push(InputEvent::key_press(Key::F9)); // off with the free camera
    game.run(0.1);
    EXPECT_FALSE(player.get_gameplay_camera()->is_current());
    player.begin_catch_showcase(fish_catch.get());
    EXPECT_TRUE(player.get_gameplay_camera()->is_current());
    player.set_active_item_is_rod(true); // waits until the end
    game.run(0.6);
    EXPECT_TRUE(catch_display.is_visible());
    EXPECT_FALSE(player.get_fishing_rod()->is_visible());
    EXPECT_FALSE(player.is_camera_input_enabled());
    // The yaw is left out of the record, because he turns to this machine's camera and that would
    // mean nothing to the other players.
    EXPECT_FALSE(player.capture_network_input(1).yaw); // others stand elsewhere
    const Vec3 to_camera = player.get_gameplay_camera()->world_position() - player.position();
    // Compared on the ground plane, as the camera stands higher than he does. 0.98 allows about 11
    // degrees.
    EXPECT_GT(glm::dot(glm::normalize(Vec3(to_camera.x, 0, to_camera.z)), player.get_facing_direction()),
              0.98f);

    int restored = 0;
    // The 100 would give away this callback: it must not be called once the next showcase has
    // begun.
    player.end_catch_showcase([&] { restored += 100; });
    game.run(0.1);
    player.begin_catch_showcase(fish_catch.get()); // overtakes the way back
    game.run(0.6);
    player.end_catch_showcase([&] { ++restored; });
    game.run(0.3);
    // The way back takes more than 0.3 and at most 0.6 seconds, and the callback waits for its
    // end.
    EXPECT_EQ(restored, 0);
    game.run(0.3);
    EXPECT_EQ(restored, 1);
    EXPECT_TRUE(player.get_fishing_rod()->is_visible());
    EXPECT_TRUE(player.is_camera_input_enabled());
    EXPECT_LT(glm::distance(player.get_gameplay_camera()->world_position(), camera.position), 0.02f);
    // With no showcase running there is nothing to wait for, so the callback comes before the call
    // returns.
    player.end_catch_showcase([&] { ++restored; });
    EXPECT_EQ(restored, 2);
}

TEST_F(PlayerTest, KeepsABaitUntilTheBagIsEmpty) {
    player.bag->setup(game.instance.content().get<ItemCatalog>("items/items"));
    const ItemData* worms = game.instance.content().get<ItemCatalog>("items/items")->get_item_by_id("worms");
    std::vector<std::string> told;
    // Connected before the first attempt, so a signal for the refused bait would show up in the
    // list.
    player.active_bait_changed.connect(&player, [&](const std::string& id) { told.push_back(id); });
    EXPECT_FALSE(player.equip_bait(worms));
    player.bag->add_item("worms", 2);
    EXPECT_TRUE(player.equip_bait(worms));
    // One of the two worms is left, so the bait stays and nothing is announced.
    player.bag->remove_item("worms");
    EXPECT_EQ(player.active_bait_id, "worms");
    player.bag->remove_item("worms");
    // Two changes in all: the bait put on, and the empty id when the last worm is gone.
    EXPECT_EQ(told, (std::vector<std::string>{"worms", ""}));
}

} // namespace
