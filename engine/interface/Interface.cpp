#include "engine/interface/Interface.h"

#include <set>

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Window.h"
#include "engine/input/Input.h"
#include "engine/interface/Label.h"
#include "engine/interface/Painter.h"
#include "engine/interface/Panel.h"

namespace {

constexpr float DRAG_DISTANCE = 10;   // pixels of the window
constexpr double TOOLTIP_DELAY = 0.5; // seconds
constexpr double FIRST_REPEAT = 0.4, NEXT_REPEAT = 0.11;
constexpr int KEYBOARD_ORDER = 900, TOP_ORDER = 1000;
constexpr Vec2 STAGE(1280, 720); // what tooltips and previews are sized for

constexpr std::pair<const char*, Side> FOCUS_ACTIONS[] = {
    {"ui_left", Side::LEFT},   {"ui_right", Side::RIGHT},         {"ui_up", Side::TOP},
    {"ui_down", Side::BOTTOM}, {"ui_focus_prev", Side::PREVIOUS}, {"ui_focus_next", Side::NEXT}};

Control* control_above(const Control& control) { return dynamic_cast<Control*>(control.parent()); }

// Where keys may lead the focus from a control: to all of its layer, or to what is in the same keeper.
const Control* reach_of(const Control& control) {
    const Control* reach = &control;
    while (const Control* above = reach->keeps_focus() ? nullptr : control_above(*reach)) reach = above;
    return reach;
}

Rect on_window(const Control& control) { return control.window_transform().around(control.rect()); }

bool is_empty(const Rect& rect) { return rect.size.x <= 0 || rect.size.y <= 0; }

// What can be seen of a control inside those that clip it. One that is scrolled out of sight keeps its place
// for whoever walks about in the same list; for others it lies flat at the edge behind which it went.
Rect seen_on_window(const Control& control, const Control& from) {
    const Rect whole = on_window(control);
    Rect seen = whole;
    for (const Control* above = control_above(control); above; above = control_above(*above)) {
        if (!above->clips()) continue;
        const Rect area = on_window(*above);
        const Vec2 least = glm::clamp(seen.position, area.position, area.end());
        seen = {least, glm::clamp(seen.end(), area.position, area.end()) - least};
        if (is_empty(seen) && from.is_inside(*above)) return whole;
    }
    return seen;
}

} // namespace

Interface::Interface(Instance& instance)
    : _instance(instance), _theme(std::make_shared<Theme>(Theme::Look())) {
    Theme::Look look;
    look.font = instance.content().get<Font>("fonts/standard");
    _theme->set_look(look);
    if (Window* window = instance.window()) {
        _window_size = window->size();
        window->size_changed.connect(this, [this, window] { set_window_size(window->size()); });
    }
    instance.input().arrived.connect(this, &Interface::_notice_leader);
    instance.input().reached_interface.connect(this, &Interface::_take);
    _theme->changed.connect(this, [this] {
        for (ControlLayer* layer : _layers)
            layer->for_each<Control>([](Control& control) { control._look_changed(); });
    });
}

Interface::~Interface() = default;

void Interface::set_window_size(Vec2 size) {
    if (size == _window_size) return;
    _window_size = size;
    for (ControlLayer* layer : std::vector(_layers)) _layer_resized(*layer);
    hide_keyboard();
    window_resized.emit();
}

void Interface::_layer_resized(ControlLayer& layer) {
    layer.redraw();
    for (Node* child : layer.children())
        if (auto* control = dynamic_cast<Control*>(child)) control->_apply_anchors();
}

void Interface::layout() {
    // What is arranged may want others arranged in turn.
    constexpr int MOST_ROUNDS = 50;
    for (int round = 0; round < MOST_ROUNDS && !_to_arrange.empty(); ++round)
        for (const Ref<Control>& control : std::exchange(_to_arrange, {})) {
            if (!control || !std::exchange(control->_needs_arrangement, false) || !control->is_in_tree())
                continue;
            control->arrange_children();
        }
    // Controls move under a resting pointer.
    if (std::exchange(_may_have_moved, false)) _update_hovered(_instance.input().mouse_position());
}

