#pragma once

#include "engine/core/Node.h"
#include "engine/input/Input.h"
#include "game/settings/ControllerRoles.h"

// Of all controllers, the one that the player touched last is active. This makes the game's actions follow it
// alone, with its buttons and sticks in the roles that the player gave them, and remembers those for every
// controller that was ever mapped on this device.
class ControllerMappingManager : public Node, public ControllerRoles {
public:
    // ---- The active controller

    // 0 when there is none.
    int get_active_device_id() const { return _active_device_id; }
    const std::string& get_active_controller_name() const { return _active_controller_name; }
    Signal<const std::string&> active_controller_changed; // its name
    // While it is kept, nobody takes its place by touching another one, only by pressing a button there. Else
    // whoever lays it down on its trigger could do nothing with the other.
    void set_active_kept(bool is_kept) { _is_active_kept = is_kept; }

    // How far a role is pressed, from 0 to 1.
    double get_role_strength(std::string_view role) const;
    // The position of a stick from -1 (left, up) to 1 (right, down).
    double get_role_axis(std::string_view role) const;
    // Whether the event is the role's button, or its axis at least half way.
    bool event_matches_role(const InputEvent& event, std::string_view role) const;
    // The same, wherever the axis stands.
    bool event_uses_role(const InputEvent& event, std::string_view role) const;

    // ---- Its mapping

    bool has_custom_mapping() const { return _profiles.has(_active_profile_key); }
    const ControllerBindings& get_active_bindings() const { return _active_bindings; }
    ControllerBinding get_binding(std::string_view role) const;
    // What a hint tells the player to press for it, and the same in full.
    std::string get_button_name(std::string_view role) const { return button_name(_as_labelled(role)); }
    std::string get_binding_label(std::string_view role) const { return binding_label(_as_labelled(role)); }
    // Each of these is on the disk when it answers true; otherwise nothing has changed.
    bool set_binding(std::string_view role, const ControllerBinding& binding);
    bool replace_active_bindings(const ControllerBindings& bindings);
    bool reset_active_profile();
    const std::string& get_active_profile_key() const { return _active_profile_key; }
    Signal<> active_profile_changed;

    // Reads the file with the mappings of all controllers.
    bool load_profiles();

    // ---- For whoever asks the player for a new binding

    // Every event of every controller. Who uses it marks it.
    Signal<InputEvent&> controller_input_observed;
    // Takes the axes as they stand now for their rest.
    void recalibrate_active_device() { _recalibrate_device(_active_device_id); }
    // What the event would bind the role to; of no kind when it is too weak or of the wrong kind.
    ControllerBinding binding_from_event(std::string_view role, const InputEvent& event);
    static constexpr int ACTIVE_DEVICE = -1;
    // Whether nothing is held and every axis is near its rest.
    bool are_capture_inputs_neutral(int device_id = ACTIVE_DEVICE);
    // The lowest button that is held, or -1.
    int get_pressed_capture_button(int device_id = ACTIVE_DEVICE) const;

    // ---- Handhelds whose layout the platform may not know

    static std::string build_muos_controller_mapping(std::string_view guid, std::string_view controller_name);
    static bool is_muos_controller_name(std::string_view controller_name);
    static bool should_install_muos_compatibility_mapping(std::string_view controller_name, bool is_known);

protected:
    void on_ready() override;

private:
    static constexpr int AXES = 10, BUTTONS = 128;

    Input& _input() const;
    const Input::Controller* _connected(int device_id) const;
    void _observe(InputEvent& event);
    bool _claims_device(const InputEvent& event);
    void _set_active_controller(int device_id);
    void _refresh_active_controller();
    void _connection_changed(int device_id, bool is_connected);
    void _install_known_controller_mapping(const Input::Controller& controller);

    void _sample(int device_id);
    void _recalibrate_device(int device_id);
    double _rest_of(int device_id, int axis);

    // The standard button or axis whose name the player reads on what the role is bound to.
    ControllerBinding _as_labelled(std::string_view role) const;
    // A button that accepts, goes back or pauses does nothing else, whatever else is bound to it.
    ControllerBinding _binding_in_use(std::string_view role) const;
    ControllerBindings _default_bindings_here();
    void _separate_menu_roles(ControllerBindings& bindings);
    void _apply_active_profile();
    void _bind_controller(const std::string& action, std::vector<Input::Binding> wanted);
    bool _store(Dictionary bindings);
    bool _save_profiles() const;
    std::string _path() const;

    int _active_device_id = 0;
    bool _is_active_kept = false;
    std::string _active_controller_name = "controller", _active_profile_key = "default";
    Dictionary _profiles; // by key, as they stand in the file
    ControllerBindings _active_bindings = default_bindings();
    std::map<int, std::array<double, AXES>> _axis_rest_by_device;
    std::map<std::string, std::vector<Input::Binding>> _default_joy_events; // by action
    std::vector<std::string> _installed_compatibility_guids;
};
