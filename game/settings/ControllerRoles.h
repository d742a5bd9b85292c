#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/core/Value.h"

// The button or axis of one controller that plays a role. Numbers are in the order of SDL's game controllers.
struct ControllerBinding {
    enum class Kind { NONE, BUTTON, AXIS };

    Kind kind = Kind::NONE;
    int number = -1;
    int direction = 0; // of an axis: the way it went when it was bound, -1 or 1
    double rest = 0;   // of an axis: where it stood then

    static ControllerBinding button(int number) { return {Kind::BUTTON, number}; }
    static ControllerBinding axis(int number, int direction, double rest = 0) {
        return {Kind::AXIS, number, direction, rest};
    }
    // As it stands in files.
    static ControllerBinding from_value(const Value& value);
    Value to_value() const;
    // Whether both are the same button, or the same axis whichever way.
    bool shares_input(const ControllerBinding& other) const {
        return kind != Kind::NONE && kind == other.kind && number == other.number;
    }
    bool operator==(const ControllerBinding&) const = default;
};

using ControllerBindings = std::map<std::string, ControllerBinding, std::less<>>; // by role

// What the game calls the parts of a controller, and what each is bound to as long as nobody changes it.
class ControllerRoles {
public:
    static constexpr std::string_view ROLE_A = "a", ROLE_B = "b", ROLE_X = "x", ROLE_Y = "y", ROLE_LB = "lb",
                                      ROLE_RB = "rb", ROLE_SELECT = "select", ROLE_START = "start",
                                      ROLE_LEFT_STICK_CLICK = "left_stick_click",
                                      ROLE_RIGHT_STICK_CLICK = "right_stick_click", ROLE_DPAD_UP = "dpad_up",
                                      ROLE_DPAD_DOWN = "dpad_down", ROLE_DPAD_LEFT = "dpad_left",
                                      ROLE_DPAD_RIGHT = "dpad_right", ROLE_LEFT_STICK_X = "left_stick_x",
                                      ROLE_LEFT_STICK_Y = "left_stick_y",
                                      ROLE_RIGHT_STICK_X = "right_stick_x",
                                      ROLE_RIGHT_STICK_Y = "right_stick_y";
    // Named after what they do: by default the modifier is the right trigger and the zoom the left one.
    static constexpr std::string_view ROLE_LT = "lt", ROLE_POINTER_MODIFIER = ROLE_LT, ROLE_RT = "rt",
                                      ROLE_CAMERA_ZOOM = ROLE_RT;

    // What leads through menus. If two of them shared a button or an axis, a controller alone might never get
    // out of a menu again.
    static constexpr std::string_view MENU_ROLES[] = {
        ROLE_A,       ROLE_B,         ROLE_START,     ROLE_LEFT_STICK_X, ROLE_LEFT_STICK_Y,
        ROLE_DPAD_UP, ROLE_DPAD_DOWN, ROLE_DPAD_LEFT, ROLE_DPAD_RIGHT};

    // In the order in which a player is asked for them.
    static constexpr std::string_view ROLE_ORDER[] = {ROLE_A,
                                                      ROLE_B,
                                                      ROLE_X,
                                                      ROLE_Y,
                                                      ROLE_LB,
                                                      ROLE_RB,
                                                      ROLE_LT,
                                                      ROLE_RT,
                                                      ROLE_SELECT,
                                                      ROLE_START,
                                                      ROLE_LEFT_STICK_CLICK,
                                                      ROLE_RIGHT_STICK_CLICK,
                                                      ROLE_DPAD_UP,
                                                      ROLE_DPAD_DOWN,
                                                      ROLE_DPAD_LEFT,
                                                      ROLE_DPAD_RIGHT,
                                                      ROLE_LEFT_STICK_X,
                                                      ROLE_LEFT_STICK_Y,
                                                      ROLE_RIGHT_STICK_X,
                                                      ROLE_RIGHT_STICK_Y};

    static std::string get_role_label(std::string_view role);
    static std::string get_role_prompt(std::string_view role);
    // Only an axis will do.
    static bool role_expects_axis(std::string_view role);
    // An axis will do; for triggers a button as well.
    static bool role_accepts_axis(std::string_view role);
    static bool validate_binding(std::string_view role, const ControllerBinding& binding);
    static std::string binding_label(const ControllerBinding& binding);
    // The same in as few words as a hint has room for: "Y", "right trigger".
    static std::string button_name(const ControllerBinding& binding);
    static const ControllerBindings& default_bindings();
};