Painter& Interface::painter(Window& window) {
    if (!_painter) _painter = std::make_unique<Painter>(window);
    return *_painter;
}

// ---- Focus

void Interface::set_focused(Control* control) {
    if (_focused == control) return;
    hide_keyboard();
    const Ref<Control> before = std::exchange(_focused, Ref<Control>(control));
    for (const Ref<Control>& changed : {before, _focused})
        if (changed) changed->redraw();
    if (before) before->focus_left.emit();
    if (control && _focused == control) control->focus_entered.emit();
    focus_changed.emit();
    if (_is_led_by_keys) _show_tooltip();
}

bool Interface::move_focus(Side side) {
    if (!_focused) return false;
    Control* next = _focused->neighbor(side);
    // Who can't take the focus hands it on to its own neighbour.
    for (std::set<Control*> passed; next && !next->may_take_focus(); next = next->neighbor(side))
        if (!passed.insert(next).second) return false;
    if (!next)
        next = side == Side::NEXT || side == Side::PREVIOUS ? _in_order(*_focused, side == Side::NEXT)
                                                            : _nearest(*_focused, side);
    if (!next || next == _focused.get()) return false;
    next->grab_focus();
    return true;
}

Control* Interface::_in_order(const Control& from, bool forward) const {
    std::vector<Control*> all;
    reach_of(from)->for_each<Control>([&](Control& control) {
        if (control.may_take_focus()) all.push_back(&control);
    });
    const size_t place = size_t(std::ranges::find(all, &from) - all.begin());
    return all.empty() ? nullptr : all[(place + (forward ? 1 : all.size() - 1)) % all.size()];
}

Control* Interface::_nearest(const Control& from, Side side) const {
    const Vec2 way = side == Side::LEFT    ? Vec2(-1, 0)
                     : side == Side::RIGHT ? Vec2(1, 0)
                     : side == Side::TOP   ? Vec2(0, -1)
                                           : Vec2(0, 1);
    const int axis = way.x != 0 ? 0 : 1;
    const Rect start = seen_on_window(from, from);
    Control* nearest = nullptr;
    std::tuple least(true, true, INFINITY);
    reach_of(from)->for_each<Control>([&](Control& control) {
        if (&control == &from || !control.may_take_focus()) return;
        const Rect there = seen_on_window(control, from);
        const Vec2 between = there.center() - start.center();
        const Vec2 gap = glm::max(glm::abs(between) - (start.size + there.size) * 0.5f, Vec2(0));
        const float ahead = between[axis] * way[axis], aside = gap[1 - axis];
        if (ahead <= 1 || aside > ahead * 3) return;
        // What lies straight ahead is meant, however far. Of several such it is one that can be seen, and of
        // these the one that begins at the same edge.
        const float shift = std::abs(there.position[1 - axis] - start.position[1 - axis]);
        const std::tuple distance(aside > 0, is_empty(there), gap[axis] + aside * 2 + shift * 0.1f);
        if (distance < least) {
            least = distance;
            nearest = &control;
        }
    });
    return nearest;
}

// ---- Events

void Interface::_take(InputEvent& event) {
    using Type = InputEvent::Type;
    if (event.type == Type::MOUSE_BUTTON || event.type == Type::MOUSE_MOTION) return _take_pointer(event);
    take_key(event);
}

void Interface::_notice_leader(const InputEvent& event) {
    using Type = InputEvent::Type;
    const bool is_pointer = event.type == Type::MOUSE_BUTTON || event.type == Type::MOUSE_MOTION;
    if (!is_pointer && !event.pressed && std::abs(event.value) < Input::DEFAULT_DEAD_ZONE) return;
    if (std::exchange(_is_led_by_keys, !is_pointer) != is_pointer) return;
    if (_focused) _focused->redraw();
    _show_tooltip();
}

