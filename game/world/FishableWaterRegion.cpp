/*
 * Sets up a water area that others find but that detects nobody itself, and names the fields which
 * a scene can fill in.
 */
#include "game/world/FishableWaterRegion.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "game/world/Layers.h"

FishableWaterRegion::FishableWaterRegion() {
    layer = Layers::WATER;
    mask = 0; // it is looked for and looks for nobody
}

void FishableWaterRegion::describe(Fields& fields) {
    Area::describe(fields);
    fields.add("location_tags", &FishableWaterRegion::location_tags);
    fields.add("water_type", &FishableWaterRegion::water_type, {"FRESH_WATER", "SALT_WATER", "OTHER"});
    // The scene gives a path, while the region keeps the pool itself. When the content has none
    // for that path, the setter returns false and fish_pool is null, even if it held a pool
    // before.
    fields.add<FishableWaterRegion, std::string>(
        "fish_pool", [](FishableWaterRegion& region, const std::string& path) {
            region.fish_pool = region.game()->content().get<FishPool>(path);
            return region.fish_pool != nullptr;
        });
    fields.add("selection_priority", &FishableWaterRegion::selection_priority);
    fields.add("surface_height_mode", &FishableWaterRegion::surface_height_mode,
               {"EXPLICIT", "PARENT_GLOBAL_Y"});
    fields.add("surface_height", &FishableWaterRegion::surface_height);
}
