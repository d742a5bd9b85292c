#pragma once

#include "engine/interface/Control.h"

// The crosshair of a pointer that a controller moves.
class ControllerVirtualCursor : public Control {
public:
    static constexpr Vec2 CURSOR_SIZE{28, 28};

    ControllerVirtualCursor();
    // Centres it on a point, in units of the interface.
    void set_pointer_position(Vec2 pointer_position) { set_position(pointer_position - CURSOR_SIZE * 0.5f); }

protected:
    void draw(Painter& painter) override;
};
