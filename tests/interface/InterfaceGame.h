/*
 * Sets up a game with one control that fills its layer, and binds the keys and controller buttons
 * that move the focus, accept and cancel. The helpers put buttons on that screen, or queue a press
 * together with its release and then run one step, so a test can look at the outcome as soon as
 * they return.
 */
#pragma once

#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Interface.h"
#include "tests/TestGame.h"

// A game that shows nothing but controls, in a window that it imagines, and somebody who uses them.
struct InterfaceGame : testing::Test, TestGame {
    // instance and root() come from the TestGame base, which is constructed before these
    // references are bound.
    Input& input = instance.input();
    Interface& interface = instance.interface();
    ControlLayer& layer = root().add_new<ControlLayer>("layer");
    Control& screen = layer.add_new<Control>("screen");

    InterfaceGame() {
        std::string error;
        EXPECT_TRUE(
            input.load_actions("ui_up: key Up\nui_down: key Down\nui_left: key Left\nui_right: key Right\n"
                               "ui_accept: key Enter, button 0\nui_cancel: key Escape, button "
                               "1\nui_focus_next: key Tab\nui_focus_prev:\n",
                               error))
            << error;
        screen.fill_parent();
    }
    Button& button(const char* name, Vec2 position, Vec2 size = {100, 40}) {
        auto& made = screen.add_new<Button>(name);
        made.set_position(position);
        made.set_size(size);
        return made;
    }
    void click(Vec2 at) {
        input.push(InputEvent::mouse_press(MouseButton::LEFT, at));
        input.push(InputEvent::mouse_press(MouseButton::LEFT, at, false));
        step();
    }
    void press(Key key) {
        input.push(InputEvent::key_press(key));
        input.push(InputEvent::key_press(key, false));
        step();
    }
};
