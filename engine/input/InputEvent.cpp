#include "engine/input/InputEvent.h"

bool InputEvent::presses(std::string_view action, bool or_repeats) const {
    return std::ranges::any_of(actions, [&](const Action& found) {
        return found.name == action && found.pressed && (or_repeats || !found.repeated);
    });
}

bool InputEvent::releases(std::string_view action) const {
    return std::ranges::any_of(actions,
                               [&](const Action& found) { return found.name == action && !found.pressed; });
}

InputEvent InputEvent::key_press(Key key, bool pressed) {
    InputEvent event;
    event.key = event.physical_key = key;
    event.pressed = pressed;
    return event;
}

InputEvent InputEvent::typed(std::string text) {
    InputEvent event;
    event.type = Type::TEXT;
    event.text = std::move(text);
    return event;
}

InputEvent InputEvent::mouse_press(MouseButton button, Vec2 position, bool pressed) {
    InputEvent event;
    event.type = Type::MOUSE_BUTTON;
    event.button = button;
    event.position = position;
    event.pressed = pressed;
    return event;
}

InputEvent InputEvent::mouse_move(Vec2 position, Vec2 relative, uint32_t held_buttons) {
    InputEvent event;
    event.type = Type::MOUSE_MOTION;
    event.position = position;
    event.relative = relative;
    event.held_buttons = held_buttons;
    return event;
}

InputEvent InputEvent::controller_press(int device, int button, bool pressed) {
    InputEvent event;
    event.type = Type::CONTROLLER_BUTTON;
    event.device = device;
    event.number = button;
    event.pressed = pressed;
    return event;
}

InputEvent InputEvent::controller_move(int device, int axis, double value) {
    InputEvent event;
    event.type = Type::CONTROLLER_AXIS;
    event.device = device;
    event.number = axis;
    event.value = value;
    return event;
}
