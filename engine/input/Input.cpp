/*
 * Turns input events into remembered state and into named actions that keys, buttons and axes are
 * bound to. Events wait in _queue until deliver() hands them one by one to _deliver, which notes
 * what is held, finds the actions concerned and offers the event around until somebody has handled
 * it. An action keeps one strength for each of its bindings, at the same index, and the strongest
 * counts. Releases that no device sends, as when a controller goes away, take the same way through
 * the queue. A press stays visible to was_pressed() until end_tick(), unless its event was
 * handled.
 */
#include "engine/input/Input.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"

namespace {

// What types a character is bound by its place, which is the same on every keyboard.
Key key_of_binding(const InputEvent& event) {
    // A key that is no character, or whose place isn't known, goes by event.key instead.
    return event.is_character() && event.physical_key != Key::NONE ? event.physical_key : event.key;
}

// How strongly an event brings a binding about; nothing when they have nothing to do with each other.
std::optional<double> strength_of(const Input::Binding& binding, const InputEvent& event) {
    using Type = InputEvent::Type;
    if (binding.type != event.type) return std::nullopt;
    // The device matters only for controllers; key and mouse bindings don't look at it.
    const bool right_device = binding.device == Input::ANY_DEVICE || binding.device == event.device;
    switch (event.type) {
    case Type::KEY:
        if (binding.key != key_of_binding(event)) return std::nullopt;
        // Shift is asked for only on the press. If the release needed it too, letting go of Shift
        // before Tab would leave the action held. A binding without Shift also takes the key while
        // Shift is down.
        if (binding.with_shift && event.pressed && !event.shift) return std::nullopt;
        return event.pressed;
    case Type::MOUSE_BUTTON:
        if (binding.button != event.button) return std::nullopt;
        return event.pressed;
    case Type::CONTROLLER_BUTTON:
        if (binding.number != event.number || !right_device) return std::nullopt;
        return event.pressed;
    case Type::CONTROLLER_AXIS:
        if (binding.number != event.number || !right_device) return std::nullopt;
        // The other half of the axis gives 0, not nothing, so a stick that swings across ends the
        // action: with direction -1, a value of -0.7 gives 0.7 and one of 0.7 gives 0.
        return std::max(event.value * binding.direction, 0.0);
    default:
        return std::nullopt;
    }
}

std::optional<Key> key_named(std::string_view name) {
    static const std::map<std::string_view, Key> NAMES{{"Backspace", Key::BACKSPACE},
                                                       {"Tab", Key::TAB},
                                                       {"Enter", Key::ENTER},
                                                       {"Escape", Key::ESCAPE},
                                                       {"Space", Key::SPACE},
                                                       {"Delete", Key::DELETE},
                                                       {"Home", Key::HOME},
                                                       {"End", Key::END},
                                                       {"PageUp", Key::PAGE_UP},
                                                       {"PageDown", Key::PAGE_DOWN},
                                                       {"Left", Key::LEFT},
                                                       {"Right", Key::RIGHT},
                                                       {"Up", Key::UP},
                                                       {"Down", Key::DOWN},
                                                       {"Shift", Key::LEFT_SHIFT},
                                                       {"Ctrl", Key::LEFT_CTRL},
                                                       {"Alt", Key::LEFT_ALT},
                                                       {"RightShift", Key::RIGHT_SHIFT},
                                                       {"RightCtrl", Key::RIGHT_CTRL},
                                                       {"PadEnter", Key::PAD_ENTER}};
    // A single character stands for itself, in either case; the longer names must match exactly.
    if (name.size() == 1) return key_of(Text::lower(name)[0]);
    // Counts on F1 to F12 following each other in Key: F7 is F1 + 6.
    for (int number = 1; number <= 12; ++number)
        if (name == format("F%d", number)) return Key(int(Key::F1) + number - 1);
    const auto found = NAMES.find(name);
    return found == NAMES.end() ? std::nullopt : std::optional(found->second);
}

std::optional<MouseButton> button_named(std::string_view name) {
    constexpr std::string_view NAMES[] = {"",         "left",       "right",      "middle",
                                          "wheel_up", "wheel_down", "wheel_left", "wheel_right"};
    // The index found becomes the button's number, so the names must stand in the order of
    // MouseButton.
    const auto found = std::ranges::find(NAMES, name);
    return found == std::end(NAMES) ? std::nullopt : std::optional(MouseButton(found - NAMES));
}

// "key Space", "key Shift+Tab", "mouse left", "button 0" or "axis 1 -".
std::optional<Input::Binding> read_binding(std::string_view text) {
    using Type = InputEvent::Type;
    const std::vector<std::string> words = Text::split(Text::trim(text), ' ');
    if (words.size() < 2) return std::nullopt;
    Input::Binding binding;
    if (words[0] == "key") {
        const std::string_view shift = "Shift+";
        binding.with_shift = words[1].starts_with(shift);
        // Shift is the one modifier read here: "Shift+Tab" looks up Tab, while "Ctrl+Tab" is no
        // known name and is refused.
        const auto key = key_named(binding.with_shift ? words[1].substr(shift.size()) : words[1]);
        binding.key = key.value_or(Key::NONE);
        return key ? std::optional(binding) : std::nullopt;
    }
    if (words[0] == "mouse") {
        const auto button = button_named(words[1]);
        binding.type = Type::MOUSE_BUTTON;
        binding.button = button.value_or(MouseButton::NONE);
        return button ? std::optional(binding) : std::nullopt;
    }
    // Any first word but "axis" passes for a button until the check below, which also refuses a
    // number that can't be read.
    binding.type = words[0] == "axis" ? Type::CONTROLLER_AXIS : Type::CONTROLLER_BUTTON;
    const auto [end, error] =
        std::from_chars(words[1].data(), words[1].data() + words[1].size(), binding.number);
    if (error != std::errc() || (words[0] != "axis" && words[0] != "button")) return std::nullopt;
    if (words.size() > 2 && words[2] == "-") binding.direction = -1;
    return binding;
}

} // namespace

