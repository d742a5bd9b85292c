#pragma once

#include "engine/physics/Collider.h"

// A body that goes where it is told and gives way to what is solid: an upright capsule, which is its first
// CollisionShape. It never turns or tips over, and bodies that walk don't push each other.
class CharacterBody : public Collider {
public:
    static void describe(Fields& fields);

    // Floating ones know neither floor nor slope and just slide along everything.
    bool is_floating = false;
    float steepest_floor = 50; // in degrees; steeper ground is a wall
    float step_height = 0.24f; // edges up to here are simply walked over

    // Where it wants to go, in units per second. move() takes out what was in the way.
    Vec3 velocity{0, 0, 0};

    // Goes on for so long. On the floor it follows the ground downhill, but lets go of it when it goes up.
    void move(double seconds);
    // As the last move found it.
    bool is_on_floor() const { return _is_on_floor; }

protected:
    // Lets go of the floor, as after a jump to another place.
    void leave_floor() { _is_on_floor = false; }

private:
    bool _is_on_floor = false, _is_wedged = false;
};
