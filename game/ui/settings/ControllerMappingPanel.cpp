/*
 * Lists the controller roles with their bindings and lets the player set one of them, or all in
 * turn, by using the controller. A capture has two phases: first all inputs must rest for a while,
 * then the next fitting one is taken. _capturing_role is empty when nothing is awaited,
 * _neutral_elapsed has a value during the first phase, and _auto_map_index has one while all roles
 * are being mapped. Inputs arrive through the manager's signal or from on_frame and meet in _try,
 * which stores a binding or moves on to the next role. setup must come before open_panel, which
 * otherwise does nothing.
 */
#include "game/ui/settings/ControllerMappingPanel.h"

#include "engine/core/Text.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/Rows.h"
#include "engine/interface/ScrollArea.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/ui/InputOrder.h"
#include "game/ui/UtilityPageStyle.h"

using Roles = ControllerRoles;

namespace {

// Both halves of an axis may serve as two triggers.
bool collide(std::string_view role, const ControllerBinding& binding, std::string_view other_role,
             const ControllerBinding& other) {
    if (!binding.shares_input(other)) return false;
    const auto is_trigger = [](std::string_view id) { return id == Roles::ROLE_LT || id == Roles::ROLE_RT; };
    // Two triggers on one axis with directions 1 and -1 give -1 and get along; both on the same
    // half give 1 and collide. If either role is no trigger, sharing the input is enough.
    return !is_trigger(role) || !is_trigger(other_role) || binding.direction * other.direction >= 0;
}

// The first other role that is bound to the same; empty when there is none.
std::string_view conflict_of(std::string_view role, const ControllerBindings& bindings) {
    // A role without an entry is compared as an empty ControllerBinding.
    const auto binding_of = [&](std::string_view id) {
        const auto found = bindings.find(id);
        return found == bindings.end() ? ControllerBinding() : found->second;
    };
    for (const std::string_view other : Roles::ROLE_ORDER)
        if (other != role && collide(role, binding_of(role), other, binding_of(other))) return other;
    return {};
}

void show_danger(Button& button) {
    constexpr float DIFFERENCE = 0.12f;
    constexpr Color DANGER = UIPalette::OCEAN_DANGER;
    // Starts from the button's present styles and replaces the fills alone, so it has to run after
    // the ordinary style was applied.
    ButtonStyles styles = button.styles();
    styles.normal.box.fill = DANGER;
    styles.hover.box.fill = styles.focus.box.fill = DANGER.lightened(DIFFERENCE);
    styles.pressed.box.fill = DANGER.darkened(DIFFERENCE);
    button.set_styles(styles);
}

} // namespace

void ControllerMappingPanel::on_ready() {
    when_pressed("AutoMapButton", [this] { _begin_auto_map(); });
    when_pressed("RestoreDefaultsButton", [this] {
        // Without a manager this counts as a failure and is reported as one.
        const bool is_restored = _mapping_manager && _mapping_manager->reset_active_profile();
        _say(is_restored ? "restored the project controller defaults"
                         : "could not restore controller defaults");
        _refresh_rows();
    });
    when_pressed("DoneButton", [this] { close_panel(); });
    require<Rows>("RoleList").pressed.connect(this, [this](const std::string& role, Button&) {
        _begin_capture(role);
    });
    set_first_input_enabled(true, InputOrder::SCREEN);
    set_visible(false);
}

void ControllerMappingPanel::setup(ControllerMappingManager& mapping_manager) {
    _mapping_manager = &mapping_manager;
    mapping_manager.active_controller_changed.connect(this, [this](const std::string&) {
        // The capture was tied to the device that was active when it began, so it cannot go on
        // with another.
        if (is_capturing()) _end_capture();
        _refresh_rows();
    });
    mapping_manager.active_profile_changed.connect(this, &ControllerMappingPanel::_refresh_rows);
    mapping_manager.controller_input_observed.connect(this, &ControllerMappingPanel::_observe);
    _refresh_rows();
}

// ---- Opening and closing

void ControllerMappingPanel::open_panel() {
    if (!_mapping_manager) return;
    // Clears what an earlier visit left, its message included.
    _end_capture();
    _mapping_manager->recalibrate_active_device();
    set_visible(true);
    set_frame_enabled(true);
    _refresh_rows();
    require<Button>("AutoMapButton").grab_focus();
}

