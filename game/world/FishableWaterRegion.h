#pragma once

#include "engine/physics/Area.h"
#include "game/fish/FishPool.h"
#include "game/world/WaterType.h"

// Water in which one can fish, as far as its shape reaches.
class FishableWaterRegion : public Area {
public:
    enum class SurfaceHeightMode : int { EXPLICIT, PARENT_GLOBAL_Y };

    FishableWaterRegion();
    static void describe(Fields& fields);

    std::vector<std::string> location_tags;
    WaterType::Type water_type = WaterType::FRESH_WATER;
    std::shared_ptr<const FishPool> fish_pool; // without one, nothing bites
    int selection_priority = 0;                // of two regions with one surface the greater wins
    SurfaceHeightMode surface_height_mode = SurfaceHeightMode::EXPLICIT;
    double surface_height = 0.3;

    // In the world.
    double get_surface_height() const;
};