// A keyboard repeats its keys by itself; a controller's stick and buttons don't.
void Interface::_repeat_while_held(const InputEvent& event) {
    using Type = InputEvent::Type;
    if (event.type != Type::CONTROLLER_BUTTON && event.type != Type::CONTROLLER_AXIS) return;
    const auto leads = [&](const auto& action) { return event.presses(action.first, true); };
    const auto action = std::ranges::find_if(FOCUS_ACTIONS, leads);
    if (action == std::end(FOCUS_ACTIONS)) return;
    _repeating.stop();
    _repeating = _instance.root().after(event.repeated ? NEXT_REPEAT : FIRST_REPEAT,
                                        [this, event, name = action->first] {
                                            if (!_focused || !_instance.input().is_pressed(name)) return;
                                            InputEvent again = event;
                                            again.handled = false;
                                            again.repeated = true;
                                            again.actions = {{name, true, true}};
                                            take_key(again);
                                        });
}

void Interface::take_key(InputEvent& event) {
    if (!_focused) return;
    _repeat_while_held(event);
    if (_keyboard && _keyboard->take(event)) {
        event.handled = true;
        return;
    }
    const Ref<Control> focused = _focused;
    _deliver(*focused, event);
    if (event.handled) return;
    for (const auto& [action, side] : FOCUS_ACTIONS) {
        if (!event.presses(action, true)) continue;
        // An arrow that leads nowhere still belongs to the interface while something has the focus.
        move_focus(side);
        event.handled = true;
        return;
    }
    // And so does a press on what is disabled.
    if (event.presses("ui_accept", true)) event.handled = true;
}

void Interface::_deliver(Control& control, InputEvent& event) {
    InputEvent inner = event;
    const bool is_pointer =
        event.type == InputEvent::Type::MOUSE_BUTTON || event.type == InputEvent::Type::MOUSE_MOTION;
    if (is_pointer) {
        const Transform2D to_local = control.window_transform().inverse();
        inner.position = to_local * event.position;
        inner.relative = to_local.x * event.relative.x + to_local.y * event.relative.y;
    }
    const Ref<Control> kept = &control;
    control.input_received.emit(inner);
    if (!inner.handled && kept && kept->is_in_tree()) kept->on_input(inner);
    event.handled = inner.handled;
}

bool Interface::_give(Control& control, InputEvent& event) {
    const bool is_wheel = event.button >= MouseButton::WHEEL_UP;
    bool is_stopped = false;
    for (Ref<Control> next = &control; next && next->is_in_tree(); next = control_above(*next)) {
        if (next->pointer() == Control::Pointer::IGNORE) continue;
        _deliver(*next, event);
        if (event.handled || !next) return true;
        // A wheel over a button scrolls the list that the button is in.
        if (next->pointer() == Control::Pointer::STOP && !std::exchange(is_stopped, true) && !is_wheel) break;
    }
    event.handled = is_stopped;
    return is_stopped;
}

void Interface::_take_pointer(InputEvent& event) {
    const bool is_left = event.type == InputEvent::Type::MOUSE_BUTTON && event.button == MouseButton::LEFT;
    _update_hovered(event.position);

    if (_drag) {
        if (_preview) _preview->set_position(event.position / _top_scale() + Vec2(12, 12));
        if (is_left && !event.pressed) {
            const Ref<Control> target = control_at(event.position);
            bool dropped = false;
            for (Control* control = target.get(); control && !dropped; control = control_above(*control)) {
                const Vec2 point = control->window_transform().inverse() * event.position;
                if (!control->can_drop(point, _drag->data)) continue;
                const Value data = _drag->data;
                dropped = true;
                control->drop(point, data);
                break;
            }
            _end_drag(dropped);
        }
        event.handled = true;
        return;
    }

    if (is_left && event.pressed) {
        _hide_tooltip();
        _pressed = control_at(event.position);
        _pressed_at = event.position;
        _may_drag = bool(_pressed);
        for (Control* control = _pressed.get(); control; control = control_above(*control))
            if (control->can_focus()) {
                control->grab_focus();
                break;
            }
    }
    if (event.type == InputEvent::Type::MOUSE_MOTION && _may_drag && _pressed &&
        glm::distance(event.position, _pressed_at) >= DRAG_DISTANCE) {
        _may_drag = false;
        _begin_drag(event.position);
        if (_drag) {
            event.handled = true;
            return;
        }
    }

    // Whoever was pressed keeps the pointer until it is let go.
    if (_pressed && !(is_left && event.pressed)) {
        const Ref<Control> pressed = _pressed;
        if (is_left) {
            _pressed = nullptr;
            _may_drag = false;
        }
        _give(*pressed, event);
        return;
    }
    for (size_t i = _layers.size(); i-- > 0;) {
        ControlLayer& layer = *_layers[i];
        if (!layer.is_visible() || layer.pointer() == ControlLayer::Pointer::IGNORE) continue;
        Control* hit = _hit_in(layer, event.position);
        if (hit && _give(*hit, event)) return;
        if (layer.pointer() == ControlLayer::Pointer::STOP) {
            event.handled = true;
            return;
        }
        if (i > _layers.size()) return; // a listener closed layers
    }
}

