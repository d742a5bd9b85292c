#pragma once

#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "game/main/GameFlow.h"
#include "game/ui/hud/GameUI.h"
#include "tests/WholeGames.h"

// Somebody who sits before a game that has just shown its title, and uses what he sees.
struct Visitor {
    WholeGames& games;
    size_t index = 0;

    WholeGame& game() const { return games[index]; }
    GameFlow& flow() const { return game().get<GameFlow>(); }
    bool is_playing() const { return flow().is_playing(); }

    void press(Key key) const {
        for (const bool is_pressed : {true, false}) push(InputEvent::key_press(key, is_pressed));
    }
    void press_button(int button) const {
        for (const bool is_pressed : {true, false}) push(InputEvent::controller_press(0, button, is_pressed));
    }
    // With the mouse, at whatever has this name and can be seen.
    void click(const char* name) const { click(part<Control>(name)); }
    void click(const Control& control) const {
        const Vec2 middle = control.window_transform() * (control.size() * 0.5f);
        push(InputEvent::mouse_move(middle, {1, 1}));
        for (const bool is_pressed : {true, false})
            push(InputEvent::mouse_press(MouseButton::LEFT, middle, is_pressed));
    }
    // Past the first prompt, until the bubbles rest.
    void enter_menu() const {
        games.run(0.1);
        press(Key::SPACE);
        games.run(2.6);
    }
    // For bubbles that come and go.
    void wait() const { games.run(4); }

    // The first one of this name that can be seen.
    template <class T>
    T& part(const char* name) const {
        T* found = nullptr;
        game().get<GameUI>().for_each<T>([&](T& control) {
            if (control.name() == name && (!found || !found->is_visible_in_tree())) found = &control;
        });
        return found ? *found : game().get<GameUI>().require<T>(name);
    }
    // What the title or the pause menu says at the moment.
    std::string feedback() const {
        const Label& label = part<Label>("FeedbackLabel");
        return label.opacity() > 0 ? label.text() : "";
    }

private:
    void push(const InputEvent& event) const {
        game().instance.input().push(event);
        games.run(0.05);
    }
};
