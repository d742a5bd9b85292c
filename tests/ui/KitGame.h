/*
 * Gives interface tests a running game, a stage to put controls on and helpers that turn keys and
 * clicks into input. Each helper queues its events and then steps once, so their effects can be
 * checked right after the call.
 */
#pragma once

#include "engine/core/Fields.h"
#include "engine/input/Input.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Interface.h"
#include "game/GameClasses.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

// A game without a window that shows controls on a stage of 1280x720.
struct KitGame : testing::Test, TestFolder, TestGame {
    Interface& interface = instance.interface();
    Control& stage = root().add_new<ControlLayer>("layer").add_new<Control>("stage");

    // The folder is an earlier base than the game, so its path exists when the options are built.
    KitGame() : TestGame(Instance::Options{.private_folder = path()}) {
        add_game_classes(instance.classes());
        std::string error;
        EXPECT_TRUE(instance.input().load_actions(
            "ui_up: key Up\nui_down: key Down\nui_left: key Left\nui_right: key Right\n"
            "ui_accept: key Enter\nui_cancel: key Escape\nui_focus_next:\nui_focus_prev:",
            error))
            << error;
        // An empty place on the stage therefore has no control under the pointer.
        stage.set_pointer(Control::Pointer::IGNORE);
        stage.fill_parent();
    }
    // Makes a test fail that logged an error, even if its own checks passed.
    ~KitGame() override {
        EXPECT_EQ(instance.log().count(LogLevel::ERROR) + platform.content().log().count(LogLevel::ERROR),
                  0u);
    }

    template <class T>
    T& add_scene(const char* path) {
        return stage.add(instance.make_scene<T>(path));
    }
    // Press and release are both handled in the same step.
    void press(Key key) {
        instance.input().push(InputEvent::key_press(key));
        instance.input().push(InputEvent::key_press(key, false));
        step();
    }
    void point_at(Vec2 place) {
        instance.input().push(InputEvent::mouse_move(place, {1, 1}));
        step();
    }
    void click(Vec2 place) {
        instance.input().push(InputEvent::mouse_press(MouseButton::LEFT, place));
        instance.input().push(InputEvent::mouse_press(MouseButton::LEFT, place, false));
        step();
    }
};
