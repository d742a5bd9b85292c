#include "engine/interface/Focus.h"

#include <set>

#include "engine/core/Instance.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"

namespace {

constexpr double FIRST_REPEAT = 0.4, NEXT_REPEAT = 0.11, LEAST_REPEAT = 0.03, FASTER = 0.88;

constexpr std::pair<const char*, Side> ACTIONS[] = {
    {"ui_left", Side::LEFT},   {"ui_right", Side::RIGHT},         {"ui_up", Side::TOP},
    {"ui_down", Side::BOTTOM}, {"ui_focus_prev", Side::PREVIOUS}, {"ui_focus_next", Side::NEXT}};

// Where keys may lead the focus from a control: to all of its layer, or to what is in the same keeper.
const Control* reach_of(const Control& control) {
    const Control* reach = &control;
    while (const Control* above = reach->keeps_focus() ? nullptr : control_above(*reach)) reach = above;
    return reach;
}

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
        if (seen.is_empty() && from.is_inside(*above)) return whole;
    }
    return seen;
}

} // namespace

void Focus::set(Control* control) {
    const Ref<Control> before = std::exchange(_control, Ref<Control>(control));
    if (!control) _let_go = before;
    for (const Ref<Control>& changed : {before, _control})
        if (changed) changed->redraw();
    if (before) before->focus_left.emit();
    if (control && _control == control) control->focus_entered.emit();
}

Focus::Place Focus::_place_without(const Control& going) const {
    Place place{_control, {}, on_window(*_control)};
    for (Control* above = control_above(going); above; above = control_above(*above)) {
        place.around.emplace_back(above);
        if (above->keeps_focus()) return place;
    }
    place.around.clear(); // nobody else wants it
    return place;
}

void Focus::lose(const Control& going) {
    if (!_control || !_control->is_inside(going)) return;
    _lost = _place_without(going);
    _instance.interface().set_focused(nullptr);
}

void Focus::pass_on() {
    const Place lost = std::exchange(_lost, {});
    if (!_control && !lost.around.empty()) return_to(lost);
}

// To the nearest one in the same row, else in the same list, else on the same page, and so on.
void Focus::return_to(const Place& place) {
    if (place.control && place.control->may_take_focus()) return place.control->grab_focus();
    if (place.around.empty() || !place.around.back() || !place.around.back()->keeps_focus()) return;
    for (const Ref<Control>& region : place.around) {
        if (!region) continue;
        Control* nearest = nullptr;
        float least = INFINITY;
        region->for_each<Control>([&](Control& control) {
            if (!control.may_take_focus()) return;
            const float distance = glm::distance(on_window(control).center(), place.at.center());
            if (distance >= least) return;
            least = distance;
            nearest = &control;
        });
        if (nearest) return nearest->grab_focus();
    }
}

void Focus::_move(Side side) {
    if (!_control) return; // whoever heard the arrow first may have closed the page
    Control* next = _control->neighbor(side);
    // Who can't take the focus hands it on to its own neighbour.
    for (std::set<Control*> passed; next && !next->may_take_focus(); next = next->neighbor(side))
        if (!passed.insert(next).second) return;
    if (!next)
        next = side == Side::NEXT || side == Side::PREVIOUS ? _in_order(side == Side::NEXT) : _nearest(side);
    if (next) next->grab_focus();
}

Control* Focus::_in_order(bool forward) const {
    std::vector<Control*> all;
    reach_of(*_control)->for_each<Control>([&](Control& control) {
        if (control.may_take_focus()) all.push_back(&control);
    });
    const size_t place = size_t(std::ranges::find(all, _control.get()) - all.begin());
    return all.empty() ? nullptr : all[(place + (forward ? 1 : all.size() - 1)) % all.size()];
}

Control* Focus::_nearest(Side side) const {
    const Vec2 way = side == Side::LEFT    ? Vec2(-1, 0)
                     : side == Side::RIGHT ? Vec2(1, 0)
                     : side == Side::TOP   ? Vec2(0, -1)
                                           : Vec2(0, 1);
    const int axis = way.x != 0 ? 0 : 1;
    const Rect start = seen_on_window(*_control, *_control);
    Control* nearest = nullptr;
    std::tuple least(true, true, INFINITY);
    reach_of(*_control)->for_each<Control>([&](Control& control) {
        if (_control == &control || !control.may_take_focus()) return;
        const Rect there = seen_on_window(control, *_control);
        const Vec2 between = there.center() - start.center();
        const Vec2 gap = glm::max(glm::abs(between) - (start.size + there.size) * 0.5f, Vec2(0));
        const float ahead = between[axis] * way[axis], aside = gap[1 - axis];
        if (ahead <= 1 || ahead < there.size[axis] * 0.5f || aside > ahead * 3) return;
        // What lies straight ahead is meant, however far. Of several such it is one that can be seen, and of
        // these the one that begins at the same edge.
        const float shift = std::abs(there.position[1 - axis] - start.position[1 - axis]);
        const std::tuple distance(aside > 0, there.is_empty(), gap[axis] + aside * 2 + shift * 0.1f);
        if (distance < least) {
            least = distance;
            nearest = &control;
        }
    });
    for (Control* above = nearest; above && !_control->is_inside(*above); above = control_above(*above))
        if (above->entrance()) return above->entrance();
    return nearest;
}

// ---- Keys

void Focus::take_up(InputEvent& event) {
    const auto leads = [&](const auto& action) { return event.presses(action.first); };
    if (!_let_go || !reach_of(*_let_go)->keeps_focus() || std::ranges::none_of(ACTIONS, leads)) return;
    _let_go->grab_focus();
    event.handled = bool(_control);
}

void Focus::repeat_while_held(const InputEvent& event) {
    using Type = InputEvent::Type;
    if (event.type != Type::CONTROLLER_BUTTON && event.type != Type::CONTROLLER_AXIS) return;
    const auto leads = [&](const auto& action) { return event.presses(action.first, true); };
    const auto action = std::ranges::find_if(ACTIONS, leads);
    if (action == std::end(ACTIONS)) return;
    _repeating.stop();
    // Faster and faster, for long lists.
    _repeats = event.repeated ? _repeats + 1 : 0;
    const double wait =
        _repeats == 0 ? FIRST_REPEAT : std::max(NEXT_REPEAT * std::pow(FASTER, _repeats - 1), LEAST_REPEAT);
    _repeating = _instance.root().after(wait, [this, event, name = action->first] {
        if (!_control || !_instance.input().is_pressed(name)) return;
        InputEvent again = event;
        again.handled = false;
        again.repeated = true;
        again.actions = {{name, true, true}};
        _instance.interface().take_key(again);
    });
}

void Focus::follow(InputEvent& event) {
    for (const auto& [action, side] : ACTIONS) {
        if (!event.presses(action, true)) continue;
        // An arrow that leads nowhere still belongs to the interface while something has the focus.
        _move(side);
        event.handled = true;
        return;
    }
}