Control* Interface::_hit_in(const ControlLayer& layer, Vec2 window_point) const {
    const float size = layer.magnification();
    const Transform2D to_window{{size, 0}, {0, size}, {0, 0}};
    for (size_t i = layer.child_count(); i-- > 0;)
        if (auto* control = dynamic_cast<Control*>(layer.child(i)))
            if (Control* hit = _hit(*control, to_window, window_point)) return hit;
    return nullptr;
}

Control* Interface::control_at(Vec2 window_point) const {
    for (size_t i = _layers.size(); i-- > 0;) {
        const ControlLayer& layer = *_layers[i];
        if (!layer.is_visible() || layer.pointer() == ControlLayer::Pointer::IGNORE) continue;
        if (Control* hit = _hit_in(layer, window_point)) return hit;
        if (layer.pointer() == ControlLayer::Pointer::STOP) return nullptr;
    }
    return nullptr;
}

Control* Interface::_hit(Control& control, const Transform2D& above, Vec2 window_point) const {
    if (!control._is_visible || !control._is_usable) return nullptr;
    const Transform2D to_window = above * control.transform();
    const Vec2 point = to_window.inverse() * window_point;
    if (!control._extent().contains(point)) return nullptr;
    const std::vector<Control*> children = control.shown_children();
    for (size_t i = children.size(); i-- > 0;)
        if (Control* hit = _hit(*children[i], to_window, window_point)) return hit;
    return control._pointer != Control::Pointer::IGNORE && control.has_point(point) ? &control : nullptr;
}

void Interface::_update_hovered(Vec2 window_point) {
    Control* now = control_at(window_point);
    if (_hovered == now) return;
    const Ref<Control> before = std::exchange(_hovered, Ref<Control>(now));
    if (before && before->is_in_tree()) {
        before->redraw();
        before->pointer_left.emit();
    }
    if (_hovered) {
        _hovered->redraw();
        _hovered->pointer_entered.emit();
    }
    if (!_is_led_by_keys) _show_tooltip();
}

// ---- Drag and drop

void Interface::set_drag_preview(std::unique_ptr<Control> preview) { _next_preview = std::move(preview); }

void Interface::_begin_drag(Vec2 window_point) {
    _next_preview.reset();
    for (Control* control = _pressed.get(); control; control = control_above(*control)) {
        std::optional<Value> data = control->drag_data(control->window_transform().inverse() * window_point);
        if (!data) continue;
        _drag = Drag{std::move(*data), control};
        // Whoever heard of the drag may have hidden what was pressed.
        if (const Ref<Control> pressed = std::exchange(_pressed, nullptr)) pressed->on_press_cancelled();
        if (!_next_preview) return;
        _next_preview->set_pointer(Control::Pointer::IGNORE);
        _next_preview->set_position(window_point / _top_scale() + Vec2(12, 12));
        _preview = &_top().add(std::move(_next_preview));
        return;
    }
}

void Interface::_end_drag(bool dropped) {
    if (!std::exchange(_drag, std::nullopt)) return;
    if (_preview) _preview->free();
    _preview = nullptr;
    _instance.root().for_each<Control>([&](Control& control) { control.on_drag_ended(dropped); });
}

// ---- Controls that go

void Interface::_control_left(Control& control) {
    if (_drag && _drag->source == &control) _end_drag(false);
    _control_hidden(control);
}

