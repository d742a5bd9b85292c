/*
 * Turns controller input into mouse events and pushes them into the common input. handle_input and
 * on_frame both start and stop it through _follow_modifier; while it is active, each frame moves
 * _place by the stick and brings the buttons up to date, and _end takes back what _begin changed.
 * The events are made of _place, in pixels of the window, and _held_buttons. setup turns the
 * frames on, since they need its collaborators.
 */
#include "game/ui/VirtualMouse.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Window.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "game/fishing/FishingSpot.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/UIReferencePresentation.h"

namespace {

constexpr const char* INPUT_OWNER = "controller_virtual_mouse";
using Roles = ControllerRoles;

} // namespace

void VirtualMouse::on_ready() { _cursor = &require<ControllerVirtualCursor>("ControllerVirtualCursor"); }

void VirtualMouse::setup(const Collaborators& collaborators) {
    _player = collaborators.player;
    _fishing_spot = collaborators.fishing_spot;
    _ui = collaborators.ui;
    _controllers = collaborators.controllers;
    set_frame_enabled(true);
}

Rect VirtualMouse::get_window_bounds(Vec2 window_size) {
    const Vec2 margin =
        ControllerVirtualCursor::CURSOR_SIZE * UIReferencePresentation::get_scale(window_size) * 0.5f;
    // Not negative, so that in a window smaller than the cursor the clamp in _move_by still has
    // its lower bound at or below the upper one.
    return {margin, glm::max(window_size - margin * 2.0f, Vec2(0))};
}

double VirtualMouse::_modifier_strength() const {
    const double strength = _controllers->get_role_strength(Roles::ROLE_POINTER_MODIFIER);
    // Both triggers of some controllers pull at one axis, each its own way.
    return _controllers->has_custom_mapping()
               ? strength
               : std::max(strength, _controllers->get_role_axis(Roles::ROLE_CAMERA_ZOOM));
}

// ---- From the first touch to the last

bool VirtualMouse::handle_input(InputEvent& event, bool can_open) {
    if (!_controllers) return false;
    const auto uses = [&](auto... roles) { return (_controllers->event_uses_role(event, roles) || ...); };
    if (!_is_active) {
        if (uses(Roles::ROLE_POINTER_MODIFIER, Roles::ROLE_CAMERA_ZOOM)) _follow_modifier(can_open);
        return _is_active;
    }
    // Press and release both pass here. The roles further down are only claimed; on_frame reads
    // how they stand.
    if (event.type == InputEvent::Type::CONTROLLER_BUTTON && uses(Roles::ROLE_RB)) {
        _set_button(MouseButton::LEFT, event.pressed);
        return true;
    }
    return uses(Roles::ROLE_POINTER_MODIFIER, Roles::ROLE_CAMERA_ZOOM, Roles::ROLE_RIGHT_STICK_X,
                Roles::ROLE_RIGHT_STICK_Y);
}

void VirtualMouse::_follow_modifier(bool can_open) {
    const double strength = _modifier_strength();
    // At a strength of 0.45 an active pointer stays and an idle one doesn't begin. can_open
    // matters only for the beginning.
    if (!_is_active && can_open && strength >= TRIGGER_THRESHOLD) _begin();
    if (_is_active && strength < TRIGGER_RELEASE_THRESHOLD) _end();
}

void VirtualMouse::set_available(bool is_available) {
    if (!is_available) _end();
}

void VirtualMouse::_begin() {
    _is_active = true;
    _controllers->set_active_kept(true);
    _player->hold_camera_input(INPUT_OWNER);
    _fishing_spot->set_local_menu_input_suppressed(INPUT_OWNER, true);
    if (Window* window = instance().window()) window->set_pointer_visible(false);
    _place = interface().window_size() * 0.5f;
    _cursor->set_visible(true);
    // A move by nothing still clamps the place, puts the cursor there and reports where the
    // pointer is now.
    _move_by({0, 0});
    open_changed.emit(true);
}

void VirtualMouse::_end() {
    if (!_is_active) return;
    // The buttons are let go first, so that nobody is left with one held down. Each Ref below is
    // tested by itself, so the rest is undone even when one is empty.
    _set_button(MouseButton::LEFT, false);
    _set_button(MouseButton::RIGHT, false);
    _is_active = false;
    _cursor->set_visible(false);
    if (_controllers) _controllers->set_active_kept(false);
    if (_fishing_spot) _fishing_spot->set_local_menu_input_suppressed(INPUT_OWNER, false);
    if (_player) _player->release_camera_input(INPUT_OWNER);
    if (Window* window = instance().window()) window->set_pointer_visible(true);
    open_changed.emit(false);
}

void VirtualMouse::on_leave() {
    _end();
    Control::on_leave();
}

// ---- Moving and pressing

void VirtualMouse::on_frame(double seconds) {
    // Who pulls the trigger too early, such as while a fish is shown, need not pull it again.
    _follow_modifier(_ui->can_open(*this));
    if (!_is_active) return;
    // A dialog that came up meanwhile keeps the release to itself.
    if (_controllers->get_role_strength(Roles::ROLE_RB) == 0) _set_button(MouseButton::LEFT, false);
    _set_button(MouseButton::RIGHT,
                _controllers->get_role_strength(Roles::ROLE_CAMERA_ZOOM) >= TRIGGER_THRESHOLD);
    const Vec2 stick(_controllers->get_role_axis(Roles::ROLE_RIGHT_STICK_X),
                     _controllers->get_role_axis(Roles::ROLE_RIGHT_STICK_Y));
    const float tilt = glm::length(stick);
    // Also keeps the division by the tilt away from zero.
    if (tilt <= STICK_DEADZONE) return;
    // Speed grows from zero at the edge of the dead zone: a tilt of 0.59 gives 0.41 / 0.82, half
    // of SPEED, which at a scale of 1.5 is 540 pixels a second.
    const float speed = (tilt - STICK_DEADZONE) / (1 - STICK_DEADZONE) * SPEED *
                        UIReferencePresentation::get_scale(interface().window_size());
    _move_by(stick / tilt * speed * float(seconds));
}

void VirtualMouse::_move_by(Vec2 distance) {
    const Rect bounds = get_window_bounds(interface().window_size());
    _place = glm::clamp(_place + distance, bounds.position, bounds.end());
    _cursor->set_pointer_position(window_transform().inverse() * _place);
    instance().input().push(InputEvent::mouse_move(_place, distance, _held_buttons));
}

void VirtualMouse::_set_button(MouseButton button, bool is_pressed) {
    const uint32_t bit = 1u << int(button);
    // on_frame calls this again and again, so only a change may make an event. The bit then
    // differs from what is wanted, and flipping it is enough.
    if (bool(_held_buttons & bit) == is_pressed) return;
    _held_buttons ^= bit;
    InputEvent event = InputEvent::mouse_press(button, _place, is_pressed);
    event.held_buttons = _held_buttons;
    instance().input().push(event);
}
