/*
 * Keeps one vertical offset between 0 and the height that the content has beyond the area, and
 * places the children shifted up by it. Wheel, keys, bar, pulls, focus and dragging at an edge all
 * end in set_offset(), which clamps and lays out again. arrange_children() also corrects the
 * offset after a change of size or content, and tells the listeners last, when the children have
 * their new places. Two optional numbers hold a drag: one for a grabbed handle, one for pulled
 * content.
 */
#include "engine/interface/ScrollArea.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Painter.h"

namespace {

// However long the content is, the handle keeps this height, so that it can still be caught.
constexpr float LEAST_HANDLE = 24, BAR_GAP = 4;
constexpr float EDGE = 40, EDGE_SPEED = 600; // units a second at the very edge

} // namespace

void ScrollArea::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("scrolling_enabled", &ScrollArea::set_scrolling_enabled);
    fields.add("follows_end", &ScrollArea::set_follows_end);
    fields.add("step", &ScrollArea::set_step);
    fields.add("bar_width", &ScrollArea::set_bar_width);
    const auto add_look = [&](const char* name, std::optional<Style> Bar::*part) {
        fields.add<ScrollArea, Style>(
            name, [part](ScrollArea& area, const Style& look) { area._bar.*part = look; });
    };
    add_look("bar_trough", &Bar::trough);
    add_look("bar_handle", &Bar::handle);
    add_look("bar_handle_held", &Bar::handle_held);
}

void ScrollArea::on_enter() {
    Control::on_enter();
    instance().interface().focus_changed.connect(this, &ScrollArea::_show_focused);
}

// Whoever walks through a list by keys sees where they are.
void ScrollArea::_show_focused() {
    const Control* focused = is_in_tree() ? interface().focused() : nullptr;
    // A control higher than the area cannot be shown whole, so the focus does not make the area
    // jump to one of its ends.
    if (focused && focused != this && focused->is_inside(*this) && focused->size().y <= size().y)
        show(*focused);
}

void ScrollArea::on_leave() {
    interface().focus_changed.disconnect(this);
    Control::on_leave();
}

float ScrollArea::most_offset() const {
    float height = 0;
    // The children lie over one another, all from the top, so the highest counts and not the sum:
    // 300 and 500 in an area of 200 leave 300 to scroll.
    for (const Control* child : shown_children()) height = std::max(height, child->minimum_size().y);
    return std::max(height - size().y, 0.0f);
}

void ScrollArea::set_offset(float offset) {
    offset = std::clamp(offset, 0.0f, most_offset());
    if (std::exchange(_offset, offset) == offset) return;
    // Has to be known before arrange_children(), which would otherwise take an area that follows
    // its end straight back there.
    _is_at_end = offset >= most_offset();
    arrange_children();
}

void ScrollArea::set_bar_width(float width) {
    _bar.width = width;
    if (is_in_tree()) arrange_children();
}

float ScrollArea::room_of_bar() const { return _bar.width > 0 ? _bar.width + BAR_GAP : 0; }

void ScrollArea::arrange_children() {
    const float most = most_offset();
    // Goes by the flag of the layout before: at 300 of 300, with 50 more below, a following area
    // moves to 350. Otherwise the offset stays, and only comes down when the content has shrunk.
    // The flag is renewed after that.
    _offset = _follows_end && _is_at_end ? most : std::clamp(_offset, 0.0f, most);
    _is_at_end = _offset >= most;
    const float bar = most > 0 ? room_of_bar() : 0;
    for (Control* child : shown_children())
        place(*child, {{0, -_offset}, {size().x - bar, std::max(child->minimum_size().y, size().y)}});
    redraw();
    _tell();
}

void ScrollArea::_tell() {
    // Range and offset are both noted before the first signal goes out. A listener that scrolls
    // again comes back here and is told only what has changed since.
    const Vec2 range(most_offset(), page_height());
    const bool has_another_range = std::exchange(_told_range, range) != range;
    if (std::exchange(_told_offset, _offset) != _offset) scrolled.emit();
    if (has_another_range) range_changed.emit();
}

void ScrollArea::show(const Control& control, const Rect& part) {
    const Transform2D inside = layer_transform().inverse() * control.layer_transform();
    // The children are already shifted by the offset, so what sticks out is simply added to it: a
    // part that ends at 230 in an area of 200 moves it by 30.
    const Rect rect = inside.around(part);
    if (rect.position.y < 0)
        set_offset(_offset + rect.position.y);
    else if (rect.end().y > size().y)
        set_offset(_offset + rect.end().y - size().y);
}

// ---- The bar

Rect ScrollArea::_handle() const {
    const float most = most_offset();
    if (most <= 0 || _bar.width <= 0) return {};
    // The handle is to the area as the area is to the content: 200 high with 300 more to see gives
    // 200 * 200 / 500 = 80. At offset 150 it then stands at 120 * 150 / 300 = 60. An empty
    // rectangle means that there is no bar.
    const float height = std::max(size().y * size().y / (size().y + most), LEAST_HANDLE);
    return {{size().x - _bar.width, (size().y - height) * _offset / most}, {_bar.width, height}};
}

void ScrollArea::_draw_bar(Painter& painter, const Style& trough, const Style& handle) const {
    const Rect place = _handle();
    if (place.size.y <= 0) return;
    painter.box({{place.position.x, 0}, {_bar.width, size().y}}, trough);
    painter.box(place, handle);
}

