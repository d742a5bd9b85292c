#pragma once

#include "engine/core/Signal.h"

struct InputEvent;

// Something over the running game that may only be used while nothing else is in its way: the chat, the
// drawing toolbar, a ring, the pointer of a controller. GameUI finds it by its name and asks OverlayGate.
class GameOverlay {
public:
    virtual ~GameOverlay() = default;

    // It has opened or closed, and what it is in the way of is to know.
    Signal<bool> open_changed;

    // Whether it may be open, after every change on the screen. When that ends it closes at once, and nothing
    // is chosen.
    virtual void set_available(bool is_available) = 0;
    // Whether a pointer event is for its own controls, and for no overlay behind it.
    virtual bool owns_pointer_event(const InputEvent&) const { return false; }
    // Hears input before the controls do. True when the event was for it.
    virtual bool handle_input(InputEvent&, bool /*can_open*/) { return false; }
};
