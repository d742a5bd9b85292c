/*
 * Follows the game controllers that SDL reports and passes what they do to each listening Input,
 * in standard button and axis numbers. _take sorts the events: devices come and go through _open
 * and _close, which keep _devices by SDL's instance id, while presses and moves end in _press and
 * _move. Buttons and hats of pads without a known layout go through _press_unknown and _turn_hat
 * first, which translate their numbers. When an Input reports a layout, _learn_layout opens the
 * pads it fits anew.
 */
#include "engine/input/Controllers.h"

#include <SDL2/SDL.h>

#include "engine/core/Platform.h"
#include "engine/input/Input.h"

namespace {

constexpr int FEWEST_GUESSED = 10; // buttons; the few of a small pad keep their numbers

// SDL's axes run from -32768 to 32767, so without the limit the lowest value would fall just below
// -1: -32768 / 32767 is about -1.00003.
double position_of(int value) { return std::max(value / 32767.0, -1.0); }

// What a button is on most pads that nobody knows, in SDL's words; nothing when that can't be told.
const char* usual_name(int button, int count) {
    constexpr const char* THUMB[] = {"y", "b", "a", "x"};
    constexpr const char* THUMB_OF_MORE_THAN_TWELVE[] = {"x", "a", "b", "y"};
    constexpr const char* OTHERS[] = {"leftshoulder", "rightshoulder", "lefttrigger", "righttrigger",
                                      "back",         "start",         "leftstick",   "rightstick"};
    if (count < FEWEST_GUESSED || count > 14) return "";
    // The count decides between the tables: with 12 buttons, button 0 is "y", with 13 or 14 it is
    // "x".
    if (button < 4) return (count > 12 ? THUMB_OF_MORE_THAN_TWELVE : THUMB)[button];
    // Button 6 is OTHERS[2], "lefttrigger"; 12 and 13 have no usual name.
    return button < 12 ? OTHERS[button - 4] : "";
}

} // namespace

Controllers::Controllers(Platform& platform) {
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
    platform.event_arrived.connect(this, &Controllers::_take);
}

