/*
 * Sets up a test game whose screen holds one empty stage, on which tests place controls or loaded
 * scenes and act on them with the mouse and keyboard. Each helper that acts queues input events
 * and then steps the game, so its effect can be checked as soon as it returns.
 */
#pragma once

#include "tests/TestGame.h"

#include "engine/core/Content.h"
#include "engine/input/Input.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Interface.h"
#include "game/GameClasses.h"

// A game with an empty stage of 1280x720 and somebody in front of it.
struct StageTest : testing::Test, TestGame {
    Input& input = instance.input();
    Interface& interface = instance.interface();
    ControlLayer& layer = root().add_new<ControlLayer>("Layer");
    Control& stage = layer.add_new<Control>("Stage");

    StageTest() {
        add_game_classes(instance.classes());
        std::string error;
        EXPECT_TRUE(input.load_actions(*instance.content().read("gallery/actions.txt"), error)) << error;
        stage.set_pointer(Control::Pointer::IGNORE);
        stage.fill_parent();
    }

    template <class T>
    T& add_scene(const char* path, Vec2 at = {0, 0}) {
        T& added = stage.add(instance.make_scene<T>(path));
        added.set_position(at);
        return added;
    }
    // In the middle of a control, or beside its middle.
    void move_to(const Control& control, Vec2 beside = {0, 0}) {
        input.push(InputEvent::mouse_move(middle_of(control) + beside, {1, 1}));
        step();
    }
    void press_pointer(const Control& control, bool pressed = true, Vec2 beside = {0, 0}) {
        input.push(InputEvent::mouse_press(MouseButton::LEFT, middle_of(control) + beside, pressed));
        step();
    }
    // Takes two steps, one for the press and one for the release, whereas press() below puts both
    // into a single step.
    void click(const Control& control, Vec2 beside = {0, 0}) {
        press_pointer(control, true, beside);
        press_pointer(control, false, beside);
    }
    void press(Key key) {
        input.push(InputEvent::key_press(key));
        input.push(InputEvent::key_press(key, false));
        step();
    }
    // The middle is found in the control's own coordinates and then carried into the window's,
    // where mouse events are placed, so moved or scaled controls are hit too.
    static Vec2 middle_of(const Control& control) {
        return control.window_transform() * control.rect().center();
    }
};