// Only the strongest binding counts, and the dead zone isn't subtracted: with one of 0.5,
// strengths of 0.3 and 0.7 give 0.7, while 0.3 alone gives 0.
double Input::Action::strength() const {
    const double most = strengths.empty() ? 0 : std::ranges::max(strengths);
    return most < dead_zone ? 0 : std::min(most, 1.0);
}

void Input::deliver() {
    // What is pushed meanwhile waits for the next frame.
    for (InputEvent& event : std::exchange(_queue, {})) _deliver(event);
}

// The order matters: _remember runs first, so that the modifiers include this very event, and they
// are set before _find_actions, as a binding with Shift needs them. Listeners of arrived see the
// event before its bindings are looked up.
void Input::_deliver(InputEvent& event) {
    _remember(event);
    // As they were held when it happened, which may be a slow frame ago.
    const auto is_either_held = [this](Key left, Key right) { return is_held(left) || is_held(right); };
    event.shift |= is_either_held(Key::LEFT_SHIFT, Key::RIGHT_SHIFT);
    event.ctrl |= is_either_held(Key::LEFT_CTRL, Key::RIGHT_CTRL);
    event.alt |= is_either_held(Key::LEFT_ALT, Key::RIGHT_ALT);
    event.meta |= is_either_held(Key::LEFT_META, Key::RIGHT_META);
    arrived.emit(event);
    _find_actions(event);

    // Each step asks only while nobody has handled the event. Once handled, its actions lose
    // was_pressed but keep their strength. That lookup isn't checked, so an event may only carry
    // names that are in _actions.
    if (!event.handled) _instance._offer_first(event);
    if (!event.handled) reached_interface.emit(event);
    if (!event.handled) _instance._offer_unused(event);
    // What somebody has used is no longer there for those who ask later.
    if (event.handled)
        for (const InputEvent::Action& used : event.actions)
            _actions.find(used.name)->second.was_pressed = false;
}

void Input::_remember(const InputEvent& event) {
    using Type = InputEvent::Type;
    if (event.type == Type::MOUSE_BUTTON || event.type == Type::MOUSE_MOTION)
        _mouse_position = event.position;
    // A turn of the wheel comes as a button too but isn't held, so only the buttons before it get
    // a bit in _held_buttons.
    if (event.type == Type::MOUSE_BUTTON && event.button < MouseButton::WHEEL_UP) {
        const uint32_t bit = 1u << int(event.button);
        _held_buttons = event.pressed ? _held_buttons | bit : _held_buttons & ~bit;
    }
    // Device and number together, so that the same button or axis on two controllers doesn't mix.
    const std::pair place(event.device, event.number);
    if (event.type == Type::CONTROLLER_AXIS) _axes[place] = event.value;
    if (event.type == Type::CONTROLLER_BUTTON) {
        if (event.pressed)
            _held_controller_buttons.insert(place);
        else
            _held_controller_buttons.erase(place);
    }
    if (event.type == Type::KEY) {
        if (event.pressed)
            _held_keys.insert(event.key);
        else
            _held_keys.erase(event.key);
    }
}

