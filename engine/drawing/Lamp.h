#pragma once

#include "engine/core/Node3D.h"

// A small warm light without shadows. It shines as strongly as `energy` says.
class Lamp : public Node3D {
public:
    static void describe(Fields& fields);

    Color color = Color::from_hex("ffb45e");
    float energy = 1, radius = 7.5f;
    float glow = 0;          // by day in fog, when it lights nothing, it still shines in the air
    float halo = 0.55f;      // the radius of the glow around it
    float transparency = 0;  // of the glow, when what it hangs on isn't seen
    float water = -INFINITY; // the height of the water that mirrors it, if any does
    Vec3 pond{0};            // its middle, when it is no sea
    float pond_radius = INFINITY;
    float beam = 0; // how far it throws the two beams that turn around it

protected:
    void on_enter() override;
    void on_leave() override;
};
