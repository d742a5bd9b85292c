/*
 * Carries a value from the control that gives it to one that accepts it. begin() asks the pressed
 * control and then those around it until one gives data, take() follows the pointer until a button
 * decides, and end() clears up and emits the result. A drag runs as long as _drag holds something,
 * and the scrolling stops by the same sign.
 */
#include "engine/interface/DragAndDrop.h"

#include "engine/core/Instance.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/interface/ScrollArea.h"

namespace {

constexpr Vec2 PREVIEW_PLACE(12, 12); // from the pointer

} // namespace

DragAndDrop::DragAndDrop(Instance& instance) : _instance(instance) {}
DragAndDrop::~DragAndDrop() = default;

void DragAndDrop::set_preview(std::unique_ptr<Control> preview) { _next_preview = std::move(preview); }

bool DragAndDrop::begin(Control& pressed, Vec2 window_point) {
    _next_preview.reset();
    for (Control* control = &pressed; control; control = control_above(*control)) {
        std::optional<Value> data = control->drag_data(control->window_transform().inverse() * window_point);
        if (!data) continue;
        _drag = Drag{std::move(*data), control};
        // Starts the chain of steps that _scroll() keeps going; no time has passed yet.
        _scroll(0);
        if (!_next_preview) return true;
        Interface& interface = _instance.interface();
        _next_preview->set_pointer(Control::Pointer::IGNORE);
        // From window pixels to units of the top layer: at scale 2 the point (300, 200) becomes
        // (150, 100), and the preview lies at (162, 112).
        _next_preview->set_position(window_point / interface.top_scale() + PREVIEW_PLACE);
        _preview = &interface.top().add(std::move(_next_preview));
        return true;
    }
    return false;
}

void DragAndDrop::take(const InputEvent& event) {
    if (_preview) _preview->set_position(event.position / _instance.interface().top_scale() + PREVIEW_PLACE);
    if (event.type != InputEvent::Type::MOUSE_BUTTON) return;
    if (event.button == MouseButton::LEFT && !event.pressed) end(!event.is_lost && _drop_at(event.position));
    if (event.button == MouseButton::RIGHT && event.pressed) end(false);
}

// False when nobody there wants it.
bool DragAndDrop::_drop_at(Vec2 window_point) {
    for (Control* control = _instance.interface().control_at(window_point); control;
         control = control_above(*control)) {
        const Vec2 point = control->window_transform().inverse() * window_point;
        if (!control->can_drop(point, _drag->data)) continue;
        // A copy, because drop() may end the drag, which empties _drag while the receiver still
        // reads.
        const Value data = _drag->data;
        control->drop(point, data);
        return true;
    }
    return false;
}

// A list moves on while something is held at its upper or lower edge.
void DragAndDrop::_scroll(double seconds) {
    if (!_drag) return;
    const Vec2 pointer = _instance.input().mouse_position();
    for (Control* control = _instance.interface().control_at(pointer); control;
         control = control_above(*control))
        if (auto* list = dynamic_cast<ScrollArea*>(control)) {
            list->scroll_at_edge(list->window_transform().inverse() * pointer, seconds);
            break;
        }
    _scrolling = _instance.root().after(
        0, [this, now = _instance.clock().seconds()] { _scroll(_instance.clock().seconds() - now); });
}

void DragAndDrop::end(bool dropped) {
    // Emptied before anyone is told, so a second call does nothing and listeners of ended already
    // find no drag running.
    if (!std::exchange(_drag, std::nullopt)) return;
    _scrolling.stop();
    if (_preview) _preview->free();
    _preview = nullptr;
    ended.emit(dropped);
}
