/*
 * Describes what each role of a controller is called, what it may be bound to and what it is bound
 * to at first, and converts bindings to and from stored values and readable text. The ROLES table
 * is the source for labels, prompts, defaults and the kinds of input a role takes; the functions
 * look a role up there by its id. Reading a stored binding doesn't reject bad numbers but turns
 * them into ones that validate_binding refuses, so what was read has to be validated before it is
 * used.
 */
#include "game/settings/ControllerRoles.h"

#include "engine/core/Text.h"

namespace {

using Roles = ControllerRoles;

// Decides what a role can be bound to: BUTTON takes buttons alone, STICK axes alone, and TRIGGER
// either of them.
enum class RoleClass { BUTTON, TRIGGER, STICK };

struct Role {
    std::string_view id, label, prompt;
    RoleClass role_class;
    ControllerBinding binding;
};

// Sticks are bound with direction -1 because their prompts ask for left or up. Whoever reads a
// stick relies on this: the bound direction means the negative end, whichever way the hardware
// counts.
const Role ROLES[] = {
    {Roles::ROLE_A, "jump / menu accept", "press the a button", RoleClass::BUTTON,
     ControllerBinding::button(0)},
    {Roles::ROLE_B, "menu back", "press the b button", RoleClass::BUTTON, ControllerBinding::button(1)},
    {Roles::ROLE_X, "player menu", "press the x button", RoleClass::BUTTON, ControllerBinding::button(2)},
    {Roles::ROLE_Y, "interact", "press the y button", RoleClass::BUTTON, ControllerBinding::button(3)},
    {Roles::ROLE_LB, "focus chat or world", "press the left bumper", RoleClass::BUTTON,
     ControllerBinding::button(9)},
    {Roles::ROLE_RB, "primary action", "press the right bumper", RoleClass::BUTTON,
     ControllerBinding::button(10)},
    {Roles::ROLE_LT, "virtual mouse modifier", "press or squeeze the virtual mouse modifier",
     RoleClass::TRIGGER, ControllerBinding::axis(5, 1)},
    {Roles::ROLE_RT, "camera zoom", "press or squeeze the camera zoom control", RoleClass::TRIGGER,
     ControllerBinding::axis(4, 1)},
    {Roles::ROLE_SELECT, "chat", "press select / back", RoleClass::BUTTON, ControllerBinding::button(4)},
    {Roles::ROLE_START, "pause", "press start", RoleClass::BUTTON, ControllerBinding::button(6)},
    {Roles::ROLE_LEFT_STICK_CLICK, "sprint", "click the left stick", RoleClass::BUTTON,
     ControllerBinding::button(7)},
    {Roles::ROLE_RIGHT_STICK_CLICK, "unassigned stick click", "click the right stick", RoleClass::BUTTON,
     ControllerBinding::button(8)},
    {Roles::ROLE_DPAD_UP, "emote wheel", "press d-pad up", RoleClass::BUTTON, ControllerBinding::button(11)},
    {Roles::ROLE_DPAD_DOWN, "quick menu", "press d-pad down", RoleClass::BUTTON,
     ControllerBinding::button(12)},
    {Roles::ROLE_DPAD_LEFT, "previous hotbar slot", "press d-pad left", RoleClass::BUTTON,
     ControllerBinding::button(13)},
    {Roles::ROLE_DPAD_RIGHT, "next hotbar slot", "press d-pad right", RoleClass::BUTTON,
     ControllerBinding::button(14)},
    {Roles::ROLE_LEFT_STICK_X, "move left / right", "move the left stick left", RoleClass::STICK,
     ControllerBinding::axis(0, -1)},
    {Roles::ROLE_LEFT_STICK_Y, "move up / down", "move the left stick up", RoleClass::STICK,
     ControllerBinding::axis(1, -1)},
    {Roles::ROLE_RIGHT_STICK_X, "camera left / right", "move the right stick left", RoleClass::STICK,
     ControllerBinding::axis(2, -1)},
    {Roles::ROLE_RIGHT_STICK_Y, "camera up / down", "move the right stick up", RoleClass::STICK,
     ControllerBinding::axis(3, -1)},
};

// The index is the button's number, so the order must not change. Numbers past the end get a name
// made from the number.
constexpr std::string_view BUTTON_NAMES[] = {
    "A button",       "B button",     "X button",         "Y button",          "back / select",
    "guide button",   "start button", "left stick click", "right stick click", "left shoulder",
    "right shoulder", "d-pad up",     "d-pad down",       "d-pad left",        "d-pad right"};
constexpr std::string_view AXIS_NAMES[] = {"left stick X",  "left stick Y",      "right stick X",
                                           "right stick Y", "left trigger axis", "right trigger axis"};

// Gives a pointer into the table, which lives as long as the program, or null for an unknown id.
const Role* find_role(std::string_view id) {
    const auto found = std::ranges::find(ROLES, id, &Role::id);
    return found == std::end(ROLES) ? nullptr : found;
}

// Cut toward zero; -1 when it is no number that could be one.
int whole_part(const Value& value) {
    const double number = value.to_number().value_or(-1);
    // The range is checked before the cast, because converting a double that doesn't fit an int is
    // undefined. 3.9 becomes 3 and -0.5 becomes 0, while -1, 1e6 and NaN become -1, which no valid
    // binding has.
    return number > -1 && number < 1e6 ? int(number) : -1;
}

} // namespace

