/*
 * Runs a ring of bubbles that opens on a press of its action and reports the picked one when the
 * action is released or a bubble is clicked. handle_input opens, closes and takes arrow keys and
 * clicks, while on_frame follows stick and pointer as long as the ring is open. All ways of
 * pointing end in _point, which turns a direction into a sector, and _pick, which marks that
 * bubble. The order in which on_ready gathers the bubbles is the order of the sectors, and at
 * least one is needed before the ring is opened.
 */
#include "game/ui/rings/RadialMenu.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "game/settings/ControllerMappingManager.h"

namespace {

constexpr float PICKED_SCALE = 1.5f;

Style with_shadow(Style style, float size, float opacity) {
    style.shadow = {0.015f, 0.06f, 0.09f, opacity};
    style.shadow_size = size;
    style.shadow_offset = {0, 2};
    return style;
}

} // namespace

void RadialMenu::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("action", &RadialMenu::_action);
}

void RadialMenu::on_ready() {
    for_each<BubbleButton>([this](BubbleButton& bubble) { _bubbles.push_back(&bubble); });
    for (size_t i = 0; i < _bubbles.size(); ++i) {
        // Minus a quarter turn puts the first bubble on top, and as y grows downwards the rest
        // follow clockwise: of four, the second lies at the right. A position is a corner, so half
        // the bubble's size is taken off.
        const double angle = 2 * PI * double(i) / double(_bubbles.size()) - PI / 2;
        const Vec2 place = size() * 0.5f + Vec2(std::cos(angle), std::sin(angle)) * RING_RADIUS;
        _bubbles[i]->set_size(_bubbles[i]->neutral_size);
        _bubbles[i]->set_position(place - _bubbles[i]->neutral_size * 0.5f);
    }
    set_usable(false); // it is no menu to press at
    set_visible(false);
}

void RadialMenu::setup_controller_mapping(ControllerMappingManager& controllers) {
    _controllers = &controllers;
}

// ---- Opening and closing

void RadialMenu::_set_open(bool is_open) {
    if (is_open == is_visible()) return;
    set_visible(is_open);
    // Frames are wanted only while open, and the signal comes last so that listeners already see
    // the new state.
    set_frame_enabled(is_open);
    open_changed.emit(is_open);
}

void RadialMenu::set_available(bool is_available) {
    // Becoming available opens nothing; that waits for a press.
    if (!is_available) _set_open(false);
}

bool RadialMenu::handle_input(InputEvent& event, bool can_open) {
    if (event.releases(_action) && is_open()) {
        // A release that was merely lost is no choice, so the ring closes without reporting one.
        if (event.is_lost) return _set_open(false), true;
        on_frame(0); // he may have pointed since the last picture
        _choose();
        return true;
    }
    if (is_open() && event.button == MouseButton::LEFT && event.pressed) {
        // A click too near the middle chooses nothing and leaves the ring open, but is used up all
        // the same.
        if (_point_at(event.position)) _choose();
        return true; // or the line would fly out behind it
    }
    if (is_open() && event.type == InputEvent::Type::KEY && event.pressed) {
        const Vec2 arrows = instance().input().direction("ui_left", "ui_right", "ui_up", "ui_down");
        if (arrows != Vec2(0)) {
            // Marks the pointer as resting where it is now. Otherwise the next frame would pick by
            // it again and undo the arrows.
            _pointer_before = instance().input().mouse_position();
            _point(arrows);
            return true;
        }
    }
    // In an open list the same button leads upwards.
    if (!event.presses(_action) || (!is_open() && (!can_open || interface().focused()))) return false;
    if (is_open()) return true;
    // A mouse that merely lies somewhere must not pick a bubble before it is moved.
    _pointer_before = instance().input().mouse_position();
    _is_led_by_controller = event.type == InputEvent::Type::CONTROLLER_BUTTON;
    // Each opening starts at the uppermost bubble, so letting go at once chooses that one. It is
    // marked before the ring is shown.
    _pick(0);
    _set_open(true);
    return true;
}

void RadialMenu::_choose() {
    _set_open(false);
    // The name is copied now, so a new opening that sets _picked back to 0 cannot change what is
    // reported.
    later([this, name = _bubbles[_picked]->name()] { selected.emit(name); });
}

// ---- Pointing

void RadialMenu::on_frame(double) {
    if (_controllers) {
        const Vec2 stick(_controllers->get_role_axis(ControllerRoles::ROLE_RIGHT_STICK_X),
                         _controllers->get_role_axis(ControllerRoles::ROLE_RIGHT_STICK_Y));
        // A stick pushed far enough wins over the pointer. Once it springs back the last pick
        // stays, so it may be let go before the button.
        if (glm::length(stick) >= CONTROLLER_SELECTION_DEADZONE) return _point(stick);
    }
    const Vec2 pointer = instance().input().mouse_position();
    if (!_is_led_by_controller && pointer != _pointer_before) _point_at(pointer);
}

bool RadialMenu::_point_at(Vec2 pointer) {
    // The pointer comes in window coordinates and is brought into those of the ring, then measured
    // from its middle.
    const Vec2 direction = window_transform().inverse() * pointer - size() * 0.5f;
    if (glm::length(direction) < POINTER_DEADZONE) return false;
    _point(direction);
    return true;
}

void RadialMenu::_point(Vec2 direction) {
    const double count = double(_bubbles.size());
    // In sectors, clockwise from the left edge of the uppermost one.
    const double turned = (std::atan2(direction.y, direction.x) + PI / 2) / (2 * PI) * count + 0.5;
    // The value can fall below zero towards the upper left, so a full round is added before it
    // becomes unsigned.
    const size_t sector = size_t(std::floor(turned + count)) % _bubbles.size();
    if (sector != _picked) _pick(sector);
}

// Styles all the bubbles anew, which also clears the mark of the one picked before. It does not
// test for a change, because an opening needs it even when the sector is the same.
void RadialMenu::_pick(size_t sector) {
    _picked = sector;
    for (size_t i = 0; i < _bubbles.size(); ++i) {
        BubbleButton& bubble = *_bubbles[i];
        const BubbleMenuProfile& profile = *bubble.profile;
        const bool is_picked = i == sector;
        ButtonStyles styles = bubble.styles();
        styles.normal.box = is_picked ? with_shadow(profile.make_hover_style(), 5, 0.4f)
                                      : with_shadow(profile.make_normal_style(), 2, 0.2f);
        bubble.set_styles(styles);
        bubble.set_scale(Vec2(is_picked ? PICKED_SCALE : 1));
        bubble.set_z(is_picked); // over its neighbours
    }
}
