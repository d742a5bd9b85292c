/*
 * Keeps one controller active and ties the game's actions to it. Input events go through _observe,
 * which may hand the active place to another device; _set_active_controller then works out the
 * profile key, and _apply_active_profile turns the profile under that key, or the defaults, into
 * bindings of the input system. Changes to a mapping pass through _store, which writes the file
 * before it applies anything. What counts as movement of an axis is measured from its sampled rest
 * in _axis_rest_by_device, shared by activation, capture and the defaults. The default controller
 * bindings must be collected in on_ready before the first profile is applied.
 */
#include "game/settings/ControllerMappingManager.h"

#include "engine/core/Instance.h"
#include "engine/core/Json.h"

namespace {

using Roles = ControllerRoles;
using Kind = ControllerBinding::Kind;
using Type = InputEvent::Type;

// Must equal the number in the file exactly; load_profiles drops the mappings of a file with
// another one.
constexpr int FORMAT_VERSION = 1;
constexpr size_t MAX_PROFILE_BYTES = 1 << 20;

constexpr double ACTIVE_DEVICE_AXIS_THRESHOLD = 0.35; // from rest, to become the active controller
constexpr double CAPTURE_AXIS_THRESHOLD = 0.55;       // from rest, to be bound
// Well below CAPTURE_AXIS_THRESHOLD, so that an axis which has just been bound has to come most of
// the way back before it counts as let go. With a rest of 0, 0.55 is enough to bind, and 0.3 or
// less is neutral again.
constexpr double CAPTURE_AXIS_RELEASE_THRESHOLD = 0.3;
constexpr double MATCH_STRENGTH = 0.5;
// An axis whose rest lies at the very end it was bound towards has no way to go. Below this span
// strength_at answers 0 instead of dividing by almost nothing.
constexpr double SMALLEST_SPAN = 0.001;

// The key has to stay "name:" followed by NO_NAME, because _set_active_controller builds it from
// the name in that way and later compares the result with this constant.
constexpr std::string_view NO_NAME = "controller", NO_CONTROLLER_KEY = "name:controller";
// Compared as a whole and with case, after blanks around the controller's name are cut off.
constexpr std::string_view MUOS_CONTROLLER_NAMES[] = {"muOS-Keys", "Deeplay-keys"};
// Becomes part of the profile key. With a new value here, profiles saved under the old key are no
// longer found, and such a controller starts from the defaults again.
constexpr std::string_view MUOS_MAPPING_REVISION = "muos-v3";
// What was mapped while such pads had other numbers for their buttons would now press the wrong ones.
constexpr std::string_view GUESSED_BUTTONS_REVISION = "guessed-v1";
// The part of an SDL controller mapping that follows the guid and the name: b is a button, a an
// axis, and h a hat with the bit of its direction, so h0.8 is bit 8 of hat 0. The pieces join
// without a separator, so "start:" and "b10," make one entry, and each entry needs its own comma.
constexpr std::string_view MUOS_MAPPING_BINDINGS =
    "a:b4,b:b3,x:b5,y:b6,leftshoulder:b7,rightshoulder:b8,lefttrigger:b13,righttrigger:b14,guide:b11,start:"
    "b10,back:b9,"
    "dpup:h0.1,dpleft:h0.8,dpright:h0.2,dpdown:h0.4,leftx:a0,lefty:a1,leftstick:b12,rightx:a2,righty:a3,"
    "rightstick:b15,"
    "platform:Linux,";

// The actions that follow the active controller, and the role that drives each. A stick's role drives two:
// one towards its negative end (left, up) and one away from it.
struct ManagedAction {
    std::string_view action, role;
    // With 0 the action is bound to a button alone; a role that sits on an axis then adds nothing
    // to it.
    int sign = 0;
    // A second role that drives the same action, so that menus follow the d-pad as well as the
    // stick.
    std::string_view button_role = "";
};
// For these actions _apply_active_profile replaces the controller bindings whenever it runs. An
// action that is not listed keeps whatever the input system has for it.
constexpr ManagedAction MANAGED_ACTIONS[] = {
    {"jump", Roles::ROLE_A},
    {"ui_accept", Roles::ROLE_A},
    {"ui_cancel", Roles::ROLE_B},
    {"open_backpack", Roles::ROLE_X},
    {"interact", Roles::ROLE_Y},
    {"focus_gameplay", Roles::ROLE_LB},
    {"fish_primary", Roles::ROLE_RB},
    {"open_chat", Roles::ROLE_SELECT},
    {"open_system_menu", Roles::ROLE_START},
    {"sprint", Roles::ROLE_LEFT_STICK_CLICK},
    {"open_emotes", Roles::ROLE_DPAD_UP},
    {"open_quick_actions", Roles::ROLE_DPAD_DOWN},
    {"hotbar_previous", Roles::ROLE_DPAD_LEFT},
    {"hotbar_next", Roles::ROLE_DPAD_RIGHT},
    {"move_left", Roles::ROLE_LEFT_STICK_X, -1},
    {"move_right", Roles::ROLE_LEFT_STICK_X, 1},
    {"move_forward", Roles::ROLE_LEFT_STICK_Y, -1},
    {"move_backward", Roles::ROLE_LEFT_STICK_Y, 1},
    {"ui_left", Roles::ROLE_LEFT_STICK_X, -1, Roles::ROLE_DPAD_LEFT},
    {"ui_right", Roles::ROLE_LEFT_STICK_X, 1, Roles::ROLE_DPAD_RIGHT},
    {"ui_up", Roles::ROLE_LEFT_STICK_Y, -1, Roles::ROLE_DPAD_UP},
    {"ui_down", Roles::ROLE_LEFT_STICK_Y, 1, Roles::ROLE_DPAD_DOWN},
};

bool is_from_controller(Type type) {
    return type == Type::CONTROLLER_BUTTON || type == Type::CONTROLLER_AXIS;
}

// A role that is missing or of an unknown kind is left out rather than filled with a default.
// are_complete then sees the gap, and the whole profile is refused.
ControllerBindings read_bindings(const Value& values) {
    ControllerBindings bindings;
    for (const std::string_view role : Roles::ROLE_ORDER) {
        const ControllerBinding binding = ControllerBinding::from_value(values[role]);
        if (binding.kind != Kind::NONE) bindings.emplace(role, binding);
    }
    return bindings;
}

// Needs an entry for every role in ROLE_ORDER, since the result of find is used unchecked. Callers
// pass either the complete active bindings or a set that are_complete has accepted.
Dictionary write_bindings(const ControllerBindings& bindings) {
    Dictionary values;
    for (const std::string_view role : Roles::ROLE_ORDER)
        values.set(role, bindings.find(role)->second.to_value());
    return values;
}

bool are_complete(const ControllerBindings& bindings) {
    return std::ranges::all_of(Roles::ROLE_ORDER, [&](std::string_view role) {
        const auto found = bindings.find(role);
        return found != bindings.end() && Roles::validate_binding(role, found->second);
    });
}

// How far an axis has gone the way it was bound, of the way from its rest to its end.
double strength_at(const ControllerBinding& binding, double value) {
    // The way from rest to the bound end, which differs from axis to axis. A trigger that rests at
    // -1 and is bound towards 1 has a span of 2, so a value of 0 gives (0 + 1) * 1 / 2 = 0.5. A
    // stick with rest 0.2 has a span of 0.8, and 0.6 also gives 0.5. Movement the other way comes
    // out negative and is clamped to 0.
    const double span = std::abs(binding.direction - binding.rest);
    if (span <= SMALLEST_SPAN) return 0;
    return std::clamp((value - binding.rest) * binding.direction / span, 0.0, 1.0);
}

} // namespace

