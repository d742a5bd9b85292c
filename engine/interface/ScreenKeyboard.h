#pragma once

#include "engine/interface/Control.h"

// Letters on the screen, for whoever holds a controller and no keyboard. It types into whatever has the
// focus, as a keyboard does. See Interface::show_keyboard().
class ScreenKeyboard : public Control {
public:
    // The script is remembered where it was chosen, for the next time.
    explicit ScreenKeyboard(int& script);

    // Walks over the letters and presses them. True when the event was meant for this keyboard.
    bool take(const InputEvent& event);

protected:
    void draw(Painter& painter) override;
    void on_input(InputEvent& event) override;
    void on_first_input(InputEvent& event) override;

private:
    struct Place {
        int row, first, end; // columns
    };
    Place _place_at(int row, int column) const;
    Rect _rect_of(const Place& place) const;
    std::string _caption(const Place& place) const;
    void _move(int across, int down);
    void _press(const Place& place);
    void _press_command(int command);

    int& _script;
    int _row = 1, _column = 0;
    bool _is_upper = false, _has_signs = false;
};