void Interface::_control_hidden(Control& control) {
    if (_focused && _focused->is_inside(control)) set_focused(nullptr);
    if (_pressed && _pressed->is_inside(control)) {
        const Ref<Control> pressed = std::exchange(_pressed, nullptr);
        pressed->on_press_cancelled();
    }
    if (_tooltip_owner && _tooltip_owner->is_inside(control)) _hide_tooltip();
    if (_hovered && _hovered->is_inside(control)) {
        const Ref<Control> hovered = std::exchange(_hovered, nullptr);
        hovered->pointer_left.emit();
    }
}

void Interface::_control_ignores_pointer(Control& control) {
    if (_pressed != &control) return;
    _pressed = nullptr; // its release would never come
    control.on_press_cancelled();
}

// ---- What lies over everything

float Interface::_top_scale() const { return std::min(_window_size.x / STAGE.x, _window_size.y / STAGE.y); }

Control& Interface::_top() {
    if (!_top_root) {
        auto& layer = _instance.root().add_new<ControlLayer>("TopLayer");
        layer.set_order(TOP_ORDER);
        layer.set_pointer(ControlLayer::Pointer::IGNORE);
        _top_root = &layer.add_new<Control>("Top");
    }
    _top_root->set_scale(Vec2(_top_scale()));
    return *_top_root;
}

void Interface::show_keyboard(const Rect& writes_at) {
    if (_keyboard || !_focused) return;
    auto& layer = _instance.root().add_new<ControlLayer>("KeyboardLayer");
    layer.set_order(KEYBOARD_ORDER);
    _keyboard = &layer.add_new<ScreenKeyboard>("Keyboard");

    constexpr float MARGIN = 12;
    const Vec2 size = _keyboard->size();
    const float scale = std::max(_top_scale(), std::min(_window_size.x / (size.x + 2 * MARGIN), 1.0f));
    const Vec2 room = _window_size / scale;
    const float lowest = room.y - size.y - MARGIN;
    const bool is_in_the_way = writes_at.end().y / scale > lowest;
    _keyboard->set_scale(Vec2(scale));
    _keyboard->set_position(Vec2((room.x - size.x) / 2, is_in_the_way ? MARGIN : lowest) * scale);
}

void Interface::hide_keyboard() {
    if (const Ref<ScreenKeyboard> keyboard = std::exchange(_keyboard, nullptr)) keyboard->parent()->free();
}

// Of what the keys have reached, or else of what the pointer rests on.
void Interface::_show_tooltip() {
    _hide_tooltip();
    const bool is_focused = _focused && _is_led_by_keys;
    const Ref<Control> owner = is_focused ? _focused : _hovered;
    if (!owner || owner->tooltip().empty() || !owner->is_in_tree()) return;
    _tooltip_owner = owner;
    _tooltip_timer = _instance.root().after(TOOLTIP_DELAY, [this, is_focused] {
        if (!_tooltip_owner || _drag) return;
        const Theme::Look& look = _tooltip_owner->look();
        auto& box = _top().add_new<Panel>("Tooltip");
        box.set_style(look.tooltip);
        auto& label = box.add_new<Label>("Text");
        label.set_font_size(look.font_size * 0.9f);
        label.set_color(look.tooltip_text);
        label.set_text(_tooltip_owner->tooltip());
        // Beside the pointer, or under what the keys have reached, and always inside the window.
        const float scale = _top_scale();
        const Vec2 size = box.minimum_size(), room = _window_size / scale;
        const Rect owner_rect = on_window(*_tooltip_owner);
        const Vec2 wanted = is_focused ? Vec2(owner_rect.position.x, owner_rect.end().y + 6) / scale
                                       : _instance.input().mouse_position() / scale + Vec2(14, 20);
        box.set_position(glm::max(glm::min(wanted, room - size - Vec2(4)), Vec2(4)));
        box.set_size(size);
        _tooltip = &box;
    });
}

void Interface::_hide_tooltip() {
    _tooltip_timer.stop();
    _tooltip_owner = nullptr;
    if (_tooltip) _tooltip->free();
    _tooltip = nullptr;
}