// Anything but "button" or "axis" gives a binding of no kind. A missing number becomes -1 and a
// missing direction 0, and validate_binding refuses both; a missing rest counts as 0.
ControllerBinding ControllerBinding::from_value(const Value& value) {
    const std::string kind = value["kind"].text_or("");
    if (kind == "button") return button(whole_part(value["button"]));
    if (kind != "axis") return {};
    const double direction = value["direction"].to_number().value_or(0);
    const bool has_direction = std::abs(direction) >= 0.00001;
    // Cut down to a sign, so that a stored 0.4 becomes 1 and -3 becomes -1. The formulas for
    // strength need exactly 1 or -1 as the end of the axis.
    return axis(whole_part(value["axis"]),
                !has_direction  ? 0
                : direction > 0 ? 1
                                : -1,
                value["rest"].to_number().value_or(0));
}

// Meant for bindings to a button or an axis: whatever isn't a button is written as an axis. The
// keys have to match those in from_value.
Value ControllerBinding::to_value() const {
    if (kind == Kind::BUTTON) return Dictionary{{"kind", "button"}, {"button", number}};
    return Dictionary{{"kind", "axis"}, {"axis", number}, {"direction", direction}, {"rest", rest}};
}

std::string ControllerRoles::get_role_label(std::string_view role) {
    const Role* found = find_role(role);
    // An unknown role is shown by its own id.
    return std::string(found ? found->label : role);
}

std::string ControllerRoles::get_role_prompt(std::string_view role) {
    const Role* found = find_role(role);
    return std::string(found ? found->prompt : "press or move the requested input");
}

bool ControllerRoles::role_expects_axis(std::string_view role) {
    const Role* found = find_role(role);
    return found && found->role_class == RoleClass::STICK;
}

bool ControllerRoles::role_accepts_axis(std::string_view role) {
    const Role* found = find_role(role);
    return found && found->role_class != RoleClass::BUTTON;
}

// The limits agree with BUTTONS and AXES in ControllerMappingManager, which sizes its array of
// rests by the latter. An unknown role passes with a button, as it doesn't expect an axis, so
// callers have to check the role itself where that matters.
bool ControllerRoles::validate_binding(std::string_view role, const ControllerBinding& binding) {
    if (binding.kind == ControllerBinding::Kind::BUTTON)
        return !role_expects_axis(role) && binding.number >= 0 && binding.number < 128;
    return binding.kind == ControllerBinding::Kind::AXIS && role_accepts_axis(role) && binding.number >= 0 &&
           binding.number < 10 && binding.direction != 0 && binding.rest >= -1 && binding.rest <= 1;
}

// Takes the name from the table while the number lies in it, else puts the number in the pattern.
// Button 0 gives "A button", button 20 gives "button 20", and axis 2 with direction -1 gives
// "right stick X" and a minus sign.
std::string ControllerRoles::binding_label(const ControllerBinding& binding) {
    const auto name = [&](std::span<const std::string_view> names, const char* otherwise) {
        const bool is_named = binding.number >= 0 && size_t(binding.number) < names.size();
        return is_named ? std::string(names[size_t(binding.number)]) : format(otherwise, binding.number);
    };
    if (binding.kind == ControllerBinding::Kind::BUTTON) return name(BUTTON_NAMES, "button %d");
    if (binding.kind == ControllerBinding::Kind::AXIS)
        return format("%s %s", name(AXIS_NAMES, "axis %d"), binding.direction > 0 ? "+" : "\u2212");
    return "unmapped";
}

std::string ControllerRoles::button_name(const ControllerBinding& binding) {
    std::string name = binding_label(binding);
    // Cuts at the first " button" or " axis", blank included. "A button" becomes "A" and "left
    // trigger axis +" becomes "left trigger", while "button 20" stays whole because no blank comes
    // before the word. If nothing is found, find gives the largest size and min keeps the name as
    // it is.
    for (const char* kind : {" button", " axis"}) name.resize(std::min(name.size(), name.find(kind)));
    return name;
}

const ControllerBindings& ControllerRoles::default_bindings() {
    // Built on the first call and then shared, so callers that want to change bindings have to
    // copy the map.
    static const ControllerBindings BINDINGS = [] {
        ControllerBindings bindings;
        for (const Role& role : ROLES) bindings.emplace(role.id, role.binding);
        return bindings;
    }();
    return BINDINGS;
}
