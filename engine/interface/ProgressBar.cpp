/*
 * Paints up to three boxes on top of each other: the trough, the done part inside the trough's
 * margins, and a strip of light on that part.
 */
#include "engine/interface/ProgressBar.h"

#include "engine/core/Fields.h"
#include "engine/interface/Painter.h"

void ProgressBar::describe(Fields& fields) {
    Control::describe(fields);
    fields.add<ProgressBar, Style>("trough",
                                   [](ProgressBar& bar, const Style& style) { bar._trough = style; });
    fields.add<ProgressBar, Style>("bar", [](ProgressBar& bar, const Style& style) { bar._fill = style; });
    fields.add("shine", &ProgressBar::_shine);
    fields.add("value", &ProgressBar::set_value);
}

void ProgressBar::set_value(float value) {
    value = std::clamp(value, 0.0f, 100.0f);
    // exchange stores the new value and returns the old one, so setting the same value again costs
    // no redraw.
    if (std::exchange(_value, value) != value) redraw();
}

void ProgressBar::set_styles(const Style& trough, const Style& fill) {
    _trough = trough;
    _fill = fill;
    redraw();
}

void ProgressBar::draw(Painter& painter) {
    const Style& trough = _trough ? *_trough : look().progress_trough;
    painter.box(rect(), trough);
    const Rect room{trough.margins.corner(), size() - trough.margins.size()};
    // With a room 200 wide, a value of 25 fills 50 of it.
    const float width = room.size.x * _value / 100;
    if (width <= 0) return;
    painter.box({room.position, {width, room.size.y}}, _fill ? *_fill : look().progress_fill);
    // All distances follow the height: in a room 20 high the light starts 5.6 across and 3.4 down,
    // is 4.4 high and 11.2 shorter than the bar. A bar no longer than that gets none.
    const Rect light{room.position + room.size.y * Vec2(0.28f, 0.17f),
                     {width - room.size.y * 0.56f, room.size.y * 0.22f}};
    if (_shine.a > 0 && light.size.x > 0) painter.box(light, Style::flat(_shine, light.size.y / 2));
}
