#pragma once

#include "engine/physics/Physics.h"
#include "game/fishing/FishingSurfaceSample.h"
#include "game/world/Layers.h"

// Where a bobber may fly, land and be reeled to. A player's aim and the host's verdict ask the same questions
// here.
class FishingSurfaceResolver {
public:
    uint32_t fishable_surface_mask = Layers::WATER, solid_surface_mask = Layers::SOLID;
    float query_radius = 0.08f;
    // It looks down from so far above the point or the reference height, whichever is higher.
    float ray_start_height = 100, ray_length = 240;
    float water_occlusion_tolerance =
        0.04f; // ground so close below the surface, or above it, hides the water
    float arc_sample_spacing = 0.3f;

    FishingSurfaceSample resolve_surface(Physics& world, Vec3 query_position, float reference_y) const;
    // What a cast hits on its way, before it lands.
    std::optional<Physics::Hit> find_first_cast_collision(Physics& world, Vec3 origin, Vec3 target,
                                                          float arc_height) const;
    // Where a bobber goes on its way back. Nothing fishable, and the place where it is, when it would run
    // aground there or a little further on.
    FishingSurfaceSample resolve_withdrawal_surface(Physics& world, Vec3 current_position,
                                                    Vec3 desired_position, Vec3 toward_player,
                                                    float reference_y, float shore_clearance) const;

private:
    FishableWaterRegion* _find_highest_water(Physics& world, Vec3 point, float top, float bottom) const;
};