// The order matters. The default events are copied while the input system still holds its own
// bindings, because the refresh at the end overwrites them. The profiles must be loaded before
// that refresh too, as it picks the mapping to apply. The loop runs over a copy of the
// controllers, so a listener that answers the layout signal can't disturb it.
void ControllerMappingManager::on_ready() {
    Input& input = _input();
    input.arrived.connect(this, &ControllerMappingManager::_observe);
    input.controller_connected.connect(this, &ControllerMappingManager::_connection_changed);
    for (const Input::Controller& controller : std::vector(input.controllers())) {
        _install_known_controller_mapping(controller);
        _sample(controller.id);
    }
    for (const ManagedAction& managed : MANAGED_ACTIONS) {
        std::vector<Input::Binding> bindings = input.bindings(managed.action);
        // Keys and mouse bindings are dropped from the copy: _bind_controller never removes them,
        // so they need no restoring.
        std::erase_if(bindings,
                      [](const Input::Binding& binding) { return !is_from_controller(binding.type); });
        _default_joy_events.emplace(managed.action, std::move(bindings));
    }
    load_profiles();
    _refresh_active_controller();
}

Input& ControllerMappingManager::_input() const { return instance().input(); }

// The pointer leads into the input system's own list, so use it at once and don't keep it across
// anything that may change the list.
const Input::Controller* ControllerMappingManager::_connected(int device_id) const {
    const std::vector<Input::Controller>& controllers = _input().controllers();
    const auto found = std::ranges::find(controllers, device_id, &Input::Controller::id);
    return found == controllers.end() ? nullptr : &*found;
}

