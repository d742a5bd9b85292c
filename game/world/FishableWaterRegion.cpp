#include "game/world/FishableWaterRegion.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"

FishableWaterRegion::FishableWaterRegion() {
    constexpr uint32_t FISHABLE_WATER = 4;
    layer = FISHABLE_WATER;
    mask = 0; // it is looked for and looks for nobody
}

void FishableWaterRegion::describe(Fields& fields) {
    Area::describe(fields);
    fields.add("location_tags", &FishableWaterRegion::location_tags);
    fields.add("water_type", &FishableWaterRegion::water_type, {"FRESH_WATER", "SALT_WATER", "OTHER"});
    fields.add<FishableWaterRegion, std::string>("fish_pool", [](FishableWaterRegion& region, const std::string& path) {
        region.fish_pool = region.game()->content().get<FishPool>(path);
        if (!region.fish_pool) region.game()->log().error("There is no fish pool %s", path);
    });
    fields.add("selection_priority", &FishableWaterRegion::selection_priority);
    fields.add("surface_height_mode", &FishableWaterRegion::surface_height_mode, {"EXPLICIT", "PARENT_GLOBAL_Y"});
    fields.add("surface_height", &FishableWaterRegion::surface_height);
}

double FishableWaterRegion::get_surface_height() const {
    const auto* above = dynamic_cast<const Node3D*>(parent());
    if (surface_height_mode == SurfaceHeightMode::PARENT_GLOBAL_Y && above) return above->world_position().y;
    return surface_height;
}
