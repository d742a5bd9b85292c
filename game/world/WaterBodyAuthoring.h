#pragma once

#include "engine/core/Node3D.h"
#include "game/fish/FishPool.h"
#include "game/world/Authored.h"
#include "game/world/WaterType.h"

struct Material;

// One body of water: its visible surface, where one can fish in it and where it notices who sinks. Its root
// stands at the surface, and its size gives all of them theirs.
class WaterBodyAuthoring : public Node3D, public Authored {
public:
    static void describe(Fields& fields);

    // Each setting takes effect at once in the world, and else on entering it.
    void set_surface_size(Vec2 size); // in metres, along x and z
    void set_water_material(std::shared_ptr<Material> material);
    void set_fishing_depth(float depth);
    void set_fish_pool(std::shared_ptr<const FishPool> pool);
    void set_selection_priority(int priority);
    void set_recovery_depth(float depth);

    const std::shared_ptr<Material>& water_material() const { return _water_material; }
    const std::shared_ptr<const FishPool>& fish_pool() const { return _fish_pool; }

    // Where its parts lie, seen from here.
    std::string visual_water_path = "VisualWater";
    std::string fishing_region_path = "FishingRegion", fishing_shape_path = "FishingRegion/Shape";
    std::string recovery_region_path = "RecoveryRegion", recovery_shape_path = "RecoveryRegion/Shape";

    std::vector<std::string> authoring_warnings() override;

protected:
    void on_enter() override;

private:
    void _update();

    Vec2 _surface_size{10, 10};
    std::shared_ptr<Material> _water_material;
    float _fishing_depth = 4, _recovery_depth = 4.8f;
    std::shared_ptr<const FishPool> _fish_pool;
    WaterType::Type _water_type = WaterType::FRESH_WATER;
    std::vector<std::string> _location_tags;
    int _selection_priority = 0;
};