// ---- The active controller

void ControllerMappingManager::_observe(InputEvent& event) {
    if (!is_from_controller(event.type)) return;
    // _claims_device comes before the check of _is_active_kept on purpose: it also samples the
    // rest of a device not seen before, and that should happen even while the active one is kept.
    const bool claims =
        event.type == Type::CONTROLLER_BUTTON ? event.pressed : _claims_device(event) && !_is_active_kept;
    if (claims && event.device != _active_device_id && _connected(event.device))
        _set_active_controller(event.device);
    // Sent after a possible change of the active controller, so listeners that ask for the active
    // device already get the one this event came from.
    controller_input_observed.emit(event);
}

// The first axis event of an unsampled device only records where its axes stand. Otherwise a
// trigger that rests at -1 would look like a movement of 1 from a rest of 0 and take over
// untouched.
bool ControllerMappingManager::_claims_device(const InputEvent& event) {
    if (!_axis_rest_by_device.contains(event.device)) {
        _sample(event.device);
        return false;
    }
    return std::abs(event.value - _rest_of(event.device, event.number)) >= ACTIVE_DEVICE_AXIS_THRESHOLD;
}

// Also runs when the device stays the same, since its name or guid may have changed or it may have
// gone. Without a controller the id is 0, the name NO_NAME and the key NO_CONTROLLER_KEY, so a
// mapping can be stored even then.
void ControllerMappingManager::_set_active_controller(int device_id) {
    const auto before = std::tuple(_active_device_id, _active_controller_name, _active_profile_key);
    _active_device_id = std::max(device_id, 0);
    const Input::Controller* controller = _connected(_active_device_id);
    const std::string guid = controller ? Text::trim(controller->guid) : "";
    const std::string name = controller ? Text::trim(controller->name) : "";
    _active_controller_name = name.empty() ? NO_NAME : name;
    // The guid is preferred to the name, and a revision is added where the button numbers depend
    // on a layout supplied by the game or guessed. A guid of "abc" gives "abc:muos-v3" for a muOS
    // name, "abc:guessed-v1" for guessed buttons and plain "abc" otherwise.
    _active_profile_key = guid.empty() ? "name:" + _active_controller_name
                          : is_muos_controller_name(_active_controller_name)
                              ? format("%s:%s", guid, MUOS_MAPPING_REVISION)
                          : controller->are_buttons_guessed ? format("%s:%s", guid, GUESSED_BUTTONS_REVISION)
                                                            : guid;

    // What was mapped before any controller could be told from others belongs to the first that can.
    if (std::get<2>(before) == NO_CONTROLLER_KEY && _profiles.has(NO_CONTROLLER_KEY) &&
        !has_custom_mapping()) {
        // Moved, not copied, so that a second controller doesn't inherit it as well. This happens
        // only on the step away from NO_CONTROLLER_KEY, and not when the new key has a profile of
        // its own, which would be overwritten.
        Value profile = std::as_const(_profiles)[NO_CONTROLLER_KEY];
        _profiles.erase(NO_CONTROLLER_KEY);
        _profiles.set(_active_profile_key, std::move(profile));
        _save_profiles();
    }
    // Rest positions come first because the defaults for an unknown layout are built from them.
    // The signal comes last, so that its listeners find the new bindings in place.
    _sample(_active_device_id);
    _apply_active_profile();
    if (before != std::tuple(_active_device_id, _active_controller_name, _active_profile_key))
        active_controller_changed.emit(_active_controller_name);
}