void ScrollArea::draw(Painter& painter) {
    const auto plain = [this](const Color& color) { return Style::flat(color, _bar.width / 2); };
    const Style handle = _bar.handle.value_or(plain(look().field.placeholder));
    _draw_bar(painter, _bar.trough.value_or(plain(look().progress_trough.fill)),
              _grabbed_at ? _bar.handle_held.value_or(handle) : handle);
}

void ScrollArea::draw_focus(Painter& painter) {
    // With a bar, the focus shows in the colors of the bar instead of in the usual way.
    if (_handle().size.y <= 0) return Control::draw_focus(painter);
    const StateStyle& focus = look().button.focus;
    _draw_bar(painter, Style::flat(focus.box.fill, _bar.width / 2), Style::flat(focus.text, _bar.width / 2));
}

// On the handle, or beside it, which turns a page.
void ScrollArea::_press(Vec2 point) {
    const Rect handle = _handle();
    // The gap beside the bar takes presses too. On the handle, the distance from its top is kept,
    // so that it does not jump when the pointer moves.
    if (handle.size.y <= 0 || point.x < size().x - room_of_bar()) return;
    if (point.y < handle.position.y)
        set_offset(_offset - page_height());
    else if (point.y > handle.end().y)
        set_offset(_offset + page_height());
    else
        _grabbed_at = point.y - handle.position.y;
    redraw();
}

// ---- Input

bool ScrollArea::grab(Vec2 point) {
    if (!_is_enabled || most_offset() <= 0) return false;
    // This sum stays the same during a pull: taken at offset 100 and height 50 it is 150, and with
    // the pointer at 30 on_input() comes to offset 120.
    _pulled_from = _offset + point.y;
    return true;
}

void ScrollArea::on_press_cancelled() {
    _grabbed_at.reset();
    _pulled_from.reset();
    redraw();
}

void ScrollArea::scroll_at_edge(Vec2 point, double seconds) {
    if (!_is_enabled) return;
    // At most a quarter of the height, so that the two edges of a low area do not meet.
    const float edge = std::min(EDGE, size().y / 4);
    // Negative near the top, positive near the bottom, 0 between. At 190 of 200 it is 30, which
    // gives 30 / 40 * 600 = 450 units a second; outside the area it grows further.
    const float beyond = std::max(point.y - (size().y - edge), 0.0f) - std::max(edge - point.y, 0.0f);
    set_offset(_offset + beyond / edge * EDGE_SPEED * float(seconds));
}

float ScrollArea::_way_of(const InputEvent& event) const {
    if (event.type != InputEvent::Type::KEY || !event.pressed) return 0;
    // Enough to reach either end from anywhere; whoever uses it clamps.
    const float whole = most_offset() + page_height();
    return event.key == Key::PAGE_UP     ? -page_height()
           : event.key == Key::PAGE_DOWN ? page_height()
           : event.key == Key::HOME      ? -whole
           : event.key == Key::END       ? whole
                                         : 0;
}

// The focus goes along, to whatever is nearest to where it would be.
void ScrollArea::on_key_inside(InputEvent& event) {
    const float way = _way_of(event);
    if (way == 0 || !_is_enabled) return;
    // Used up even when the area is at its end already.
    event.handled = true;
    const auto place_of = [this](const Control& control) {
        const Transform2D inside = layer_transform().inverse() * control.layer_transform();
        // With the offset added back, places count from the top of the content. So `wanted`, taken
        // before the scrolling, can be compared with places taken after it.
        return inside.around(control.rect()).center() + Vec2(0, _offset);
    };
    // Needs a control that has the focus when the key arrives.
    Vec2 wanted = place_of(*interface().focused());
    wanted.y = std::clamp(wanted.y + way, 0.0f, most_offset() + page_height());
    set_offset(_offset + way);
    Control* nearest = nullptr;
    float least = INFINITY;
    for_each<Control>([&](Control& control) {
        if (&control == this || !control.may_take_focus()) return;
        const float distance = glm::distance(place_of(control), wanted);
        if (distance >= least) return;
        least = distance;
        nearest = &control;
    });
    if (nearest) nearest->grab_focus();
}

void ScrollArea::on_input(InputEvent& event) {
    if (!_is_enabled) return;
    const float before = _offset;
    if (event.type == InputEvent::Type::MOUSE_MOTION && follows_pointer()) {
        // The way the handle can go, at least 1 because it divides. This turns _handle() around:
        // its top at 60 of 120, with 300 to scroll, is offset 150.
        const float way = std::max(size().y - _handle().size.y, 1.0f);
        set_offset(_pulled_from ? *_pulled_from - event.position.y
                                : (event.position.y - *_grabbed_at) / way * most_offset());
        event.handled = true;
        return;
    }
    if (event.type == InputEvent::Type::MOUSE_BUTTON && event.button == MouseButton::LEFT) {
        // Asked before the drag is cleared, so that the release which ends a drag counts as
        // handled.
        event.handled = follows_pointer();
        on_press_cancelled();
        if (event.pressed) _press(event.position);
        // A press counts when it caught the handle or turned a page; any other is left for others.
        event.handled |= follows_pointer() || _offset != before;
        return;
    }
    const auto asks = [&](MouseButton wheel, const char* action) {
        return (event.pressed && event.button == wheel) || event.presses(action, true);
    };
    // The two answers subtract to 1, 0 or -1.
    const int way = asks(MouseButton::WHEEL_DOWN, "ui_down") - asks(MouseButton::WHEEL_UP, "ui_up");
    set_offset(_offset + _way_of(event) + float(way) * _step);
    // A wheel or key that moves nothing, as at the end, stays unhandled.
    event.handled = _offset != before;
}
