/*
 * Pushes events into the input by hand and checks who hears them and which actions they press and
 * release. The tests push, make a step and then look at the result. Actions are loaded from short
 * texts in which a line gives a name, sometimes a number, and the keys, buttons or axes bound to
 * it. Several tests turn on one rule: an action stays pressed as long as anything bound to it is
 * held.
 */
#include "tests/TestGame.h"

#include "engine/input/Input.h"

namespace {

// Writes down its name and the stage at which an event reached it. Setting handled is what keeps
// the event from going further.
struct Ear : Node {
    Ear(std::string& heard, bool takes = false) : heard(heard), takes(takes) {}
    void on_first_input(InputEvent& event) override { hear(event, "first "); }
    void on_unused_input(InputEvent& event) override { hear(event, "unused "); }
    void hear(InputEvent& event, const char* stage) {
        heard += name() + ":" + stage;
        event.handled = takes;
    }
    std::string& heard;
    bool takes;
};

struct InputTest : testing::Test, TestGame {
    Input& input = instance.input();
    std::string error;
};

TEST_F(InputTest, EventsPassTheirStagesUntilSomebodyTakesThem) {
    std::string heard;
    auto& dialog = root().add_new<Ear>("dialog", heard);
    auto& screen = root().add_new<Ear>("screen", heard);
    auto& inner = screen.add_new<Ear>("inner", heard);
    auto& world = root().add_new<Ear>("world", heard);
    // The priority of 10 puts the dialog first. Between the other two the child comes before its
    // parent, so inner hears the event ahead of screen.
    dialog.set_first_input_enabled(true, 10);
    screen.set_first_input_enabled(true);
    inner.set_first_input_enabled(true);
    world.set_unused_input_enabled(true);
    input.reached_interface.connect([&](InputEvent&) { heard += "controls "; });
    input.push(InputEvent::key_press(Key::SPACE));
    step();
    EXPECT_EQ(heard, "dialog:first inner:first screen:first controls world:unused ");
    heard.clear();
    // Once inner takes the event, neither screen nor the controls nor the world may hear of it.
    inner.takes = true;
    input.push(InputEvent::key_press(Key::SPACE));
    step();
    EXPECT_EQ(heard, "dialog:first inner:first ");
}

TEST_F(InputTest, ActionsFollowKeysButtonsAndSticks) {
    ASSERT_TRUE(input.load_actions("jump: key Space, button 0\nleft 0.2: axis 0 -\nright 0.2: axis 0\nup "
                                   "0.2: axis 1 -\ndown 0.2: axis 1\nzoom: mouse wheel_up",
                                   error))
        << error;
    std::string heard;
    input.reached_interface.connect([&](InputEvent& event) {
        for (const char* action : {"jump", "left", "zoom"})
            heard += event.presses(action)    ? std::string(action) + "+ "
                     : event.releases(action) ? std::string(action) + "- "
                                              : "";
    });
    InputEvent space = InputEvent::key_press(Key::SPACE);
    space.shift = true; // matters to nobody
    // Jump is pressed once here. Neither the repeated key nor button 0 counts as a new press, and
    // letting go of Space releases nothing while the button is still down.
    input.push(space);
    space.repeated = true;
    input.push(space);
    input.push(InputEvent::controller_press(3, 0));
    input.push(InputEvent::key_press(Key::SPACE, false));
    input.push(InputEvent::controller_press(3, 0, false)); // only now nothing holds it
    // For left, -0.1 is too little, -0.7 presses, -0.8 changes nothing and 0 releases.
    for (const double value : {-0.1, -0.7, -0.8, 0.0}) input.push(InputEvent::controller_move(3, 0, value));
    // No release of the wheel is ever pushed, so both turns must count as presses of their own and
    // no "zoom-" follows.
    input.push(InputEvent::mouse_press(MouseButton::WHEEL_UP, {0, 0}));
    input.push(InputEvent::mouse_press(MouseButton::WHEEL_UP, {0, 0}));
    step();
    EXPECT_EQ(heard, "jump+ jump- left+ left- zoom+ zoom+ ");

    // Two axes at their ends would give a length of 1.41. The direction is cut to 1, so a diagonal
    // is no stronger than a straight tilt.
    input.push(InputEvent::controller_move(3, 0, 1));
    input.push(InputEvent::controller_move(3, 1, 1));
    step();
    EXPECT_NEAR(glm::length(input.direction("left", "right", "up", "down")), 1, 1e-6);
    EXPECT_FALSE(input.load_actions("jump: key Spaze", error));
    EXPECT_EQ(error, "line 1: \"key Spaze\" is no key, button or axis");
}

TEST_F(InputTest, AStickThatTremblesHalfWayIsTiltedOnce) {
    ASSERT_TRUE(input.load_actions("down: axis 1", error));
    int tilts = 0;
    input.reached_interface.connect([&](InputEvent& event) { tilts += event.presses("down"); });
    // One press has to last through the wobble between 0.46 and 0.55. The fall to 0.2 ends it, and
    // the rise to 0.6 afterwards is the second.
    for (const double value : {0.47, 0.53, 0.48, 0.52, 0.46, 0.55, 0.2, 0.47, 0.6})
        input.push(InputEvent::controller_move(3, 1, value));
    step();
    EXPECT_EQ(tilts, 2);
}

TEST_F(InputTest, PressBetweenTwoTicksIsNotLost) {
    ASSERT_TRUE(input.load_actions("jump: key Space", error));
    // Counts the ticks in which jump appears as pressed.
    struct Jumper : Node {
        Jumper() { set_tick_enabled(true); }
        void on_tick(double) override { jumps += instance().input().was_pressed("jump"); }
        int jumps = 0;
    };
    auto& jumper = root().add_new<Jumper>("jumper");
    input.push(InputEvent::key_press(Key::SPACE));
    input.push(InputEvent::key_press(Key::SPACE, false));
    // Ten quarter steps make two and a half ticks, so some steps run no tick at all. The press is
    // already over when the first tick comes; it must still be seen there, and not again in the
    // next one.
    for (int i = 0; i < 10; ++i) step(Instance::TICK_SECONDS / 4);
    EXPECT_EQ(jumper.jumps, 1);
}

TEST_F(InputTest, AnActionIsReleasedWhenTheLastThingThatHoldsItIsUnbound) {
    ASSERT_TRUE(input.load_actions("fish: button 0, button 1", error));
    std::vector<bool> pressed;
    input.reached_interface.connect([&](const InputEvent& event) {
        if (event.presses("fish") || event.releases("fish")) pressed.push_back(event.presses("fish"));
    });
    input.push(InputEvent::controller_press(0, 0));
    input.push(InputEvent::controller_press(0, 1));
    step();
    // The list is a copy, so its second entry still stands for button 1 after the first has been
    // unbound.
    const std::vector<Input::Binding> bindings = input.bindings("fish");
    // Button 1 still holds the action, so no release may follow yet.
    input.unbind("fish", bindings[0]);
    step();
    EXPECT_EQ(pressed, std::vector{true});
    // Now nothing holds the action, and its release has to arrive as an event although no button
    // has moved.
    input.unbind("fish", bindings[1]);
    step();
    EXPECT_EQ(pressed, (std::vector{true, false}));
}

TEST_F(InputTest, ShiftMakesAnotherKeyOfTab) {
    ASSERT_TRUE(input.load_actions("next: key Tab\nback: key Shift+Tab\nhelp: key F1", error)) << error;
    InputEvent tab = InputEvent::key_press(Key::TAB);
    input.push(tab);
    step();
    EXPECT_FALSE(input.is_pressed("back"));
    tab.shift = true;
    // Tab has not been let go since the first press, yet together with Shift it must press back.
    input.push(tab);
    input.push(InputEvent::key_press(Key::F1));
    step();
    EXPECT_TRUE(input.is_pressed("back"));
    EXPECT_TRUE(input.is_pressed("help"));
    // This release carries no Shift, as happens when Shift is let go first. It must still release
    // back, or the action would hang.
    input.push(InputEvent::key_press(Key::TAB, false));
    step();
    EXPECT_FALSE(input.is_pressed("back"));
}

// The place of W has Z on a French keyboard, and another letter on a Russian one.
TEST_F(InputTest, LettersAreBoundByTheirPlace) {
    ASSERT_TRUE(input.load_actions("forward: key W\nprevious: key Z\nback: key Escape", error)) << error;
    // All three letters come from the place of W, so they must press forward. Even the z must
    // leave previous alone, which belongs to the place of Z.
    for (const int letter : {int('w'), int('z'), int(U'ц')}) {
        InputEvent key = InputEvent::key_press(Key(letter));
        key.physical_key = key_of('w');
        input.push(key);
        step();
        EXPECT_TRUE(input.is_pressed("forward"));
        EXPECT_FALSE(input.is_pressed("previous"));
        key.pressed = false;
        input.push(key);
        step();
        EXPECT_FALSE(input.is_pressed("forward"));
    }
    // Escape goes by its meaning and not by its place, so the physical key must not get in the
    // way.
    InputEvent escape = InputEvent::key_press(Key::ESCAPE);
    escape.physical_key = Key::CAPS_LOCK; // where some put it
    input.push(escape);
    step();
    EXPECT_TRUE(input.is_pressed("back"));
}

TEST_F(InputTest, ControllerThatIsPulledOutLetsGoOfEverything) {
    ASSERT_TRUE(input.load_actions("right 0.2: axis 0, button 4", error));
    input.connect_controller({.id = 1, .name = "pad", .guid = "", .is_layout_known = true});
    input.push(InputEvent::controller_move(1, 0, 1));
    input.push(InputEvent::controller_press(1, 4));
    step();
    EXPECT_TRUE(input.is_pressed("right"));
    // The axis and the button both hold the action, and no event lets go of either. Pulling the
    // controller out has to clear both, or right would stay pressed.
    input.disconnect_controller(1);
    step();
    EXPECT_FALSE(input.is_pressed("right"));
}

} // namespace