// Stays with the active device as long as it is connected, else takes the first in the list, or 0
// when the list is empty.
void ControllerMappingManager::_refresh_active_controller() {
    const std::vector<Input::Controller>& controllers = _input().controllers();
    const int first = controllers.empty() ? 0 : controllers.front().id;
    _set_active_controller(_connected(_active_device_id) ? _active_device_id : first);
}

// The rest is forgotten both on connecting and on disconnecting, because another controller may
// get the same id. A new one is sampled again a little later, replacing what
// _refresh_active_controller may read right now.
void ControllerMappingManager::_connection_changed(int device_id, bool is_connected) {
    _axis_rest_by_device.erase(device_id);
    if (const Input::Controller* controller = is_connected ? _connected(device_id) : nullptr) {
        // Passes a copy, which stays valid even if a listener of the layout signal causes the list
        // of controllers to change.
        _install_known_controller_mapping(Input::Controller(*controller));
        later([this, device_id] { _recalibrate_device(device_id); });
    }
    _refresh_active_controller();
}

// ---- Handhelds

std::string ControllerMappingManager::build_muos_controller_mapping(std::string_view guid,
                                                                    std::string_view controller_name) {
    return format("%s,%s,%s", Text::trim(guid), Text::trim(controller_name), MUOS_MAPPING_BINDINGS);
}

bool ControllerMappingManager::is_muos_controller_name(std::string_view controller_name) {
    return std::ranges::find(MUOS_CONTROLLER_NAMES, Text::trim(controller_name)) !=
           std::end(MUOS_CONTROLLER_NAMES);
}

// A layout the platform already knows is left alone, even for a muOS name.
bool ControllerMappingManager::should_install_muos_compatibility_mapping(std::string_view controller_name,
                                                                         bool is_known) {
    return !is_known && is_muos_controller_name(controller_name);
}

void ControllerMappingManager::_install_known_controller_mapping(const Input::Controller& controller) {
    if (!should_install_muos_compatibility_mapping(controller.name, controller.is_layout_known)) return;
    const std::string guid = Text::trim(controller.guid);
    if (guid.empty() ||
        std::ranges::find(_installed_compatibility_guids, guid) != _installed_compatibility_guids.end())
        return;
    // Noted before the signal goes out, so that a connection change set off by it finds the guid
    // here and doesn't send the same layout again.
    _installed_compatibility_guids.push_back(guid);
    _input().controller_layout_found.emit(build_muos_controller_mapping(guid, controller.name));
}

// ---- Where axes rest

void ControllerMappingManager::_sample(int device_id) {
    if (_axis_rest_by_device.contains(device_id)) return;
    std::array<double, AXES>& rest = _axis_rest_by_device[device_id];
    for (int axis = 0; axis < AXES; ++axis) rest[size_t(axis)] = _input().axis(device_id, axis);
}

void ControllerMappingManager::_recalibrate_device(int device_id) {
    _axis_rest_by_device.erase(device_id);
    // Device 0 is sampled even without any controller, as it is the active id in that case. Any
    // other id that is not connected stays without an entry.
    if (_connected(device_id) || (device_id == 0 && _input().controllers().empty())) _sample(device_id);
}

// Samples on demand, so the first question about a device takes its present position for the rest.
// An axis outside the array rests at 0.
double ControllerMappingManager::_rest_of(int device_id, int axis) {
    _sample(device_id);
    return axis >= 0 && axis < AXES ? _axis_rest_by_device[device_id][size_t(axis)] : 0;
}

// ---- Roles

ControllerBinding ControllerMappingManager::get_binding(std::string_view role) const {
    const auto found = _active_bindings.find(role);
    return found == _active_bindings.end() ? ControllerBinding() : found->second;
}

// On a controller that nobody knows, only its player can tell which of the four for the right thumb is which.
ControllerBinding ControllerMappingManager::_as_labelled(std::string_view role) const {
    const ControllerBinding binding = get_binding(role);
    const Input::Controller* controller = _connected(_active_device_id);
    // The names are in doubt only for the numbers 0 to 3 of an unknown layout. If the player put
    // ROLE_A on button 1, each role on that button is shown as the default of ROLE_A, button 0,
    // and so reads "A".
    if (!controller || controller->is_layout_known || binding.number > 3) return binding;
    for (const std::string_view shown : {ROLE_A, ROLE_B, ROLE_X, ROLE_Y})
        if (binding.shares_input(get_binding(shown))) return default_bindings().find(shown)->second;
    return binding;
}

