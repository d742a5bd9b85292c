/*
 * Leads input to controls and keeps what they share. An event is first seen by _see_arrival(),
 * which may swallow it; what reaches the interface goes to _take_pointer(), by position through
 * the layers from the top, or to take_key(), by focus. Both hand it to a control with _deliver()
 * and then outwards to those around it. Handlers may remove controls at any step, so controls are
 * held by Ref and looked at again after a call. layout() runs each frame and settles arrangement,
 * focus and hovering, in this order.
 */
#include "engine/interface/Interface.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Window.h"
#include "engine/input/Input.h"
#include "engine/interface/Painter.h"
#include "engine/interface/ScrollArea.h"

namespace {

constexpr float DRAG_DISTANCE = 10; // pixels of the window
constexpr int KEYBOARD_ORDER = 900, TOP_ORDER = 1000;

} // namespace

// Null as well when the parent is a layer, which ends every walk outwards.
Control* control_above(const Control& control) { return dynamic_cast<Control*>(control.parent()); }
Rect on_window(const Control& control) { return control.window_transform().around(control.rect()); }

Interface::Interface(Instance& instance)
    : _instance(instance), _theme(std::make_shared<Theme>(Theme::Look())), _focus(instance), _drag(instance),
      _tooltip(instance) {
    Theme::Look look;
    look.font = instance.content().get<Font>("fonts/standard");
    _theme->set_look(look);
    if (Window* window = instance.window()) {
        _window_size = window->size();
        window->size_changed.connect(this, [this, window] { set_window_size(window->size()); });
    }
    instance.input().arrived.connect(this, &Interface::_see_arrival);
    instance.input().reached_interface.connect(this, &Interface::_take);
    _drag.ended.connect(this, [&instance](bool dropped) {
        instance.root().for_each<Control>([&](Control& control) { control.on_drag_ended(dropped); });
    });
    _theme->changed.connect(this, [this] {
        for (ControlLayer* layer : _layers)
            layer->for_each<Control>([](Control& control) { control._look_changed(); });
    });
}

Interface::~Interface() = default;

// The size is stored first, since top_scale() and show_keyboard() count with it. The keyboard was
// placed for the old size, so it goes. Listeners hear of the change last, when the controls have
// their new anchors.
void Interface::set_window_size(Vec2 size) {
    if (size == _window_size) return;
    _window_size = size;
    for (ControlLayer* layer : std::vector(_layers)) _layer_resized(*layer);
    hide_keyboard();
    _tooltip.hide();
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
    // Each round takes the whole list away, so what asks during a round comes in the next one. Two
    // controls that keep asking for each other stop after 50 rounds, and the rest waits for the
    // next call.
    for (int round = 0; round < MOST_ROUNDS && !_to_arrange.empty(); ++round)
        for (const Ref<Control>& control : std::exchange(_to_arrange, {})) {
            // The mark is cleared before arranging: a control that is listed twice is arranged
            // once, yet can ask again while it is being arranged. One that has left the tree loses
            // its mark too.
            if (!control || !std::exchange(control->_needs_arrangement, false) || !control->is_in_tree())
                continue;
            control->arrange_children();
        }
    _focus.pass_on();
    // Controls move under a resting pointer.
    if (std::exchange(_may_have_moved, false)) _update_hovered(_instance.input().mouse_position());
}

Painter& Interface::painter(Window& window) {
    // Made for the window of the first call; later calls get the same painter.
    if (!_painter) _painter = std::make_unique<Painter>(window);
    return *_painter;
}

void Interface::set_focused(Control* control) {
    if (focused() == control) return;
    // The keyboard writes for the old focus, so it goes before that changes. Listeners of
    // focus_changed already find the new one, or null.
    hide_keyboard();
    _focus.set(control);
    focus_changed.emit();
    if (_is_led_by_keys) _show_tooltip();
}

// ---- Events

void Interface::wait_for_rest() {
    constexpr double MOMENT = 0.5;
    _rest.stop();
    _rest = _instance.root().animate().wait(MOMENT);
}

