#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Signal.h"
#include "engine/input/InputEvent.h"

class Instance;
class Node;

// What people do, on its way to the nodes, and what they hold down now.
//
// Each event passes those who asked to see it first, then the controls of the interface, then those who take
// what nobody used. Actions are named in content/input/actions.txt and may be bound anew while the game runs.
class Input {
public:
    // One key, button or half of an axis that brings an action about.
    struct Binding {
        InputEvent::Type type = InputEvent::Type::KEY;
        Key key = Key::NONE;
        MouseButton button = MouseButton::NONE;
        int number = 0;    // a controller's button or axis
        int direction = 1; // of the axis
        int device = ANY_DEVICE;
        bool with_shift = false; // a key that counts only while Shift is held
        bool operator==(const Binding&) const = default;
    };
    static constexpr int ANY_DEVICE = -1;
    static constexpr double DEFAULT_DEAD_ZONE = 0.5;

    struct Controller {
        int id = 0;
        std::string name, guid; // 32 hex digits
        bool is_layout_known = false;
        bool are_buttons_guessed = false; // as those of most pads with so many
    };

    explicit Input(Instance& instance) : _instance(instance) {}

    // ---- Events

    // Takes its turn in the next frame, as if a person had done it.
    void push(InputEvent event) { _queue.push_back(std::move(event)); }
    // Hears every event before its actions are found, and may change it.
    Signal<InputEvent&> arrived;
    // Where the interface takes its turn. It marks what it uses.
    Signal<InputEvent&> reached_interface;

    // ---- What is held now

    bool is_pressed(std::string_view action) const { return strength(action) > 0; }
    // True in the first tick after the press, even when it was released since.
    bool was_pressed(std::string_view action) const;
    // From 0 to 1; less than 1 only for an axis.
    double strength(std::string_view action) const;
    // Four actions as a direction no longer than 1, with a round dead zone.
    Vec2 direction(std::string_view left, std::string_view right, std::string_view up,
                   std::string_view down) const;

    Vec2 mouse_position() const { return _mouse_position; }
    bool is_held(MouseButton button) const { return _held_buttons >> int(button) & 1; }
    bool is_held(Key key) const { return _held_keys.contains(key); }
    // Loses everything that is held, as when the window loses the keyboard.
    void release_all();

    // ---- Actions

    bool has_action(std::string_view action) const { return _actions.contains(action); }
    std::vector<std::string> actions() const;
    std::vector<Binding> bindings(std::string_view action) const;
    void add_action(std::string name, double dead_zone = DEFAULT_DEAD_ZONE);
    void bind(const std::string& action, const Binding& binding);
    // An action that nothing else holds is then released.
    void unbind(const std::string& action, const Binding& binding);
    // Reads a text of lines such as "jump 0.5: key Space, button 0"; false at the first line that is wrong.
    bool load_actions(std::string_view text, std::string& error);
    // The same from a file below content/. What is wrong there is logged.
    bool load_action_file(std::string_view path);

    // ---- Controllers

    const std::vector<Controller>& controllers() const { return _controllers; }
    // Also for one that is there already and is now known better. The axes are where they stand.
    void connect_controller(const Controller& controller, const std::vector<double>& axes = {});
    void disconnect_controller(int id);
    Signal<int, bool> controller_connected; // its id; false when it went
    // Emit this to tell the platform what the buttons of a controller mean, in SDL's own notation.
    Signal<const std::string&> controller_layout_found;
    bool is_held(int controller, int button) const;
    double axis(int controller, int axis) const;

private:
    friend class Instance;

    struct Action {
        double dead_zone = DEFAULT_DEAD_ZONE;
        std::vector<Binding> bindings;
        std::vector<double> strengths; // of each binding
        bool was_pressed = false;

        double strength() const;
    };

    void deliver();
    void end_tick();
    void _deliver(InputEvent& event);
    void _push_lost(InputEvent release);
    void _remember(const InputEvent& event);
    void _find_actions(InputEvent& event);

    Instance& _instance;
    std::vector<InputEvent> _queue;
    std::map<std::string, Action, std::less<>> _actions;
    std::vector<Controller> _controllers;
    std::map<std::pair<int, int>, double> _axes;
    std::set<std::pair<int, int>> _held_controller_buttons;
    std::set<Key> _held_keys;
    Vec2 _mouse_position{0, 0};
    uint32_t _held_buttons = 0;
};