// Compares each action's strength before and after the event and notes in the event what began,
// repeated or ended. With two keys bound to one action, letting go of one while the other is down
// ends nothing.
void Input::_find_actions(InputEvent& event) {
    // What was to be let go may be held by something else by now.
    std::erase_if(event.actions, [&](const InputEvent::Action& action) {
        return !action.pressed && is_pressed(action.name);
    });
    // Typing must not set off actions, but releases pass, or an action held when typing began
    // would stay held.
    if (event.is_typed && event.pressed) return;
    for (auto& [name, action] : _actions) {
        const bool before = action.strength() > 0;
        bool concerned = false;
        for (size_t i = 0; i < action.bindings.size(); ++i) {
            const std::optional<double> strength = strength_of(action.bindings[i], event);
            if (!strength) continue;
            concerned = true;
            // A stick that trembles at the edge of its dead zone holds on. A wheel has no release of its own.
            const bool holds_on =
                action.strengths[i] >= action.dead_zone && *strength >= action.dead_zone * 0.8;
            // With a dead zone of 0.5, a stick that falls from 0.6 to 0.42 is kept at 0.5, as 0.42
            // is above 0.4; at 0.39 it is let go. For the wheel 0 is stored at once, so it can't
            // hold an action.
            action.strengths[i] = event.button >= MouseButton::WHEEL_UP ? 0
                                  : holds_on ? std::max(*strength, action.dead_zone)
                                             : *strength;
        }
        // Otherwise the repeat of an unrelated key would also repeat the actions that are held.
        if (!concerned) continue;
        const bool after = action.strength() > 0;
        const bool is_wheel = event.button >= MouseButton::WHEEL_UP;
        // As the wheel leaves no strength behind, its press is counted by itself, even when a key
        // already holds the action.
        if ((after && !before) || (is_wheel && event.pressed)) {
            event.actions.push_back({name, true, event.repeated});
            action.was_pressed = true;
        } else if (after && event.repeated) {
            // A repeat is passed on but doesn't set was_pressed, so a key held down counts as one
            // press.
            event.actions.push_back({name, true, true});
        } else if (before && !after) {
            event.actions.push_back({name, false, false});
        }
    }
}

// Belongs after whatever asks was_pressed(): a press lasts until here, even if its release came in
// the same deliver().
void Input::end_tick() {
    for (auto& [name, action] : _actions) action.was_pressed = false;
}

bool Input::was_pressed(std::string_view action) const {
    const auto found = _actions.find(action);
    return found != _actions.end() && found->second.was_pressed;
}

// An unknown action counts as at rest.
double Input::strength(std::string_view action) const {
    const auto found = _actions.find(action);
    return found == _actions.end() ? 0 : found->second.strength();
}

// Positive y points down, and opposite actions cancel out. The dead zone applies to the whole
// vector: with 0.2 for all four, right at 0.6 gives (0.6 - 0.2) / (1 - 0.2) = 0.5. Two keys at
// once give about (0.7, 0.7), not (1, 1).
Vec2 Input::direction(std::string_view left, std::string_view right, std::string_view up,
                      std::string_view down) const {
    // Each action without its own dead zone, or a stick held half way would snap to the axes.
    const auto raw = [&](std::string_view name) {
        const auto found = _actions.find(name);
        return found == _actions.end() || found->second.strengths.empty()
                   ? 0
                   : std::min(std::ranges::max(found->second.strengths), 1.0);
    };
    const auto dead_zone = [&](std::string_view name) {
        const auto found = _actions.find(name);
        return found == _actions.end() ? DEFAULT_DEAD_ZONE : found->second.dead_zone;
    };
    const Vec2 way(raw(right) - raw(left), raw(down) - raw(up));
    const float dead = float(dead_zone(left) + dead_zone(right) + dead_zone(up) + dead_zone(down)) / 4;
    const float length = glm::length(way);
    // Also keeps a length of 0 from the divisions below. The scaling runs only with dead < length
    // <= 1, so 1 - dead is above 0 there.
    if (length <= dead) return {0, 0};
    return length > 1 ? way / length : way * ((length - dead) / (1 - dead) / length);
}

// Pushes releases instead of emptying the sets, so that actions end and listeners hear of it with
// the next deliver(). Controllers aren't touched.
void Input::release_all() {
    for (const Key key : std::set(_held_keys)) _push_lost(InputEvent::key_press(key, false));
    for (const MouseButton button : {MouseButton::LEFT, MouseButton::RIGHT, MouseButton::MIDDLE})
        if (is_held(button)) _push_lost(InputEvent::mouse_press(button, _mouse_position, false));
}

void Input::_push_lost(InputEvent release) {
    release.is_lost = true;
    push(std::move(release));
}

std::vector<std::string> Input::actions() const {
    std::vector<std::string> names;
    for (const auto& [name, action] : _actions) names.push_back(name);
    return names;
}

std::vector<Input::Binding> Input::bindings(std::string_view action) const {
    const auto found = _actions.find(action);
    return found == _actions.end() ? std::vector<Binding>() : found->second.bindings;
}

