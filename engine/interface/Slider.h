/*
 * A control that holds one number, from 0 to 1 unless its fields say otherwise, and keeps track of
 * whether the pointer is dragging it.
 */
#pragma once

#include "engine/interface/Control.h"

// Chooses a number between two ends, by dragging or with ui_left and ui_right.
class Slider : public Control {
public:
    Slider() { set_can_focus(true); }
    static void describe(Fields& fields);

    Signal<double> value_changed;

    double value() const { return _value; }
    void set_value(double value);
    void set_value_quietly(double value); // tells nobody
    bool is_disabled() const { return _is_disabled; }
    void set_disabled(bool disabled);

protected:
    void draw(Painter& painter) override;
    void on_input(InputEvent& event) override;
    // Ends a drag that gets no release; otherwise later motion would still move the knob.
    void on_press_cancelled() override { _is_held = false; }
    // True without a drag too, so on_input() looks at _is_held before it follows a motion.
    bool follows_pointer() const override { return true; }
    Vec2 content_minimum_size() const override { return {80, 24}; }

private:
    double _rounded(double value) const;

    // A step of 0 turns rounding off.
    double _value = 0, _least = 0, _most = 1, _step = 0.01;
    bool _is_held = false, _is_disabled = false;
};