void ControllerMappingPanel::close_panel() {
    // Ended first, or _observe would go on swallowing controller inputs behind the closed panel.
    _end_capture();
    set_frame_enabled(false);
    set_visible(false);
    closed.emit();
}

void ControllerMappingPanel::request_back() {
    // Going back takes two steps during a capture: the first gives up the capture, the second
    // closes the panel.
    if (is_capturing()) return _end_capture();
    if (is_open()) close_panel();
}

// ---- What it shows

void ControllerMappingPanel::_say(const std::string& message) {
    require<Label>("Progress").set_text(message);
    // An empty message hides the whole card and not just its text.
    require<Control>("ProgressCard").set_visible(!message.empty());
}

void ControllerMappingPanel::_refresh_rows() {
    if (!_mapping_manager) return;
    require<Label>("ControllerName").set_text(_mapping_manager->get_active_controller_name());
    const ControllerBindings& bindings = _mapping_manager->get_active_bindings();
    // The role is the key of its row, which comes back when the row is pressed and tells
    // _begin_capture what to ask for. _refresh_buttons relies on the rows standing in ROLE_ORDER.
    require<Rows>("RoleList")
        .show<Panel>(
            Roles::ROLE_ORDER, [](std::string_view role) { return role; },
            [&](std::string_view role, Panel& row) {
                const std::string label = Roles::get_role_label(role);
                const std::string_view conflict = conflict_of(role, bindings);
                set_texts(row, {{"Role", label}, {"Binding", _mapping_manager->get_binding_label(role)}});
                auto& button = row.require<Button>("Binding");
                // Applied at each refresh, so that a button whose conflict is gone loses the
                // danger colour too.
                UtilityPageStyle::apply_ocean_button(button, {10, 4});
                if (!conflict.empty()) show_danger(button);
                button.set_tooltip(conflict.empty()
                                       ? "change " + label
                                       : "warning: also assigned to " + Roles::get_role_label(conflict));
            });
    // Rows may be new or freshly styled, so their disabled state and the mark of the awaited one
    // are set again.
    _refresh_buttons();
}

// Locks whatever could start something else during a capture. The done button is not among them,
// so the panel can still be left.
void ControllerMappingPanel::_refresh_buttons() {
    const bool is_waiting = !_capturing_role.empty();
    require<Button>("AutoMapButton").set_disabled(is_waiting);
    require<Button>("RestoreDefaultsButton")
        .set_disabled(is_waiting || !_mapping_manager || !_mapping_manager->has_custom_mapping());
    // The stick that is awaited moves nothing.
    require<ScrollArea>("RoleScroll").set_scrolling_enabled(!is_waiting);
    size_t i = 0;
    for (Node* child : require<Rows>("RoleList").children()) {
        auto& row = dynamic_cast<Panel&>(*child);
        // Row and role are matched by position alone. With nothing awaited _capturing_role is
        // empty and no row is marked.
        const bool is_next = Roles::ROLE_ORDER[i++] == _capturing_role;
        row.require<Button>("Binding").set_disabled(is_waiting);
        row.set_style(is_next ? Style::flat(UIPalette::OCEAN_SELECTED, 8) : Style());
        // The list cannot be scrolled by hand now, so the awaited row is brought into view here.
        if (is_next) require<ScrollArea>("RoleScroll").show(row);
    }
}

// ---- Asking for an input

void ControllerMappingPanel::_begin_auto_map() {
    if (!_mapping_manager) return;
    _auto_map_draft.clear();
    _auto_map_index = 0;
    _capture_device_id = _mapping_manager->get_active_device_id();
    // The button that was just pressed is about to be disabled, so the focus moves to one that
    // stays usable.
    require<Button>("DoneButton").grab_focus();
    _begin_step(Roles::ROLE_ORDER[0]);
}

void ControllerMappingPanel::_begin_capture(std::string_view role) {
    if (!_mapping_manager) return;
    // Without an index _try stores the single binding at once, and _prompt names the role instead
    // of a step.
    _auto_map_index.reset();
    _capture_device_id = _mapping_manager->get_active_device_id();
    _begin_step(role);
}

void ControllerMappingPanel::_begin_step(std::string_view role) {
    _capturing_role = role;
    // Zero is a value here and not the same as none: it starts the phase of waiting for rest.
    // Without that phase, the press that ended one step would be taken for the next role as well.
    _neutral_elapsed = 0;
    _refresh_buttons();
    _say("release all controller inputs");
}