ControllerBinding ControllerMappingManager::_binding_in_use(std::string_view role) const {
    const ControllerBinding binding = get_binding(role);
    // A role that shares its input with one of these gets no binding at all. Two of these three on
    // one input would silence each other, which is why _separate_menu_roles runs on a loaded
    // profile and set_binding swaps.
    for (const std::string_view other : {ROLE_A, ROLE_B, ROLE_START})
        if (other != role && binding.shares_input(get_binding(other))) return {};
    return binding;
}

double ControllerMappingManager::get_role_strength(std::string_view role) const {
    const ControllerBinding binding = _binding_in_use(role);
    if (binding.kind == Kind::BUTTON) return _input().is_held(_active_device_id, binding.number) ? 1 : 0;
    return binding.kind == Kind::AXIS ? strength_at(binding, _input().axis(_active_device_id, binding.number))
                                      : 0;
}

// Roles of sticks are bound towards their negative end, so strength that way counts as minus. With
// direction -1, rest 0 and a value of -1, toward is 1, the opposite strength is 0 and the result
// is -1. Bound with direction 1 on a reversed axis, a value of 1 gives -1 too. Each side has its
// own span, so both reach full strength even if the rest is off centre.
double ControllerMappingManager::get_role_axis(std::string_view role) const {
    ControllerBinding binding = get_binding(role);
    if (binding.kind != Kind::AXIS) return 0;
    const double value = _input().axis(_active_device_id, binding.number);
    const double toward = strength_at(binding, value);
    binding.direction = -binding.direction;
    return strength_at(binding, value) - toward;
}

bool ControllerMappingManager::event_uses_role(const InputEvent& event, std::string_view role) const {
    const ControllerBinding binding = _binding_in_use(role);
    const Type type = binding.kind == Kind::AXIS ? Type::CONTROLLER_AXIS : Type::CONTROLLER_BUTTON;
    return binding.kind != Kind::NONE && event.type == type && event.device == _active_device_id &&
           event.number == binding.number;
}

// For a button, its release matches as well as its press; a caller that cares has to look at the
// event's pressed.
bool ControllerMappingManager::event_matches_role(const InputEvent& event, std::string_view role) const {
    return event_uses_role(event, role) && (event.type == Type::CONTROLLER_BUTTON ||
                                            strength_at(get_binding(role), event.value) >= MATCH_STRENGTH);
}

// ---- Asking for a binding

ControllerBinding ControllerMappingManager::binding_from_event(std::string_view role,
                                                               const InputEvent& event) {
    // A button's release falls through to the check for an axis event below and binds nothing.
    const bool is_press = event.type == Type::CONTROLLER_BUTTON && event.pressed;
    if (is_press)
        return role_expects_axis(role) ? ControllerBinding() : ControllerBinding::button(event.number);
    if (event.type != Type::CONTROLLER_AXIS || !role_accepts_axis(role)) return {};
    // Measured from the rest and stored with it. A trigger resting at -1 that reaches -0.4 has
    // travelled 0.6, which binds it with direction 1 and rest -1. A stick resting at 0.1 that
    // reaches 0.6 has travelled 0.5 and is still too weak.
    const double rest = _rest_of(event.device, event.number), travel = event.value - rest;
    if (std::abs(travel) < CAPTURE_AXIS_THRESHOLD) return {};
    return ControllerBinding::axis(event.number, travel > 0 ? 1 : -1, rest);
}

// Looks at the whole device, not just the input that was bound last, so one held button or one
// axis more than 0.3 from its rest is enough to answer false.
bool ControllerMappingManager::are_capture_inputs_neutral(int device_id) {
    const int device = device_id == ACTIVE_DEVICE ? _active_device_id : device_id;
    if (get_pressed_capture_button(device) >= 0) return false;
    for (int axis = 0; axis < AXES; ++axis)
        if (std::abs(_input().axis(device, axis) - _rest_of(device, axis)) > CAPTURE_AXIS_RELEASE_THRESHOLD)
            return false;
    return true;
}

