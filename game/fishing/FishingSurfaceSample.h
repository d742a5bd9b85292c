#pragma once

#include "game/world/FishableWaterRegion.h"

class Clock;

// What lies under a point of the world: a water's surface, solid ground, or nothing.
struct FishingSurfaceSample {
    bool has_surface = false;
    Vec3 position{0, 0, 0};
    Vec3 normal = UP;
    Ref<FishableWaterRegion> water_region;
    bool is_water_surface = false;

    // Something lives in it.
    bool is_fishable() const { return is_water_surface && water_region && water_region->fish_pool; }
    // Where something lies flat on it and rides its swell.
    Vec3 get_marker_position(float vertical_offset, const Clock& clock) const;
    // Where a bobber comes to rest: in the water, or on the ground.
    Vec3 get_bobber_position(float solid_clearance) const;
};
