#pragma once

#include "engine/input/InputEvent.h"

// Whether somebody plays with a controller, or else with a keyboard. Nothing when the event doesn't tell:
// people use a mouse beside both, and sticks tremble.
inline std::optional<bool> has_controller_in_hand(const InputEvent& event) {
    switch (event.type) {
    case InputEvent::Type::KEY:
        return false;
    case InputEvent::Type::CONTROLLER_BUTTON:
        return true;
    case InputEvent::Type::CONTROLLER_AXIS:
        return std::abs(event.value) > 0.5 ? std::optional(true) : std::nullopt;
    default:
        return {};
    }
}
