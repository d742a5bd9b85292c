#pragma once

#include "engine/core/Node.h"

class ControllerMappingManager;
class Control;
class ScrollArea;
class VirtualMouse;

// The right stick scrolls the list around whatever has the focus, on every screen.
class StickScrolling : public Node {
public:
    static constexpr double DEADZONE = 0.25, SPEED = 660; // units a second

    // While the pointer is moved with it, the stick scrolls nothing.
    void setup(ControllerMappingManager& controllers, const VirtualMouse& pointer);

    // The area that it stands in, or else the only one nearby.
    static ScrollArea* find_target(Control* focused);

protected:
    void on_frame(double seconds) override;

private:
    Ref<ControllerMappingManager> _controllers;
    Ref<const VirtualMouse> _pointer;
};
