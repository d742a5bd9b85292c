#pragma once

#include "engine/core/Node3D.h"

// Shines along its -Z from far away. Things within the radius around the node throw shadows; 0 for none.
class Sun : public Node3D {
public:
    static void describe(Fields& fields);

    Color color;
    float energy = 1;
    float shadow_radius = 0;

protected:
    void on_enter() override;
    void on_leave() override;
};