// Returns to the idle state from either phase and does no harm when already idle. A draft not yet
// handed over is lost, so a cancelled auto map leaves the stored bindings as they were.
void ControllerMappingPanel::_end_capture(const std::string& message) {
    _capturing_role.clear();
    _neutral_elapsed.reset();
    _auto_map_index.reset();
    _auto_map_draft.clear();
    _refresh_buttons();
    _say(message);
}

std::string ControllerMappingPanel::_prompt() const {
    if (_auto_map_index)
        return format("step %d of %d: %s", *_auto_map_index + 1, std::size(Roles::ROLE_ORDER),
                      Roles::get_role_prompt(_capturing_role));
    const char* request = Roles::role_expects_axis(_capturing_role) ? "move any controller axis"
                          : Roles::role_accepts_axis(_capturing_role)
                              ? "press any button or move any controller axis"
                              : "press any controller button";
    return format("%s for %s", request, Roles::get_role_label(_capturing_role));
}

void ControllerMappingPanel::on_frame(double seconds) {
    if (!is_capturing()) return;
    // A notice over it wants an answer, which would be taken for the awaited input.
    const Control* focused = interface().focused();
    // No focus at all is fine; only a focus outside the panel cancels.
    if (focused && !focused->is_inside(*this)) return _end_capture("controller mapping cancelled");
    if (!_neutral_elapsed) {
        // One that was pressed while nobody listened.
        const int button = _mapping_manager->get_pressed_capture_button(_capture_device_id);
        // Sent through _try as if it had just been pressed, so it is tested and stored like any
        // other input.
        if (button >= 0) _try(InputEvent::controller_press(_capture_device_id, button));
        return;
    }
    const bool is_neutral = _mapping_manager->are_capture_inputs_neutral(_capture_device_id);
    *_neutral_elapsed = is_neutral ? *_neutral_elapsed + seconds : 0;
    // The rest must be unbroken, since a single frame with an input in use sets the count back to
    // 0.
    if (*_neutral_elapsed < CAPTURE_NEUTRAL_SECONDS) return;
    // From here on _observe hands inputs to _try, so the prompt is shown at the same moment.
    _neutral_elapsed.reset();
    _say(_prompt());
}

// ---- And getting one

void ControllerMappingPanel::on_first_input(InputEvent& event) {
    // A key held down repeats, and those repeats must not cancel a capture that has just begun.
    if (!is_capturing() || event.key != Key::ESCAPE || !event.pressed || event.repeated) return;
    event.handled = true;
    _end_capture("controller mapping cancelled");
}

void ControllerMappingPanel::_observe(InputEvent& event) {
    if (!is_capturing()) return;
    event.handled = true; // it means nothing else now
    // Tested after the event is marked handled, so during a capture other controllers are silenced
    // too but cannot supply the binding.
    if (event.device != _capture_device_id) return;
    const bool is_press = event.type == InputEvent::Type::CONTROLLER_AXIS || event.pressed;
    // The button now bound to ROLE_B cancels in both phases, except when ROLE_B itself is being
    // asked for; then it may be chosen again.
    if (is_press && _capturing_role != Roles::ROLE_B &&
        _mapping_manager->event_matches_role(event, Roles::ROLE_B))
        return _end_capture("controller mapping cancelled");
    if (!_neutral_elapsed) _try(event);
}

void ControllerMappingPanel::_try(const InputEvent& event) {
    const std::string role = _capturing_role;
    const ControllerBinding binding = _mapping_manager->binding_from_event(role, event);
    // An input that does not fit the role is passed over in silence, and the capture keeps
    // listening.
    if (!Roles::validate_binding(role, binding)) return;
    if (!_auto_map_index) {
        const bool is_stored = _mapping_manager->set_binding(role, binding);
        _end_capture(is_stored ? "updated " + Roles::get_role_label(role)
                               : "could not save that controller input");
        return _refresh_rows();
    }
    _auto_map_draft[role] = binding;
    // The index is raised before the test: after the first role it is 1 and the second is asked
    // for. After the last one it equals the number of roles, and the draft is complete.
    if (++*_auto_map_index < std::size(Roles::ROLE_ORDER))
        return _begin_step(Roles::ROLE_ORDER[*_auto_map_index]);
    // All bindings are handed over in one go, and before _end_capture, which empties the draft.
    const bool is_stored = _mapping_manager->replace_active_bindings(_auto_map_draft);
    _end_capture(is_stored ? "controller mapped successfully" : "could not save the controller mapping");
    _refresh_rows();
}
