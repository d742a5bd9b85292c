/*
 * Turns left clicks and the accept action into presses, and draws a box with an icon beside a
 * caption. Input changes the held state or calls press(), which flips a toggle before it announces
 * the press. What is drawn follows from those flags through state_style(), while measuring uses
 * the margins of the normal look, so hovering or pressing does not change the minimum size.
 * Measuring and drawing share one cached text layout.
 */
#include "engine/interface/Button.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Painter.h"
#include "engine/interface/PictureBox.h"

namespace {

constexpr float ICON_GAP = 8; // between icon and caption

}

void Button::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("text", &Button::set_text);
    fields.add("across", &Button::_across, {"LEFT", "CENTER", "RIGHT"});
    fields.add("fits_text", &Button::set_fits_text);
    fields.add("shortens", &Button::set_shortens);
    // Only the path is stored here; on_enter() fetches the picture.
    fields.add("icon", &Button::_icon_path);
    fields.add("icon_width", &Button::set_icon_width);
    fields.add("disabled", &Button::set_disabled);
    // How it looks in each state; the plain look holds for those that are not named after it.
    fields.add<Button, StateStyle>("look", [](Button& button, const StateStyle& look) {
        // Replaces all five looks, so a look for a single state lasts only if it is applied after
        // this one.
        button.set_styles({look, look, look, look, look});
    });
    const auto add_look = [&](const char* name, StateStyle ButtonStyles::*state) {
        fields.add<Button, StateStyle>(name, [state](Button& button, const StateStyle& look) {
            ButtonStyles styles = button.styles();
            styles.*state = look;
            button.set_styles(styles);
        });
    };
    add_look("look_hover", &ButtonStyles::hover);
    add_look("look_pressed", &ButtonStyles::pressed);
    add_look("look_focus", &ButtonStyles::focus);
    add_look("look_disabled", &ButtonStyles::disabled);
    fields.add("toggle", &Button::set_toggle);
    // The quiet setter, so that a button described as pressed does not emit toggled.
    fields.add("pressed", &Button::set_pressed_quietly);
}

void Button::on_enter() {
    Control::on_enter();
    // An icon that was set before entering wins over the path.
    if (!_icon_path.empty() && !_icon) set_icon(instance().content().get<Picture>(_icon_path));
}

void Button::set_text(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    minimum_size_changed();
    redraw();
}

void Button::set_text_alignment(TextAlign across) {
    _across = across;
    redraw();
}

void Button::set_fits_text(bool fits) {
    _fits_text = fits;
    minimum_size_changed();
}

void Button::set_shortens(bool shortens) {
    _shortens = shortens;
    minimum_size_changed();
    redraw();
}

void Button::set_icon(std::shared_ptr<const Picture> icon) {
    if (_icon == icon) return;
    _icon = std::move(icon);
    minimum_size_changed();
    redraw();
}

void Button::set_icon_width(float width) {
    _icon_width = width;
    minimum_size_changed();
    redraw();
}

void Button::set_disabled(bool disabled) {
    if (std::exchange(_is_disabled, disabled) == disabled) return;
    // Disabling a held button emits let_go but makes no press.
    if (disabled) _set_held(false);
    redraw();
}

void Button::set_pressed_quietly(bool is_pressed) {
    if (std::exchange(_is_pressed, is_pressed) != is_pressed) redraw();
}

void Button::set_pressed(bool is_pressed) {
    if (_is_pressed == is_pressed) return;
    // The state changes before the signal, so listeners already read the new one.
    set_pressed_quietly(is_pressed);
    toggled.emit(is_pressed);
}

void Button::set_styles(const ButtonStyles& styles) {
    if (_styles == styles) return;
    _styles = styles;
    minimum_size_changed();
    redraw();
}

void Button::press() {
    if (_is_disabled) return;
    // A listener of toggled may destroy the button, so the reference is tested before the second
    // signal.
    const Ref<Button> self = this;
    if (_is_toggle) set_pressed(!_is_pressed);
    if (self) pressed.emit();
}

void Button::_set_held(bool held) {
    if (std::exchange(_is_held, held) == held) return;
    redraw();
    (held ? held_down : let_go).emit();
}