int ControllerMappingManager::get_pressed_capture_button(int device_id) const {
    const int device = device_id == ACTIVE_DEVICE ? _active_device_id : device_id;
    for (int button = 0; button < BUTTONS; ++button)
        if (_input().is_held(device, button)) return button;
    return -1;
}

// ---- The mapping of the active controller

// On a controller that nobody knows, what plays the right stick may be a throttle, which rests anywhere.
ControllerBindings ControllerMappingManager::_default_bindings_here() {
    ControllerBindings bindings = default_bindings();
    const Input::Controller* controller = _connected(_active_device_id);
    // Axes take the rest that was measured instead of the one in the table. Otherwise a throttle
    // standing at 0.7 would read as a role pressed to 0.7.
    if (controller && !controller->is_layout_known)
        for (auto& [role, binding] : bindings)
            if (binding.kind == Kind::AXIS) binding.rest = _rest_of(_active_device_id, binding.number);
    return bindings;
}

// The later of two that share an input gets its default back, or another one's that is free.
void ControllerMappingManager::_separate_menu_roles(ControllerBindings& bindings) {
    const ControllerBindings defaults = _default_bindings_here();
    const auto is_free = [&](const ControllerBinding& binding, std::string_view role) {
        return validate_binding(role, binding) &&
               std::ranges::none_of(MENU_ROLES, [&](std::string_view other) {
                   return other != role && binding.shares_input(bindings.find(other)->second);
               });
    };
    for (size_t i = std::size(MENU_ROLES); i-- > 0;) {
        const std::string_view role = MENU_ROLES[i];
        ControllerBinding& binding = bindings.find(role)->second;
        if (is_free(binding, role)) continue;
        binding = defaults.find(role)->second;
        // Stops changing the binding as soon as it is free: the test comes before each assignment,
        // so the remaining rounds do nothing. For example, if the role's own default is taken by
        // another menu role, the defaults of the list are tried in order.
        for (const std::string_view other : MENU_ROLES)
            if (!is_free(binding, role)) binding = defaults.find(other)->second;
    }
}

void ControllerMappingManager::_apply_active_profile() {
    _active_bindings = _default_bindings_here();
    if (has_custom_mapping()) {
        _active_bindings = read_bindings(std::as_const(_profiles)[_active_profile_key]["bindings"]);
        // Changes the bindings in memory, not the stored profile. They reach the file with the
        // next set_binding, which starts from the active ones.
        _separate_menu_roles(_active_bindings);
    }
    for (const ManagedAction& managed : MANAGED_ACTIONS) {
        const std::string action(managed.action);
        std::vector<Input::Binding> wanted;
        const auto add = [&](std::string_view role) {
            const ControllerBinding binding = _binding_in_use(role);
            if (managed.sign != 0 && binding.kind == Kind::AXIS)
                wanted.push_back({.type = Type::CONTROLLER_AXIS,
                                  .number = binding.number,
                                  .direction = -managed.sign * binding.direction});
            if (binding.kind == Kind::BUTTON)
                wanted.push_back({.type = Type::CONTROLLER_BUTTON, .number = binding.number});
        };
        if (has_custom_mapping()) {
            add(managed.role);
            if (!managed.button_role.empty()) add(managed.button_role);
        } else {
            // Without a profile the actions get the input system's own events back, not ones
            // derived from the roles.
            wanted = _default_joy_events[action];
        }
        _bind_controller(action, std::move(wanted));
    }
}

// Leaves keys and the mouse alone, and also what stays as it is, so that nothing that is held is let go.
void ControllerMappingManager::_bind_controller(const std::string& action,
                                                std::vector<Input::Binding> wanted) {
    Input& input = _input();
    if (!input.has_action(action)) return;
    // Set before the comparison below, so a binding to the formerly active device is unequal to
    // the wanted one and is removed.
    for (Input::Binding& binding : wanted) binding.device = _active_device_id;
    for (const Input::Binding& binding : input.bindings(action))
        if (is_from_controller(binding.type) && std::ranges::find(wanted, binding) == wanted.end())
            input.unbind(action, binding);
    for (const Input::Binding& binding : wanted) input.bind(action, binding);
}