// _close takes the device out of _devices, which ends the loop, and still calls the listeners, so
// an Input must be removed before it goes away. The handles have to be closed before the subsystem
// quits.
Controllers::~Controllers() {
    while (!_devices.empty()) _close(_devices.begin()->first);
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

void Controllers::add_listener(Input& input) {
    _listeners.push_back(&input);
    input.controller_layout_found.connect(this, &Controllers::_learn_layout);
    for (const auto& [id, device] : _devices) _announce(id, input);
}

void Controllers::_take(const SDL_Event& event) {
    // A controller with a known layout reports everything twice; the standard form counts.
    const auto is_raw = [&](int id) { return _devices.contains(id) && !_devices[id].controller; };
    switch (event.type) {
    // Only here is "which" the index in SDL's present list; in the other events it is the instance
    // id that keys _devices.
    case SDL_JOYDEVICEADDED:
        return _open(event.jdevice.which);
    case SDL_JOYDEVICEREMOVED:
        return _close(event.jdevice.which);
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        return _press(event.cbutton.which, event.cbutton.button, event.cbutton.state == SDL_PRESSED);
    case SDL_CONTROLLERAXISMOTION:
        return _move(event.caxis.which, event.caxis.axis, event.caxis.value);
    case SDL_JOYBUTTONDOWN:
    case SDL_JOYBUTTONUP:
        if (is_raw(event.jbutton.which))
            _press_unknown(event.jbutton.which, event.jbutton.button, event.jbutton.state == SDL_PRESSED);
        return;
    case SDL_JOYAXISMOTION:
        if (is_raw(event.jaxis.which)) _move(event.jaxis.which, event.jaxis.axis, event.jaxis.value);
        return;
    case SDL_JOYHATMOTION:
        if (is_raw(event.jhat.which)) _turn_hat(event.jhat.which, event.jhat.hat, event.jhat.value);
        return;
    }
}

void Controllers::_open(int index) {
    Device device;
    // A controller that fails to open is still tried as a plain joystick. The joystick of an
    // opened controller belongs to that controller, so _close closes only one of the two.
    if (SDL_IsGameController(index)) device.controller = SDL_GameControllerOpen(index);
    device.joystick =
        device.controller ? SDL_GameControllerGetJoystick(device.controller) : SDL_JoystickOpen(index);
    if (!device.joystick) return;
    const int id = SDL_JoystickInstanceID(device.joystick);
    // Makes the listeners let go of what was held under the old numbers before the device is
    // announced again; for a new id it does nothing.
    _close(id); // known before under another layout
    _devices[id] = device;
    SDL_JoystickUpdate(); // until then every axis seems to stand in the middle
    for (Input* input : std::vector(_listeners)) _announce(id, *input);
}

void Controllers::_close(int id) {
    const auto found = _devices.find(id);
    if (found == _devices.end()) return;
    const Device device = found->second;
    // Taken out before the listeners hear of it, so that nothing they do in answer finds it here.
    // The copy keeps the handles until they are closed below.
    _devices.erase(found);
    for (Input* input : std::vector(_listeners)) input->disconnect_controller(id);
    if (device.controller)
        SDL_GameControllerClose(device.controller);
    else
        SDL_JoystickClose(device.joystick);
}

void Controllers::_announce(int id, Input& input) const {
    const Device& device = _devices.at(id);
    const auto text = [](const char* name) { return std::string(name ? name : ""); };
    // 32 hexadecimal digits and the closing zero.
    char guid[33];
    SDL_JoystickGetGUIDString(SDL_JoystickGetGUID(device.joystick), guid, sizeof guid);
    std::vector<double> axes;
    for (int i = 0;
         i < (device.controller ? int(SDL_CONTROLLER_AXIS_MAX) : SDL_JoystickNumAxes(device.joystick)); ++i)
        axes.push_back(position_of(
            device.controller ? SDL_GameControllerGetAxis(device.controller, SDL_GameControllerAxis(i))
                              : SDL_JoystickGetAxis(device.joystick, i)));
    input.connect_controller(
        {.id = id,
         .name = text(SDL_JoystickName(device.joystick)),
         .guid = guid,
         .is_layout_known = device.controller != nullptr,
         .are_buttons_guessed =
             !device.controller && SDL_JoystickNumButtons(device.joystick) >= FEWEST_GUESSED},
        axes);
}

void Controllers::_learn_layout(const std::string& found_mapping) {
    // Behind the bus, an id holds a checksum of the name; SDL looks for layouts without it.
    std::string mapping = found_mapping;
    // An id that starts with 0300a1b2, for example, becomes 03000000.
    if (mapping.size() > 8) mapping.replace(4, 4, "0000");
    if (SDL_GameControllerAddMapping(mapping.c_str()) < 0) return;
    for (int index = 0; index < SDL_NumJoysticks(); ++index) {
        const auto found = _devices.find(SDL_JoystickGetDeviceInstanceID(index));
        // Pads that already have a layout are left alone. _open replaces the entry, so found is no
        // longer valid after it.
        if (found != _devices.end() && !found->second.controller && SDL_IsGameController(index)) _open(index);
    }
}

void Controllers::_press(int id, int button, bool pressed) {
    for (Input* input : _listeners) input->push(InputEvent::controller_press(id, button, pressed));
}

void Controllers::_move(int id, int axis, int value) {
    for (Input* input : _listeners) input->push(InputEvent::controller_move(id, axis, position_of(value)));
}

void Controllers::_press_unknown(int id, int button, bool pressed) {
    SDL_Joystick* joystick = _devices[id].joystick;
    const char* name = usual_name(button, SDL_JoystickNumButtons(joystick));
    // Triggers are axes in the standard form, so a press becomes a full move: 32767 arrives as 1.
    // When let go, the trigger falls back to where the raw axis of the same number stands.
    const int trigger = SDL_GameControllerGetAxisFromString(name);
    if (trigger >= 0)
        return _move(id, trigger, pressed ? SDL_JOYSTICK_AXIS_MAX : SDL_JoystickGetAxis(joystick, trigger));
    // Else it keeps its number, and those of a directional pad are left to one.
    const int known = SDL_GameControllerGetButtonFromString(name);
    // Numbers from 11 on move up by four, as 11 to 14 are the directional pad: on a pad with 13
    // buttons, button 12 becomes 16.
    const int own = button < SDL_CONTROLLER_BUTTON_DPAD_UP ? button : button + 4;
    _press(id, known >= 0 ? known : own, pressed);
}

// Four buttons more: the first are those of a standard directional pad, others come after all the rest.
void Controllers::_turn_hat(int id, int hat, int directions) {
    constexpr int DIRECTIONS[] = {SDL_HAT_UP, SDL_HAT_DOWN, SDL_HAT_LEFT, SDL_HAT_RIGHT};
    Device& device = _devices[id];
    int button = SDL_CONTROLLER_BUTTON_DPAD_UP;
    // Begins behind the highest number that _press_unknown can give: with 16 buttons that is 19,
    // so the second hat gets 20 to 23.
    if (hat > 0) button = std::max(SDL_JoystickNumButtons(device.joystick), button) + 4 * hat;
    const int before = std::exchange(device.hats[hat], directions);
    for (const int direction : DIRECTIONS) {
        // Only directions that changed are reported: from up to up and right, just right is
        // pressed. A hat not heard of before counts as centred.
        if ((before ^ directions) & direction) _press(id, button, directions & direction);
        ++button;
    }
}
