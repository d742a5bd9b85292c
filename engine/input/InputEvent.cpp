#include "engine/input/InputEvent.h"

namespace {

// Keys without a character have codes of their own; so have those of the number pad, up to the one that only
// some keyboards have beside the left Shift.
constexpr int CODE = 1 << 30, FIRST_OF_PAD = CODE | 84, BESIDE_SHIFT = CODE | 100;

bool has_character(Key key) {
    const int code = int(key);
    if (code >= FIRST_OF_PAD && code <= BESIDE_SHIFT) return key != Key::PAD_ENTER;
    return code >= ' ' && code < CODE && key != Key::DELETE;
}

} // namespace

bool InputEvent::presses(std::string_view action, bool or_repeats) const {
    return std::ranges::any_of(actions, [&](const Action& found) {
        return found.name == action && found.pressed && (or_repeats || !found.repeated);
    });
}

bool InputEvent::releases(std::string_view action) const {
    return std::ranges::any_of(actions,
                               [&](const Action& found) { return found.name == action && !found.pressed; });
}

bool InputEvent::is_character() const {
    // An accent has no code of its own: its place tells.
    const bool is_accent = key == Key::NONE || int(key) == CODE;
    return type == Type::KEY && has_character(is_accent ? physical_key : key);
}

Key InputEvent::latin_key() const { return int(key) > 127 && int(key) < CODE ? physical_key : key; }

InputEvent InputEvent::key_press(Key key, bool pressed) {
    return {.pressed = pressed, .key = key, .physical_key = key};
}

InputEvent InputEvent::typed(std::string text) { return {.type = Type::TEXT, .text = std::move(text)}; }

InputEvent InputEvent::mouse_press(MouseButton button, Vec2 position, bool pressed) {
    return {.type = Type::MOUSE_BUTTON, .pressed = pressed, .button = button, .position = position};
}

InputEvent InputEvent::mouse_move(Vec2 position, Vec2 relative, uint32_t held_buttons) {
    return {
        .type = Type::MOUSE_MOTION, .position = position, .relative = relative, .held_buttons = held_buttons};
}

InputEvent InputEvent::controller_press(int device, int button, bool pressed) {
    return {.type = Type::CONTROLLER_BUTTON, .pressed = pressed, .device = device, .number = button};
}

InputEvent InputEvent::controller_move(int device, int axis, double value) {
    return {.type = Type::CONTROLLER_AXIS, .device = device, .number = axis, .value = value};
}