// Before anybody else hears of it.
void Interface::_see_arrival(InputEvent& event) {
    _notice_leader(event);
    event.is_typed = focused() && focused()->types_with(event);
    // Presses and text are swallowed while the wait runs, but releases pass. If the wait began at
    // 0, a press at 0.4 seconds moves its end to 0.9; repeats of that key are swallowed as well
    // but leave the end at 0.9.
    if (_rest.is_running() && (event.pressed || !event.text.empty())) {
        event.handled = true;
        if (!event.repeated) wait_for_rest(); // whoever walks on with a key held down may answer too
        return;
    }
    if (!is_dragging() || event.type != InputEvent::Type::KEY || !event.pressed || event.key != Key::ESCAPE)
        return;
    _drag.end(false);
    event.handled = true; // it doesn't close the screen as well
}

void Interface::_take(InputEvent& event) {
    using Type = InputEvent::Type;
    if (event.type == Type::MOUSE_BUTTON || event.type == Type::MOUSE_MOTION) return _take_pointer(event);
    take_key(event);
}

void Interface::_notice_leader(const InputEvent& event) {
    using Type = InputEvent::Type;
    const bool is_pointer = event.type == Type::MOUSE_BUTTON || event.type == Type::MOUSE_MOTION;
    // A release or a stick that barely trembles doesn't count as using the keys.
    if (!is_pointer && !event.pressed && std::abs(event.value) < Input::DEFAULT_DEAD_ZONE) return;
    // Goes on only when the leader changes. If the mouse moves while keys lead, the old value is
    // true and so is is_pointer; at the next motion the old value is false, and nothing is left to
    // do.
    if (std::exchange(_is_led_by_keys, !is_pointer) != is_pointer) return;
    for (Control* shown : {focused(), hovered()})
        if (shown) shown->redraw();
    _show_tooltip();
}

// The order decides who wins: the keyboard on the screen, the focused control, those around it
// from the inside out, and only then the ui_ actions that move the focus. Each step runs only if
// the one before left the event unhandled.
void Interface::take_key(InputEvent& event) {
    if (!focused()) return _focus.take_up(event);
    _focus.repeat_while_held(event);
    if (_keyboard && _keyboard->take(event)) {
        event.handled = true;
        return;
    }
    Ref<Control> above = focused();
    _deliver(*above, event);
    while (above && !event.handled) {
        above = control_above(*above);
        if (above) above->on_key_inside(event);
    }
    if (event.handled) return;
    _focus.follow(event);
    // A press on what is disabled still belongs to the interface.
    if (event.presses("ui_accept", true)) event.handled = true;
}

void Interface::_deliver(Control& control, InputEvent& event) {
    // The control gets a copy in its own coordinates, so the next one outwards can convert the
    // window's position afresh. Only handled comes back.
    InputEvent inner = event;
    const bool is_pointer =
        event.type == InputEvent::Type::MOUSE_BUTTON || event.type == InputEvent::Type::MOUSE_MOTION;
    if (is_pointer) {
        const Transform2D to_local = control.window_transform().inverse();
        inner.position = to_local * event.position;
        // A movement has a direction and a length but no place, so the origin is left out: at
        // scale 2, 10 pixels become 5.
        inner.relative = to_local.x * event.relative.x + to_local.y * event.relative.y;
    }
    const Ref<Control> kept = &control;
    control.input_received.emit(inner);
    // A listener may have taken the event or removed the control; on_input() runs only when
    // neither happened.
    if (!inner.handled && kept && kept->is_in_tree()) kept->on_input(inner);
    event.handled = inner.handled;
}

