/*
 * Attaches a virtual joystick to SDL, so that tests can move and unplug a controller without
 * hardware. Whoever makes one has to call unplug(), as nothing else here detaches it.
 */
#pragma once

#include <SDL2/SDL.h>

// A controller that SDL makes out of nothing.
class VirtualController {
public:
    VirtualController(const char* name, SDL_JoystickType type, int axes, int buttons, int hats) {
        SDL_VirtualJoystickDesc about{};
        about.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        about.type = Uint16(type);
        about.naxes = Uint16(axes);
        about.nbuttons = Uint16(buttons);
        about.nhats = Uint16(hats);
        about.name = name;
        // Attaching returns a device index, which can shift as other devices come and go, so the
        // lasting instance id is kept.
        id = SDL_JoystickGetDeviceInstanceID(SDL_JoystickAttachVirtualEx(&about));
    }
    void unplug() {
        for (int index = 0; index < SDL_NumJoysticks(); ++index)
            if (SDL_JoystickGetDeviceInstanceID(index) == id) SDL_JoystickDetachVirtual(index);
    }
    // Null until somebody has opened the joystick.
    SDL_Joystick* stick() const { return SDL_JoystickFromInstanceID(id); }

    int id = -1;
};