// Works on a copy and fails without a trace if the role is unknown, the binding doesn't fit it or
// the file can't be written. The first change on a controller stores all its roles, which makes
// its mapping a custom one from then on.
bool ControllerMappingManager::set_binding(std::string_view role, const ControllerBinding& binding) {
    if (!default_bindings().contains(role) || !validate_binding(role, binding)) return false;
    ControllerBindings changed = _active_bindings;
    ControllerBinding& own = changed.find(role)->second;
    // With one menu role on button 0 and another on button 1, giving the first button 1 moves the
    // second to button 0. A role outside the list swaps nothing and may share its input;
    // _binding_in_use decides what that means.
    if (std::ranges::find(MENU_ROLES, role) != std::end(MENU_ROLES))
        for (const std::string_view other : MENU_ROLES) // two of these swap
            if (ControllerBinding& theirs = changed.find(other)->second; theirs.shares_input(binding))
                theirs = own;
    own = binding;
    const Dictionary* stored = std::as_const(_profiles)[_active_profile_key]["bindings"].to_dictionary();
    // Starts from the stored entries, so that any that are not roles in ROLE_ORDER survive being
    // saved again.
    Dictionary bindings = stored ? *stored : Dictionary();
    for (const auto& [id, value] : write_bindings(changed)) bindings.set(id, value);
    return _store(std::move(bindings));
}

bool ControllerMappingManager::replace_active_bindings(const ControllerBindings& bindings) {
    return are_complete(bindings) && _store(write_bindings(bindings));
}

// The file comes first: if it can't be written, the old profiles return and neither the active
// bindings nor the listeners notice anything.
bool ControllerMappingManager::_store(Dictionary bindings) {
    Dictionary before = _profiles;
    _profiles.set(_active_profile_key, Dictionary{{"controller_name", _active_controller_name},
                                                  {"bindings", std::move(bindings)}});
    if (!_save_profiles()) {
        _profiles = std::move(before);
        return false;
    }
    _apply_active_profile();
    active_profile_changed.emit();
    return true;
}

bool ControllerMappingManager::reset_active_profile() {
    Dictionary before = _profiles;
    // Without a profile there is nothing to erase and the file isn't touched, but the defaults are
    // still applied and the signal sent.
    if (_profiles.erase(_active_profile_key) && !_save_profiles()) {
        _profiles = std::move(before);
        return false;
    }
    _apply_active_profile();
    active_profile_changed.emit();
    return true;
}

// ---- The file

std::string ControllerMappingManager::_path() const {
    return (instance().private_folder() / "controller_mappings.json").string();
}

bool ControllerMappingManager::_save_profiles() const {
    return instance().files().replace(
        _path(), Json::write(Dictionary{{"format_version", FORMAT_VERSION}, {"profiles", _profiles}}));
}

// Fills _profiles alone; the caller has to apply the mapping afterwards, as on_ready does through
// its refresh. No file counts as success with no profiles. If the file exists but can't be read,
// the profiles in memory stay as they were, while unusable contents empty them.
bool ControllerMappingManager::load_profiles() {
    const Files& files = instance().files();
    const auto fall_back = [&](const char* warning) {
        if (warning) instance().log().warning(warning);
        _profiles = {};
        return false;
    };
    files.repair(_path());
    if (!files.exists(_path())) {
        _profiles = {};
        return true;
    }
    const std::optional<std::string> text = files.read(_path());
    if (!text) return false;
    if (text->size() > MAX_PROFILE_BYTES)
        return fall_back("Controller mappings are too large; using defaults.");
    const std::optional<Dictionary> file = Json::parse_dictionary(*text);
    if (!file) return fall_back("Controller mappings are malformed; using defaults.");
    if ((*file)["format_version"].to_whole_number() != FORMAT_VERSION)
        return fall_back("Controller mapping version is unsupported; using defaults.");
    _profiles = {};
    if (!file->has("profiles")) return true;
    const Dictionary* profiles = (*file)["profiles"].to_dictionary();
    if (!profiles) return false;
    for (const auto& [key, profile] : *profiles)
        if (are_complete(read_bindings(profile["bindings"])))
            _profiles.set(key, Dictionary{{"controller_name", profile["controller_name"].text_or(NO_NAME)},
                                          {"bindings", profile["bindings"]}});
    return true;
}