void Button::on_input(InputEvent& event) {
    if (_is_disabled) return;
    if (event.type == InputEvent::Type::MOUSE_BUTTON && event.button == MouseButton::LEFT) {
        event.handled = true;
        // Read before _set_held() overwrites it: a release counts only if the press began here.
        // Pressing inside, dragging off and releasing outside gives held_down and let_go, but no
        // press.
        const bool was_held = _is_held;
        const Ref<Button> self = this;
        _set_held(event.pressed);
        if (self && was_held && !event.pressed && !event.is_lost && has_point(event.position)) press();
    } else if (event.presses("ui_accept")) {
        // Repeats are not asked for, so keeping the key down presses once. The held state stays
        // untouched on this path.
        event.handled = true;
        press();
    }
}

// The first match wins: a toggle that is on looks pressed even while focused or hovered.
const StateStyle& Button::state_style() const {
    const ButtonStyles& all = styles();
    if (_is_disabled) return all.disabled;
    if (_is_held || _is_pressed) return all.pressed;
    if (has_focus()) return all.focus;
    return is_hovered() ? all.hover : all.normal;
}

const TextLayout& Button::_layout() const {
    const float margins = styles().normal.box.margins.size().x;
    // Zero means the whole caption, unshortened. With a width of 120, margins of 16, an icon of 24
    // plus its gap of 8 and no sign, 72 remain.
    const float width = _shortens ? std::max(size().x - margins - _icon_room() - room_for_sign(), 0.0f) : 0;
    if (_made.font() != font() || _made.font_size() != font_size() || _made_text != _text ||
        _made_width != width) {
        // Overwrites the layout that earlier calls returned by reference.
        _made = width > 0 ? TextLayout::shortened(_text, font(), font_size(), width)
                          : TextLayout(_text, font(), font_size(), 0, _across);
        _made_text = _text;
        _made_width = width;
    }
    return _made;
}

Vec2 Button::_icon_size() const {
    if (!_icon) return {0, 0};
    const Vec2 own = _icon->size;
    // Keeps the proportions: a 64 by 32 picture at an icon width of 16 becomes 16 by 8.
    return _icon_width > 0 ? own * (_icon_width / own.x) : own;
}

float Button::_icon_room() const {
    const float icon = _icon_size().x;
    return icon + (icon > 0 && !_text.empty() ? ICON_GAP : 0);
}

Vec2 Button::content_minimum_size() const {
    const Vec2 margins = styles().normal.box.margins.size();
    // Without fitting, neither caption nor icon claims any room.
    if (!_fits_text) return margins;
    const Vec2 text = _text.empty() ? Vec2(0) : _layout().size();
    // A caption that shortens adds no width, since its layout itself depends on the button's
    // width; its height still counts.
    const float width = _icon_room() + (_shortens ? 0 : text.x) + room_for_sign();
    return glm::ceil(Vec2(width, std::max(text.y, _icon_size().y))) + margins;
}

void Button::draw(Painter& painter) { painter.box(rect(), state_style().box); }

void Button::draw_content(Painter& painter) {
    const StateStyle& style = state_style();
    const Sides& margins = style.box.margins;
    const Rect room{margins.corner(), size() - margins.size() - Vec2(room_for_sign(), 0)};
    const TextLayout& text = _layout();
    const Vec2 icon = _icon_size();
    const float width = _icon_room() + text.size().x;
    float x = room.position.x;
    // Shifts icon and caption together by the spare width: of 40 spare, centering takes 20 and
    // right alignment all 40.
    if (_across != TextAlign::LEFT) x += (room.size.x - width) * (_across == TextAlign::CENTER ? 0.5f : 1.0f);
    if (_icon)
        painter.picture(_icon, {{x, room.center().y - icon.y / 2}, icon},
                        Color().with_alpha(_is_disabled ? 0.5f : 1.0f));
    painter.text(text, {x + _icon_room(), room.center().y - text.size().y / 2}, style.text);
}

// Pressed, disabled and focused may look alike.
void Button::draw_focus(Painter& painter) { painter.ring(rect(), state_style().box, state_style().text); }
