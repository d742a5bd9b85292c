#include "engine/interface/ProgressBar.h"

#include "engine/core/Fields.h"
#include "engine/interface/Painter.h"

void ProgressBar::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("value", &ProgressBar::set_value);
    fields.add<ProgressBar, Color>("color", [](ProgressBar& bar, Color color) {
        bar._fill = bar._fill.value_or(bar.look().progress_fill);
        bar._fill->fill = color;
    });
    fields.add<ProgressBar, Color>("trough_color", [](ProgressBar& bar, Color color) {
        bar._trough = bar._trough.value_or(bar.look().progress_trough);
        bar._trough->fill = color;
    });
}

void ProgressBar::set_value(float value) {
    value = std::clamp(value, 0.0f, 100.0f);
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
    const float width = room.size.x * _value / 100;
    if (width > 0) painter.box({room.position, {width, room.size.y}}, _fill ? *_fill : look().progress_fill);
}
