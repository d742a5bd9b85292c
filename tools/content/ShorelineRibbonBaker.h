#pragma once

#include "engine/core/Node3D.h"
#include "game/world/WaterType.h"
#include "tools/content/ShorelineRibbonGenerator.h"

// Which shore gets a ribbon, and where that is written. Lengths and places are those of the map.
class ShorelineRibbonConfig : public Node {
public:
    static void describe(Fields& fields);

    std::string terrain_source; // from the baker to a CollisionShape or a MeshNode
    WaterType::Type water_type = WaterType::FRESH_WATER;
    float water_height = 0;
    Vec2 bounds_corner{0, 0}, bounds_size{0, 0}, water_reference{0, 0};
    bool water_is_inside = true;
    std::string output_resource_path; // below content/, without an ending
    float simplification_tolerance = -1, resample_spacing = -1;
    int smoothing_iterations = -1;
};

// Makes the ribbons of surf along the salt-water shores. Its parent node is the map.
class ShorelineRibbonBaker : public Node3D {
public:
    static void describe(Fields& fields);

    struct Result : ShorelineRibbonGenerator::Result {
        bool skipped = false;
        std::string output_path;
        float water_height = 0;
        WaterType::Type water_type = WaterType::FRESH_WATER;
    };

    // Those of the scene, in their order.
    std::vector<Ref<ShorelineRibbonConfig>> water_bodies;
    enum class DebugStage { OFF, RAW, SIMPLIFIED, SMOOTHED } debug_path_stage = DebugStage::OFF;

    // Writes every ribbon. Nothing is returned when one of them fails; the log says why.
    std::vector<Result> rebuild_all();

protected:
    void on_ready() override;

private:
    std::optional<Result> _rebuild(ShorelineRibbonConfig* config);
    std::vector<Vec3> _triangles_of(Node3D& source);
    void _draw_debug_paths(const std::vector<Result>& results);
};