// For an action that exists, only the dead zone changes; its bindings stay.
void Input::add_action(std::string name, double dead_zone) {
    _actions[std::move(name)].dead_zone = dead_zone;
}

// Creates the action if need be, and ignores a binding it already has. Both vectors must grow
// together, as one index serves them. The new strength is 0, so a key that is already down counts
// only from its next event.
void Input::bind(const std::string& action, const Binding& binding) {
    Action& found = _actions[action];
    if (std::ranges::find(found.bindings, binding) != found.bindings.end()) return;
    found.bindings.push_back(binding);
    found.strengths.push_back(0);
}

void Input::unbind(const std::string& action, const Binding& binding) {
    const auto found = _actions.find(action);
    if (found == _actions.end()) return;
    auto& bindings = found->second.bindings;
    const auto place = std::ranges::find(bindings, binding);
    if (place == bindings.end()) return;
    // Asked before the strength goes, to tell whether this binding alone held the action.
    const bool was_pressed = is_pressed(action);
    // Needs place, which erasing the binding makes invalid, so it comes first.
    found->second.strengths.erase(found->second.strengths.begin() + (place - bindings.begin()));
    bindings.erase(place);
    if (!was_pressed || is_pressed(action)) return;
    // No device will report this end, so an event made for it carries the action to the next
    // deliver(). _find_actions drops it if the action is held again by then.
    InputEvent released;
    released.actions.push_back({action, false, false});
    push(released);
}

// Reads lines such as "jump 0.3: key Space, button 0": a name, a dead zone if wanted, and the
// bindings. It stops at the first binding it can't read, and what was bound before stays. As
// commas part the bindings, the comma key can't be written here.
bool Input::load_actions(std::string_view text, std::string& error) {
    for (const auto& [number, indent, line] : Text::lines(text)) {
        const size_t colon = line.find(':');
        const std::vector<std::string> head = Text::split(Text::trim(line.substr(0, colon)), ' ');
        double dead_zone = DEFAULT_DEAD_ZONE;
        // A number that can't be read leaves the default in place.
        if (head.size() > 1) std::from_chars(head[1].data(), head[1].data() + head[1].size(), dead_zone);
        add_action(head[0], dead_zone);
        // A line without bindings still makes the action, so that it is known and can be bound
        // later.
        if (colon == line.npos || Text::trim(line.substr(colon + 1)).empty()) continue;
        for (const std::string& part : Text::split(line.substr(colon + 1), ',')) {
            const std::optional<Binding> binding = read_binding(part);
            if (!binding) {
                error = format("line %d: \"%s\" is no key, button or axis", number, Text::trim(part));
                return false;
            }
            bind(head[0], *binding);
        }
    }
    return true;
}

bool Input::load_action_file(std::string_view path) {
    const std::optional<std::string> text = _instance.content().read(path);
    // Stands when there is no text; load_actions puts its own message over it when a line fails.
    std::string error = "there is no such file";
    if (text && load_actions(*text, error)) return true;
    _instance.log().error("%s: %s", path, error);
    return false;
}

void Input::connect_controller(const Controller& controller, const std::vector<double>& axes) {
    const auto known = std::ranges::find(_controllers, controller.id, &Controller::id);
    if (known == _controllers.end())
        _controllers.push_back(controller);
    else
        *known = controller;
    // Written directly, without events, so a trigger that rests at -1 is known from the start but
    // sets off no action.
    for (size_t i = 0; i < axes.size(); ++i) _axes[{controller.id, int(i)}] = axes[i];
    controller_connected.emit(controller.id, true);
}

// An unknown id changes nothing and emits nothing. The releases wait for deliver() while
// controller_connected is emitted at once, so its listeners may still find buttons held.
void Input::disconnect_controller(int id) {
    if (std::erase_if(_controllers, [&](const Controller& controller) { return controller.id == id; }) == 0)
        return;
    // What it held is let go, so that nobody walks on for ever.
    for (const auto& [device, button] : std::set(_held_controller_buttons))
        if (device == id) _push_lost(InputEvent::controller_press(device, button, false));
    // Only axes away from 0 need a move back; their entries stay in _axes.
    for (const auto& [place, value] : std::map(_axes))
        if (place.first == id && value != 0) _push_lost(InputEvent::controller_move(id, place.second, 0));
    controller_connected.emit(id, false);
}

bool Input::is_held(int controller, int button) const {
    return _held_controller_buttons.contains({controller, button});
}

// The value as last reported, without any dead zone; 0 for an axis not heard of yet.
double Input::axis(int controller, int axis) const {
    const auto found = _axes.find({controller, axis});
    return found == _axes.end() ? 0 : found->second;
}
