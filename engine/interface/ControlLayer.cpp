/*
 * Keeps the picture of one layer and paints it again only when something in it changed. Controls
 * report changes through redraw(), for everything or for one part, and draw() later paints what
 * was reported and hands the picture to the window. While in the tree, the layer also stands in
 * the interface's list, sorted by order.
 */
#include "engine/interface/ControlLayer.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Target.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Painter.h"

ControlLayer::ControlLayer() = default;
ControlLayer::~ControlLayer() = default;

void ControlLayer::describe(Fields& fields) {
    fields.add("order", &ControlLayer::set_order);
    fields.add("visible", &ControlLayer::set_visible);
    fields.add("pointer", &ControlLayer::_pointer, {"STOP", "PASS", "IGNORE"});
}

void ControlLayer::set_order(int order) {
    _order = order;
    if (!is_in_tree()) return;
    std::ranges::stable_sort(instance().interface()._layers, {}, &ControlLayer::_order);
    if (Window* window = instance().window()) {
        // Taken out and added again, so that the window files it under the new order.
        window->remove_layer(*this);
        window->add_layer(*this, _order);
    }
}

void ControlLayer::raise() {
    std::vector<ControlLayer*>& all = instance().interface()._layers;
    std::erase(all, this);
    // Going to the end and sorting stably puts it last among equals. With orders 0, 0 and 500,
    // raising the first makes it the second, still below 500.
    all.push_back(this);
    set_order(_order);
}

void ControlLayer::redraw() {
    _is_stale = true;
    if (is_in_tree()) instance().interface()._may_have_moved = true;
}

void ControlLayer::redraw(const Rect& part) {
    const Rect before = _stale_part.value_or(part);
    // Joined with the part already waiting and rounded outward to whole pixels: 2.5 to 10.2
    // becomes 2 to 11.
    const Vec2 corner = glm::floor(glm::min(before.position, part.position)),
               end = glm::ceil(glm::max(before.end(), part.end()));
    _stale_part = Rect{corner, end - corner};
}

void ControlLayer::set_pointer(Pointer mode) {
    if (std::exchange(_pointer, mode) != mode && is_in_tree()) instance().interface()._may_have_moved = true;
}

void ControlLayer::set_visible(bool visible) {
    if (std::exchange(_is_visible, visible) == visible) return;
    redraw();
    for (Node* child : children())
        if (auto* control = dynamic_cast<Control*>(child)) {
            if (!visible && is_in_tree()) instance().interface()._control_hidden(*control);
            control->for_each<Control>([](Control& below) { below.visibility_changed.emit(); });
        }
}

void ControlLayer::set_picture(Vec2i size, float magnification) {
    if (_picture_size == size && _magnification == magnification) return;
    _picture_size = size;
    _magnification = magnification;
    redraw();
    instance().interface()._layer_resized(*this);
}

Vec2i ControlLayer::picture_size() const {
    // Without a size of its own it has the window's, which is known only inside the tree.
    if (_picture_size.x > 0 || !is_in_tree()) return _picture_size;
    return Vec2i(instance().interface().window_size());
}

// This also enters it into the interface's list and the window.
void ControlLayer::on_enter() { raise(); }

void ControlLayer::on_leave() {
    std::erase(instance().interface()._layers, this);
    instance().interface()._may_have_moved = true;
    if (Window* window = instance().window()) window->remove_layer(*this);
}

Layer::Result ControlLayer::draw(Window& window) {
    const Vec2i size = glm::max(picture_size(), Vec2i(1));
    if (std::exchange(_painted_size, size) != size) _is_stale = true;
    if (!_is_visible) {
        _target.reset();
        // The picture is given up, so showing the layer again has to paint all of it.
        _is_stale = true;
        return {};
    }
    if (_is_stale || _stale_part) {
        // A part can only be painted into an existing picture. If everything is stale, the part is
        // dropped so that it doesn't limit the painting.
        if (!_target) _is_stale = true;
        if (_is_stale) _stale_part.reset();
        if (!_target || _target->size() != size) _target = std::make_unique<Target>(window, size);
        instance().interface().painter(window).paint(*this, *_target, _painted, _stale_part);
    }
    _is_stale = false;
    _stale_part.reset();
    if (_painted.parts.empty()) {
        _target.reset(); // megabytes
        return {};
    }
    return {&_target->texture(), _magnification, _painted.parts, _painted.opaque_parts, _painted.hides_all};
}
