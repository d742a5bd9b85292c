#pragma once

#include "engine/physics/Area.h"
#include "game/fish/FishPool.h"
#include "game/world/SurfaceHeight.h"
#include "game/world/WaterType.h"

// Water in which one can fish, as far as its shape reaches.
class FishableWaterRegion : public Area {
public:
    FishableWaterRegion();
    static void describe(Fields& fields);

    std::vector<std::string> location_tags;
    WaterType::Type water_type = WaterType::FRESH_WATER;
    std::shared_ptr<const FishPool> fish_pool; // without one, nothing bites
    int selection_priority = 0;                // of two regions with one surface the greater wins
    SurfaceHeightMode surface_height_mode = SurfaceHeightMode::EXPLICIT;
    float surface_height = 0.3f;

    // In the world.
    float get_surface_height() const { return surface_height_of(*this, surface_height_mode, surface_height); }
};