// Walks outwards until somebody handles the event or a control stops it. A click ends at the first
// STOP; a wheel goes on past it but still counts as handled in the end. Only when no STOP was met
// may the caller try the layer below.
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

    if (is_dragging()) return _take_while_dragging(event);

    if (is_left && event.pressed) {
        _tooltip.hide();
        _pressed = control_at(event.position);
        _pressed_at = event.position;
        _may_drag = bool(_pressed);
        // The focus goes to the nearest control outwards that can have it; if there is none, it
        // stays where it was.
        for (Control* control = _pressed.get(); control; control = control_above(*control))
            if (control->can_focus()) {
                control->grab_focus();
                break;
            }
    }
    if (event.type == InputEvent::Type::MOUSE_MOTION && _may_drag && _pressed &&
        glm::distance(event.position, _pressed_at) >= DRAG_DISTANCE) {
        // One try for each press. A pointer that went 6 across and 8 down is 10 away, which is
        // enough; if no drag begins, 8 is more than 6, so a list may scroll instead.
        _may_drag = false;
        if (_drag.begin(*_pressed, event.position)) {
            // Whoever heard of the drag may have hidden what was pressed.
            if (const Ref<Control> pressed = std::exchange(_pressed, nullptr)) pressed->on_press_cancelled();
            event.handled = true;
            return;
        }
        const Vec2 way = glm::abs(event.position - _pressed_at);
        if (_pressed && way.y > way.x) _begin_scrolling();
    }

    // Whoever was pressed keeps the pointer until it is let go.
    if (_pressed && !(is_left && event.pressed)) {
        // Other buttons and motion also go to what was pressed, wherever the pointer is. On
        // release _pressed is cleared before the event is given, so a handler finds no press going
        // on.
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
        // An i equal to the size is fine, as the loop lowers it before use: with i at 2 and two
        // layers left, layer 1 is next.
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

// Goes by the same rules for layers as _take_pointer(): a layer that stops the pointer hides all
// below it, even where none of its controls is hit.
Control* Interface::control_at(Vec2 window_point) const {
    for (size_t i = _layers.size(); i-- > 0;) {
        const ControlLayer& layer = *_layers[i];
        if (!layer.is_visible() || layer.pointer() == ControlLayer::Pointer::IGNORE) continue;
        if (Control* hit = _hit_in(layer, window_point)) return hit;
        if (layer.pointer() == ControlLayer::Pointer::STOP) return nullptr;
    }
    return nullptr;
}

// Children come before their parent and the last child first. A control that is hidden, unusable
// or whose extent misses the point rules out everything in it, whereas one that ignores the
// pointer can still have children that are hit.
Control* Interface::_hit(Control& control, const Transform2D& above, Vec2 window_point) const {
    if (!control._is_visible || !control._is_usable) return nullptr;
    // With a layer magnified by 2 and a control moved by (100, 50), the window's point (220, 120)
    // becomes (10, 10) in the control.
    const Transform2D to_window = above * control.transform();
    const Vec2 point = to_window.inverse() * window_point;
    if (!control._extent().contains(point)) return nullptr;
    const std::vector<Control*> children = control.shown_children();
    for (size_t i = children.size(); i-- > 0;)
        if (Control* hit = _hit(*children[i], to_window, window_point)) return hit;
    return control.pointer() != Control::Pointer::IGNORE && control.has_point(point) ? &control : nullptr;
}

void Interface::_update_hovered(Vec2 window_point) {
    Control* now = control_at(window_point);
    if (_hovered == now) return;
    // Replaced before the signals, so that a listener already sees the new state. The old control
    // is told first, and _hovered is tested again afterwards because that listener may have
    // changed it.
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

void Interface::_take_while_dragging(InputEvent& event) {
    _drag.take(event);
    // During a drag only the wheel reaches controls, so that a list can be scrolled to the place
    // for the drop.
    Control* below = event.button >= MouseButton::WHEEL_UP ? control_at(event.position) : nullptr;
    if (below) _give(*below, event);
    event.handled = true;
}

// A press that moves nothing itself takes the list along that it is in.
void Interface::_begin_scrolling() {
    if (_pressed->follows_pointer()) return;
    for (Control* control = _pressed.get(); control; control = control_above(*control)) {
        auto* list = dynamic_cast<ScrollArea*>(control);
        // The list is asked with the point where the press began, in its own coordinates. If it
        // refuses, the next list outwards is asked.
        if (!list || !list->grab(list->window_transform().inverse() * _pressed_at)) continue;
        // From now on the list counts as pressed and gets the motion and the release. What was
        // pressed before is told that its press is over, unless it is the list itself.
        const Ref<Control> pressed = std::exchange(_pressed, Ref<Control>(list));
        if (pressed != _pressed) pressed->on_press_cancelled();
        return;
    }
}

// ---- Controls that go

void Interface::_control_left(Control& control) {
    // Leaving the tree ends a drag from this very control; merely being hidden doesn't.
    if (_drag.source() == &control) _drag.end(false);
    _control_hidden(control);
}

// Covers everything inside the control too. Each reference is emptied before its owner is told, so
// that a handler that hides more controls doesn't set off the same call twice.
void Interface::_control_hidden(Control& control) {
    _focus.lose(control);
    if (_pressed && _pressed->is_inside(control)) {
        const Ref<Control> pressed = std::exchange(_pressed, nullptr);
        pressed->on_press_cancelled();
    }
    if (_tooltip.owner() && _tooltip.owner()->is_inside(control)) _tooltip.hide();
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

float Interface::top_scale() const { return std::min(_window_size.x / STAGE.x, _window_size.y / STAGE.y); }

Control& Interface::top() {
    if (!_top_root) {
        auto& layer = _instance.root().add_new<ControlLayer>("TopLayer");
        layer.set_order(TOP_ORDER);
        layer.set_pointer(ControlLayer::Pointer::IGNORE);
        _top_root = &layer.add_new<Control>("Top");
    }
    // Set at each call, so the scale follows the window without listening to its size.
    _top_root->set_scale(Vec2(top_scale()));
    return *_top_root;
}

void Interface::show_keyboard(const Rect& writes_at) {
    if (!focused()) return;
    if (!_keyboard) {
        auto& layer = _instance.root().add_new<ControlLayer>("KeyboardLayer");
        layer.set_order(KEYBOARD_ORDER);
        _keyboard = &layer.add_new<ScreenKeyboard>("Keyboard", _keyboard_script);
    } else if (overlap(on_window(*_keyboard), writes_at).is_empty()) {
        // A keyboard that doesn't cover the place stays where it is instead of jumping about.
        return;
    }
    // Below the place or else above it, and smaller where neither has room enough.
    constexpr float MARGIN = 12, LEAST_SCALE = 0.25f;
    const Vec2 size = _keyboard->size(), room = size + Vec2(2 * MARGIN);
    const float above = writes_at.position.y, below = _window_size.y - writes_at.end().y;
    // At least as large as the stage's scale; in a narrow window it may fill the width, but not
    // beyond its own size. With room.x at 824 and a window of 640 by 720, that is 0.78 rather than
    // 0.5.
    float scale = std::max(top_scale(), std::min(_window_size.x / room.x, 1.0f));
    // With 300 needed, 500 free above and 180 below, it goes above; with 380 below it stays there,
    // whatever is above.
    const bool is_above = below < room.y * scale && above > below;
    // The least scale is applied last, so it holds even where the keyboard then covers the place.
    scale = std::max(std::min(scale, (is_above ? above : below) / room.y), LEAST_SCALE);
    const float y = is_above ? MARGIN * scale : _window_size.y - (size.y + MARGIN) * scale;
    _keyboard->set_scale(Vec2(scale));
    _keyboard->set_position({(_window_size.x - size.x * scale) / 2, y});
}

void Interface::hide_keyboard() {
    // Forgotten first and then freed with the layer that was made for it. Without a keyboard this
    // does nothing, so callers needn't ask.
    if (const Ref<ScreenKeyboard> keyboard = std::exchange(_keyboard, nullptr)) keyboard->parent()->free();
}

// Of what the keys have reached, or else of what the pointer rests on.
void Interface::_show_tooltip() {
    if (focused() && _is_led_by_keys)
        _tooltip.show(focused(), Tooltip::Place::CONTROL);
    else
        _tooltip.show(_hovered.get(), Tooltip::Place::POINTER);
}
