#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"

// Logical keys. A key that types a character is that character, in lower case.
enum class Key : int {
    NONE = 0,
    BACKSPACE = 8,
    TAB = 9,
    ENTER = 13,
    ESCAPE = 27,
    SPACE = 32,
    DELETE = 127,
    CAPS_LOCK = 1 << 30 | 57,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    INSERT = 1 << 30 | 73,
    HOME,
    PAGE_UP,
    END = 1 << 30 | 77,
    PAGE_DOWN,
    RIGHT,
    LEFT,
    DOWN,
    UP,
    PAD_ENTER = 1 << 30 | 88,
    LEFT_CTRL = 1 << 30 | 224,
    LEFT_SHIFT,
    LEFT_ALT,
    LEFT_META,
    RIGHT_CTRL,
    RIGHT_SHIFT,
    RIGHT_ALT,
    RIGHT_META
};
constexpr Key key_of(char character) { return Key(static_cast<unsigned char>(character)); }

enum class MouseButton { NONE, LEFT, RIGHT, MIDDLE, WHEEL_UP, WHEEL_DOWN, WHEEL_LEFT, WHEEL_RIGHT };

// One thing that a person did: with a key, the mouse (or a finger, which counts as one) or a controller.
struct InputEvent {
    enum class Type {
        KEY,
        TEXT,
        COMPOSITION,
        MOUSE_BUTTON,
        MOUSE_MOTION,
        CONTROLLER_BUTTON,
        CONTROLLER_AXIS
    };

    Type type = Type::KEY;
    bool pressed = false;
    bool repeated = false; // a key held down
    bool is_lost = false;  // let go by nobody: the keyboard or the controller went away
    bool shift = false, ctrl = false, alt = false, meta = false;

    Key key = Key::NONE;          // what it means on this keyboard
    Key physical_key = Key::NONE; // where it lies, named as on a US keyboard
    std::string text;             // typed, or being composed by an input method
    bool is_typed = false;        // a key that writes into a field: it is no shortcut and begins no action

    MouseButton button = MouseButton::NONE;
    bool is_double_click = false;
    Vec2 position{0, 0}, relative{0, 0}; // in pixels of the window
    uint32_t held_buttons = 0;           // a bit for each MouseButton

    int device = 0;   // the controller's id
    int number = 0;   // its button or axis
    double value = 0; // of the axis, from -1 to 1

    // Nobody after this one sees it.
    bool handled = false;

    // Whether this event is the moment in which an action begins or ends. Repeats count only when asked for.
    bool presses(std::string_view action, bool or_repeats = false) const;
    bool releases(std::string_view action) const;
    // Whether it is a key that types a character in any script, also an accent that waits for its letter.
    bool is_character() const;
    // For shortcuts such as Ctrl+C: the Latin letter on a key or, in other scripts, the one that lies there
    // on a US keyboard.
    Key latin_key() const;

    struct Action {
        std::string name;
        bool pressed, repeated;
    };
    std::vector<Action> actions; // filled on arrival

    static InputEvent key_press(Key key, bool pressed = true);
    static InputEvent typed(std::string text);
    static InputEvent mouse_press(MouseButton button, Vec2 position, bool pressed = true);
    static InputEvent mouse_move(Vec2 position, Vec2 relative, uint32_t held_buttons = 0);
    static InputEvent controller_press(int device, int button, bool pressed = true);
    static InputEvent controller_move(int device, int axis, double value);
};
