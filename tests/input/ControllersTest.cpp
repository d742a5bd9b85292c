/*
 * Plugs made-up controllers into SDL and checks that the input gets standard button and axis
 * numbers from them, whether SDL knows their layout or not. A test changes the state of a virtual
 * stick, then hear() carries the change through SDL and the platform to the input and returns the
 * events as text. A new controller has to be heard once before its stick is moved, since SDL finds
 * a stick by its id only while it is open.
 */
#include "engine/input/Controllers.h"

#include "engine/input/Input.h"
#include "tests/input/VirtualController.h"
#include "tests/TestGame.h"

namespace {

struct ControllersTest : testing::Test, TestGame {
    Input& input = instance.input();
    std::vector<std::string> heard;

    ControllersTest() {
        platform.controllers().add_listener(input);
        platform.pump();
        input.arrived.connect([this](const InputEvent& event) {
            heard.push_back(
                event.type == InputEvent::Type::CONTROLLER_AXIS
                    ? format("%d axis %d %.1f", event.device, event.number, event.value)
                    : format("%d button %d %s", event.device, event.number, event.pressed ? "down" : "up"));
        });
    }
    ~ControllersTest() { platform.controllers().remove_listener(input); }
    // SDL reports what was set on a virtual stick at its update, the pump passes the events on and
    // the step lets the input work on them, so the order matters. Clearing first leaves just the
    // events of this call.
    std::vector<std::string> hear() {
        heard.clear();
        SDL_JoystickUpdate();
        platform.pump();
        step();
        return heard;
    }
};

TEST_F(ControllersTest, AllSpeakOfStandardButtons) {
    VirtualController known("Pad", SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                            SDL_CONTROLLER_BUTTON_MAX, 0);
    VirtualController unknown("Strange box", SDL_JOYSTICK_TYPE_UNKNOWN, 2, 10, 1);
    hear();
    ASSERT_EQ(input.controllers().size(), 2u);
    EXPECT_EQ(input.controllers()[0].name, "Pad");
    EXPECT_TRUE(input.controllers()[0].is_layout_known);
    EXPECT_EQ(input.controllers()[1].name, "Strange box");
    EXPECT_FALSE(input.controllers()[1].is_layout_known);
    EXPECT_TRUE(Text::is_hex(input.controllers()[1].guid, 32));

    SDL_JoystickSetVirtualButton(known.stick(), SDL_CONTROLLER_BUTTON_DPAD_UP, SDL_PRESSED);
    SDL_JoystickSetVirtualAxis(known.stick(), SDL_CONTROLLER_AXIS_LEFTX, -32768);
    SDL_JoystickSetVirtualButton(unknown.stick(), 9, SDL_PRESSED);
    SDL_JoystickSetVirtualHat(unknown.stick(), 0, SDL_HAT_LEFTDOWN);
    std::vector<std::string> events = hear();
    // Sorting makes the comparison independent of the order of arrival. As text, button 6 comes
    // after button 13.
    std::ranges::sort(events);
    // The axis at -32768 becomes -1.0. Button 9 of the unknown one's ten becomes 6, the standard
    // start button. A hat pushed into a corner is two buttons at once, 12 for down and 13 for
    // left.
    EXPECT_EQ(events,
              (std::vector{format("%d axis 0 -1.0", known.id), format("%d button 11 down", known.id),
                           format("%d button 12 down", unknown.id), format("%d button 13 down", unknown.id),
                           format("%d button 6 down", unknown.id)}));
    EXPECT_TRUE(input.is_held(unknown.id, SDL_CONTROLLER_BUTTON_START));

    // Pulling the controller out must let go of start, which was not released before. The other
    // controller keeps its button 11, the up of its directional pad.
    unknown.unplug();
    hear();
    EXPECT_EQ(input.controllers().size(), 1u);
    EXPECT_FALSE(input.is_held(unknown.id, SDL_CONTROLLER_BUTTON_START));
    EXPECT_TRUE(input.is_held(known.id, 11));
    known.unplug();
}

// Whatever nobody knows: "down" is down, and nothing else is.
TEST_F(ControllersTest, EveryButtonAndDirectionOfAnUnknownOneHasANumberOfItsOwn) {
    for (const int buttons : {2, 10, 11, 12, 13, 14, 15, 20}) {
        VirtualController box("Strange box", SDL_JOYSTICK_TYPE_UNKNOWN, 0, buttons, 2);
        hear();
        std::set<std::string> all;
        // Nothing is released between the calls, so two inputs that shared a number would give a
        // repeated event or none. A failed assertion leaves just this lambda, and the loop goes on
        // with the next input.
        const auto expect_another = [&](const char* what, int number) {
            const std::vector<std::string> events = hear();
            ASSERT_EQ(events.size(), 1u) << what << number << " of " << buttons;
            EXPECT_TRUE(all.insert(events[0]).second) << events[0] << " of " << buttons;
        };
        for (int button = 0; button < buttons; ++button) {
            SDL_JoystickSetVirtualButton(box.stick(), button, SDL_PRESSED);
            expect_another("button ", button);
        }
        // Both hats mean down, yet the second needs a number of its own. Hat 0 stays down while
        // hat 1 is turned, so the standard button must be held both times.
        for (const int hat : {0, 1}) {
            SDL_JoystickSetVirtualHat(box.stick(), hat, SDL_HAT_DOWN);
            expect_another("hat ", hat);
            EXPECT_TRUE(input.is_held(box.id, SDL_CONTROLLER_BUTTON_DPAD_DOWN)) << buttons;
        }
        box.unplug();
        hear();
    }
}

// A trigger may rest at its end, and SDL tells so only once it has asked the controller.
TEST_F(ControllersTest, AnAxisStandsWhereItRestsFromTheStart) {
    VirtualController box("Strange box", SDL_JOYSTICK_TYPE_UNKNOWN, 6, 10, 0);
    // The event is made by hand so that the axis can be set before the input hears of the
    // controller. For this type of event SDL expects a device index and not an instance id, and
    // the box just attached is taken to be the last device.
    SDL_Event added{};
    added.type = SDL_JOYDEVICEADDED;
    added.jdevice.which = SDL_NumJoysticks() - 1;
    SDL_Joystick* stick = SDL_JoystickOpen(added.jdevice.which);
    SDL_JoystickSetVirtualAxis(stick, 5, -32768);
    platform.event_arrived.emit(added);
    EXPECT_EQ(input.axis(box.id, 5), -1);
    // Gives back the test's own opening. SDL counts how often a stick was opened, so the input's
    // opening is not touched.
    SDL_JoystickClose(stick);
    box.unplug();
}

TEST_F(ControllersTest, ALayoutCanBeLearnedWhileTheControllerIsPluggedIn) {
    VirtualController box("Strange box", SDL_JOYSTICK_TYPE_UNKNOWN, 2, 20, 0);
    hear();
    ASSERT_EQ(input.controllers().size(), 1u);
    // An SDL mapping begins with the guid of the controllers it is meant for. Here a:b4 makes the
    // raw button 4 the standard button 0, and the box must count as known without being plugged in
    // again.
    input.controller_layout_found.emit(input.controllers()[0].guid +
                                       ",Strange box,a:b4,leftx:a1,platform:Linux,");
    ASSERT_EQ(input.controllers().size(), 1u);
    EXPECT_TRUE(input.controllers()[0].is_layout_known);
    SDL_JoystickSetVirtualButton(box.stick(), 4, SDL_PRESSED);
    EXPECT_EQ(hear(), std::vector{format("%d button 0 down", box.id)});
    box.unplug();
}

} // namespace
