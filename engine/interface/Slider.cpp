/*
 * Turns a place along the groove into a number, and the number back into the place of the knob.
 * Pointer and keys go through set_value(), which tells the listeners; the field `value` goes
 * through set_value_quietly(). Both fit the number to the ends and the step in force at that
 * moment, so these have to be set first.
 */
#include "engine/interface/Slider.h"

#include "engine/core/Fields.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Painter.h"

namespace {

constexpr float KNOB = 10, GROOVE = 6; // radius and height

}

void Slider::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("least", &Slider::_least);
    fields.add("most", &Slider::_most);
    fields.add("step", &Slider::_step);
    fields.add("value", &Slider::set_value_quietly);
    fields.add("disabled", &Slider::set_disabled);
}

double Slider::_rounded(double value) const {
    // Steps count from _least: from 1 by 2, a 4.2 becomes 5. The clamp comes last, so an end
    // between two steps can still be reached: with _most at 6, a 6 rounds to 7 and comes back to
    // 6.
    if (_step > 0) value = _least + std::round((value - _least) / _step) * _step;
    return std::clamp(value, _least, _most);
}

void Slider::set_value_quietly(double value) {
    value = _rounded(value);
    if (std::exchange(_value, value) != value) redraw();
}

void Slider::set_value(double value) {
    const double before = _value;
    set_value_quietly(value);
    // Compared after rounding, so dragging within one step tells nobody.
    if (_value != before) value_changed.emit(_value);
}

void Slider::set_disabled(bool disabled) {
    _is_disabled = disabled;
    redraw();
}

void Slider::on_input(InputEvent& event) {
    if (_is_disabled) return;
    const auto follow = [&] {
        // The middle of the knob stays KNOB away from both sides. On a width of 120 the pointer at
        // 35 gives 25 / 100, a quarter of the way. The 1 keeps a very narrow slider from dividing
        // by 0.
        set_value(_least +
                  (_most - _least) * double((event.position.x - KNOB) / std::max(size().x - 2 * KNOB, 1.0f)));
        event.handled = true;
    };
    if (event.type == InputEvent::Type::MOUSE_BUTTON && event.button == MouseButton::LEFT) {
        _is_held = event.pressed;
        if (event.pressed) follow();
        event.handled = true;
    } else if (event.type == InputEvent::Type::MOUSE_MOTION && _is_held) {
        follow();
    } else if (event.presses("ui_left", true) || event.presses("ui_right", true)) {
        set_value(_value + (event.presses("ui_left", true) ? -_step : _step));
        event.handled = true;
    }
}

void Slider::draw(Painter& painter) {
    const ButtonStyles& styles = look().button;
    const StateStyle& style = _is_disabled   ? styles.disabled
                              : has_focus()  ? styles.focus
                              : is_hovered() ? styles.hover
                                             : styles.normal;
    // With both ends equal the knob stands at the left, and nothing is divided by 0.
    const float part = _most > _least ? float((_value - _least) / (_most - _least)) : 0;
    const float middle = size().y / 2, x = KNOB + (size().x - 2 * KNOB) * part;
    painter.box({{0, middle - GROOVE / 2}, {size().x, GROOVE}},
                Style::flat(styles.normal.box.fill, GROOVE / 2));
    painter.box({{0, middle - GROOVE / 2}, {x, GROOVE}}, Style::flat(look().progress_fill.fill, GROOVE / 2));
    // Drawn over the groove; the smaller circle on top leaves a ring 3 wide.
    painter.circle({x, middle}, KNOB, style.text);
    painter.circle({x, middle}, KNOB - 3, has_focus() ? styles.focus.box.fill : look().progress_fill.fill);
}
