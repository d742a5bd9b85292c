#include "engine/interface/ScrollArea.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Painter.h"

namespace {

constexpr float WHEEL_STEP = 48, BAR_WIDTH = 8, LEAST_HANDLE = 24;

}

void ScrollArea::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("scrolling_enabled", &ScrollArea::set_scrolling_enabled);
    fields.add("follows_end", &ScrollArea::set_follows_end);
}

void ScrollArea::on_enter() {
    Control::on_enter();
    instance().interface().focus_changed.connect(this, &ScrollArea::_show_focused);
}

// Whoever walks through a list by keys sees where they are.
void ScrollArea::_show_focused() {
    const Control* focused = is_in_tree() ? interface().focused() : nullptr;
    if (focused && focused != this && focused->is_inside(*this) && focused->size().y <= size().y)
        show(*focused);
}

void ScrollArea::on_leave() {
    interface().focus_changed.disconnect(this);
    Control::on_leave();
}

float ScrollArea::most_offset() const {
    float height = 0;
    for (const Control* child : shown_children()) height = std::max(height, child->minimum_size().y);
    return std::max(height - size().y, 0.0f);
}

void ScrollArea::set_offset(float offset) {
    offset = std::clamp(offset, 0.0f, most_offset());
    if (std::exchange(_offset, offset) == offset) return;
    _is_at_end = offset >= most_offset();
    arrange_children();
}

void ScrollArea::arrange_children() {
    const float most = most_offset();
    _offset = _follows_end && _is_at_end ? most : std::clamp(_offset, 0.0f, most);
    _is_at_end = _offset >= most;
    const float bar = most > 0 ? BAR_WIDTH + 4 : 0;
    for (Control* child : shown_children())
        place(*child, {{0, -_offset}, {size().x - bar, std::max(child->minimum_size().y, size().y)}});
    redraw();
}

void ScrollArea::show(const Control& control, const Rect& part) {
    const Transform2D inside = layer_transform().inverse() * control.layer_transform();
    const Rect rect = inside.around(part);
    if (rect.position.y < 0)
        set_offset(_offset + rect.position.y);
    else if (rect.end().y > size().y)
        set_offset(_offset + rect.end().y - size().y);
}

Rect ScrollArea::_handle() const {
    const float most = most_offset();
    if (most <= 0) return {};
    const float height = std::max(size().y * size().y / (size().y + most), LEAST_HANDLE);
    return {{size().x - BAR_WIDTH, (size().y - height) * _offset / most}, {BAR_WIDTH, height}};
}

void ScrollArea::_draw_bar(Painter& painter, const Color& trough, const Color& handle) const {
    const Rect place = _handle();
    if (place.size.y <= 0) return;
    painter.box({{place.position.x, 0}, {BAR_WIDTH, size().y}}, Style::flat(trough, BAR_WIDTH / 2));
    painter.box(place, Style::flat(handle, BAR_WIDTH / 2));
}

void ScrollArea::draw(Painter& painter) {
    _draw_bar(painter, look().progress_trough.fill, look().field.placeholder);
}

void ScrollArea::draw_focus(Painter& painter) {
    const StateStyle& focus = look().button.focus;
    _draw_bar(painter, focus.box.fill, focus.text);
}

void ScrollArea::on_input(InputEvent& event) {
    if (!_is_enabled) return;
    if (event.type == InputEvent::Type::MOUSE_MOTION && _grabbed_at) {
        const float way = size().y - _handle().size.y;
        set_offset((event.position.y - *_grabbed_at) / std::max(way, 1.0f) * most_offset());
        event.handled = true;
    }
    if (event.type == InputEvent::Type::MOUSE_BUTTON && event.button == MouseButton::LEFT) {
        const Rect handle = _handle();
        _grabbed_at = event.pressed && handle.contains(event.position)
                          ? std::optional(event.position.y - handle.position.y)
                          : std::nullopt;
        event.handled = _grabbed_at.has_value();
    }
    const auto asks = [&](MouseButton wheel, const char* action) {
        return (event.pressed && event.button == wheel) || event.presses(action, true);
    };
    const int way = asks(MouseButton::WHEEL_DOWN, "ui_down") - asks(MouseButton::WHEEL_UP, "ui_up");
    if (way == 0) return;
    const float before = _offset;
    set_offset(_offset + float(way) * WHEEL_STEP);
    event.handled = _offset != before;
}
