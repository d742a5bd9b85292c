/*
 * Checks how a controller stands in for a mouse while its right trigger is pulled, and which list
 * a stick should scroll. The first test is one long session with two controllers, in which
 * triggers, sticks and buttons keep their last value, so each part begins from what the one before
 * has left. The second builds lists on an empty stage and asks directly for the target.
 */
#include "game/ui/VirtualMouse.h"

#include "engine/interface/ScrollArea.h"
#include "game/fishing/FishingSpot.h"
#include "game/player/Player.h"
#include "game/ui/Dialogs.h"
#include "game/ui/GameScreen.h"
#include "game/ui/StickScrolling.h"
#include "tests/main/Visitor.h"
#include "tests/ui/KitGame.h"

namespace {

constexpr int RIGHT_STICK_X = 2, LEFT_TRIGGER = 4, RIGHT_TRIGGER = 5, RIGHT_BUMPER = 10;

TEST(VirtualMouse, MovesAndPressesThePointerWhileTheTriggerIsHeld) {
    WholeGames games;
    Input& input = games[0].instance.input();
    auto& mouse = games[0].get<GameUI>().require<VirtualMouse>("VirtualMouse");
    // Six axes each, since the index of the right trigger is 5.
    for (const int id : {0, 1})
        input.connect_controller({.id = id, .is_layout_known = true}, std::vector<double>(6, 0.0));
    games.run(0.1);
    const auto move = [&](int axis, double value) {
        input.push(InputEvent::controller_move(0, axis, value));
        games.run(0.05);
    };
    // While the stick moves the pointer it must not turn the camera too, nor may the player's menu
    // open.
    const auto expect_active = [&](bool is_active) {
        EXPECT_EQ(mouse.is_active(), is_active);
        EXPECT_EQ(games[0].player.is_camera_input_enabled(), !is_active);
        EXPECT_EQ(games[0].get<FishingSpot>().can_open_player_menu(), !is_active);
    };
    // Starting takes more than keeping: 0.5 is too little, 0.6 starts it, 0.4 keeps it, and 0.3
    // further down ends it. With a single threshold an unsteady finger would switch it on and off.
    move(RIGHT_TRIGGER, 0.5);
    expect_active(false);
    move(RIGHT_TRIGGER, 0.6);
    expect_active(true);
    EXPECT_EQ(input.mouse_position(), Vec2(640, 360));
    move(RIGHT_TRIGGER, 0.4);
    expect_active(true);
    input.push(InputEvent::controller_move(1, LEFT_TRIGGER, 0.5)); // somebody picks up the other one
    games.run(0.1);
    expect_active(true);
    // He has laid the first one down on its trigger, and goes on with the other.
    input.push(InputEvent::controller_press(1, RIGHT_BUMPER));
    games.run(0.1);
    expect_active(false);
    input.push(InputEvent::controller_press(1, RIGHT_BUMPER, false));
    // A move of its trigger is enough to bring the first controller back into use.
    move(RIGHT_TRIGGER, 1);
    expect_active(true);

    input.push(InputEvent::controller_move(0, RIGHT_STICK_X, 1));
    // Half a second at full tilt covers about 360, so the next two seconds would lead far past the
    // edge.
    games.run(0.5);
    EXPECT_NEAR(input.mouse_position().x, 640 + 360, 15);
    games.run(2);
    EXPECT_EQ(input.mouse_position().x, 1280 - 14); // the whole cursor stays in sight
    move(RIGHT_STICK_X, 0);

    input.push(InputEvent::controller_press(0, RIGHT_BUMPER));
    move(LEFT_TRIGGER, 1);
    EXPECT_TRUE(input.is_held(MouseButton::LEFT) && input.is_held(MouseButton::RIGHT));
    // Bumper and left trigger are still held here, so the mouse has to let go of both buttons by
    // itself when it ends.
    move(RIGHT_TRIGGER, 0.3);
    expect_active(false);
    EXPECT_FALSE(input.is_held(MouseButton::LEFT) || input.is_held(MouseButton::RIGHT));
    move(LEFT_TRIGGER, 0);
    input.push(InputEvent::controller_press(0, RIGHT_BUMPER, false));

    // Something comes up while he paints or drags, and he lets go.
    move(RIGHT_TRIGGER, 1);
    input.push(InputEvent::controller_press(0, RIGHT_BUMPER));
    games.run(0.1);
    EXPECT_TRUE(input.is_held(MouseButton::LEFT));
    Dialog& notice = Dialogs::open(games[0].main, {});
    // The release comes while the dialog is open and must still arrive, or the button would stay
    // down behind it.
    input.push(InputEvent::controller_press(0, RIGHT_BUMPER, false));
    games.run(0.1);
    EXPECT_FALSE(input.is_held(MouseButton::LEFT));
    notice.confirm();
    move(RIGHT_TRIGGER, 0);

    auto& pause_menu = games[0].get<GameUI>().require<GameScreen>("PauseMenu");
    pause_menu.open_menu();
    move(RIGHT_TRIGGER, 1);
    EXPECT_FALSE(mouse.is_active());
    pause_menu.close_menu();
    games.run(0.1); // it is still pulled
    expect_active(true);
    input.disconnect_controller(0);
    games.run(0.1);
    expect_active(false);
}

struct StickScrollingTest : KitGame {};

TEST_F(StickScrollingTest, FindsTheListThatIsMeant) {
    const auto add_list = [&](const char* name) -> ScrollArea& {
        auto& area = stage.add_new<ScrollArea>(name);
        area.set_size({100, 100});
        // Taller than its list, so there is something to scroll.
        area.add_new<Button>("Inside").set_minimum_size({50, 400});
        return area;
    };
    ScrollArea& list = add_list("List");
    auto& footer = stage.add_new<Button>("Footer");
    Control& inside = list.require_at<Control>("Inside");
    EXPECT_EQ(StickScrolling::find_target(nullptr), nullptr);
    EXPECT_EQ(StickScrolling::find_target(&inside), &list);
    EXPECT_EQ(StickScrolling::find_target(&footer), &list); // the only one on the page
    // With two lists on the page, a control outside both points to neither. A hidden list doesn't
    // count.
    ScrollArea& other = add_list("Other");
    EXPECT_EQ(StickScrolling::find_target(&inside), &list);
    EXPECT_EQ(StickScrolling::find_target(&footer), nullptr);
    other.set_visible(false);
    EXPECT_EQ(StickScrolling::find_target(&footer), &list);
    // Neither list is left now: one is hidden and the other is switched off.
    list.set_scrolling_enabled(false);
    EXPECT_EQ(StickScrolling::find_target(&inside), nullptr);
}

} // namespace
