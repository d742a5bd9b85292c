/*
 * Makes the mesh of a surf ribbon for each salt-water configuration and writes it below the
 * content folder. on_ready() collects the configurations, and rebuild_all() then takes them in
 * order through _rebuild(). That fetches the terrain's triangles in the map's space, has
 * ShorelineRibbonGenerator make the ribbon from them, and saves it. The paths kept in the results
 * can finally be shown as lines, at the stage that debug_path_stage chooses.
 */
#include "tools/content/ShorelineRibbonBaker.h"

#include <fstream>

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/LineNode.h"
#include "engine/drawing/MeshNode.h"
#include "engine/physics/CollisionShape.h"

void ShorelineRibbonConfig::describe(Fields& fields) {
    fields.add("terrain_source", &ShorelineRibbonConfig::terrain_source);
    fields.add("water_type", &ShorelineRibbonConfig::water_type, {"FRESH_WATER", "SALT_WATER", "OTHER"});
    fields.add("water_height", &ShorelineRibbonConfig::water_height);
    fields.add("bounds_corner", &ShorelineRibbonConfig::bounds_corner);
    fields.add("bounds_size", &ShorelineRibbonConfig::bounds_size);
    fields.add("water_reference", &ShorelineRibbonConfig::water_reference);
    fields.add("water_is_inside", &ShorelineRibbonConfig::water_is_inside);
    fields.add("output_resource_path", &ShorelineRibbonConfig::output_resource_path);
    fields.add("simplification_tolerance", &ShorelineRibbonConfig::simplification_tolerance);
    fields.add("smoothing_iterations", &ShorelineRibbonConfig::smoothing_iterations);
    fields.add("resample_spacing", &ShorelineRibbonConfig::resample_spacing);
}

void ShorelineRibbonBaker::describe(Fields& fields) {
    Node3D::describe(fields);
    // The names stand in the order of DebugStage, so a new stage needs its name at the same place.
    fields.add("debug_path_stage", &ShorelineRibbonBaker::debug_path_stage,
               {"OFF", "RAW", "SIMPLIFIED", "SMOOTHED"});
}

void ShorelineRibbonBaker::on_ready() {
    // Only direct children count, and children of another type are passed over.
    for (Node* child : children())
        if (auto* config = dynamic_cast<ShorelineRibbonConfig*>(child)) water_bodies.emplace_back(config);
}

std::vector<ShorelineRibbonBaker::Result> ShorelineRibbonBaker::rebuild_all() {
    std::vector<Result> results;
    for (const Ref<ShorelineRibbonConfig>& config : water_bodies) {
        std::optional<Result> result = _rebuild(config.get());
        // The first failure ends the run and drops the results gathered so far, but ribbons
        // already written stay on the disk and the debug lines stay as they were. With no
        // configurations the answer is empty as well.
        if (!result) return {};
        results.push_back(std::move(*result));
    }
    _draw_debug_paths(results);
    return results;
}

std::optional<ShorelineRibbonBaker::Result> ShorelineRibbonBaker::_rebuild(ShorelineRibbonConfig* config) {
    Log& log = instance().log();
    // Logs the problem and gives the empty answer, so that each check below can end the method in
    // one line.
    const auto fail = [&](const std::string& problem) {
        log.error("%s", problem);
        return std::nullopt;
    };
    if (!config) return fail("Shoreline ribbon configuration is missing.");
    Result result;
    result.water_type = config->water_type;
    result.output_path = config->output_resource_path;
    // Other water still gives a result, with its type and path, so that the results match
    // water_bodies one to one. It is returned before the checks, so it may lack a terrain source.
    result.skipped = config->water_type != WaterType::SALT_WATER;
    if (result.skipped) return result;
    auto* source = config->terrain_source.empty() ? nullptr : at<Node3D>(config->terrain_source);
    if (!source) return fail(format("Shoreline terrain source was not found: %s", config->terrain_source));
    if (config->output_resource_path.empty()) return fail("Shoreline output resource path is empty.");
    const std::vector<Vec3> triangles = _triangles_of(*source);
    if (triangles.empty()) return fail("Configured shoreline terrain source exposes no triangles.");

    // Fills only the part that comes from the generator. The fields set above belong to the
    // derived Result and are kept.
    static_cast<ShorelineRibbonGenerator::Result&>(result) =
        ShorelineRibbonGenerator::generate(triangles, {config->water_height,
                                                       {config->bounds_corner, config->bounds_size},
                                                       config->water_reference,
                                                       config->water_is_inside,
                                                       config->simplification_tolerance,
                                                       config->smoothing_iterations,
                                                       config->resample_spacing});
    result.water_height = config->water_height;

    // Written aside first, so that the game never finds half a ribbon.
    const std::filesystem::path file =
        instance().content().folder() / (config->output_resource_path + ".mesh");
    // In the same folder as the final file, so that renaming only changes the name: "surf/bay" is
    // written to surf/bay.mesh.new and becomes surf/bay.mesh.
    const std::filesystem::path aside = file.string() + ".new";
    std::error_code error;
    // Its error is not looked at here. Without the folder the stream cannot open, and that is
    // noticed below.
    std::filesystem::create_directories(file.parent_path(), error);
    std::ofstream out(aside, std::ios::binary);
    out << result.mesh->to_bytes();
    // Closed before the check, because closing writes out what is still buffered and a full disk
    // may show only then.
    out.close();
    if (!out)
        error = std::make_error_code(std::errc::io_error);
    else
        std::filesystem::rename(aside, file, error);
    if (error) return fail(format("Failed to save %s: %s", config->output_resource_path, error.message()));
    // Only a warning: the empty ribbon has been written and counts as a result.
    if (result.triangle_count == 0)
        log.warning("The ribbon %s is empty: do its bounds hold a shore?", config->output_resource_path);
    return result;
}

// Returns three corners for each triangle, in the map's space. A source that is neither a shape
// with triangles nor a node with a mesh gives an empty list, which _rebuild() reports as a
// failure. The corners are a copy, so the source itself is not moved.
std::vector<Vec3> ShorelineRibbonBaker::_triangles_of(Node3D& source) {
    std::vector<Vec3> corners;
    if (const auto* shape = dynamic_cast<const CollisionShape*>(&source); shape && shape->shape().triangles)
        corners = *shape->shape().triangles;
    if (const auto* mesh = dynamic_cast<const MeshNode*>(&source); mesh && mesh->mesh())
        corners = mesh->mesh()->triangles();
    const auto* map = dynamic_cast<const Node3D*>(parent());
    // Out of the source's space into the world, and from there into the map's. With the map at x =
    // 10 and the source at x = 12, neither turned, a corner at 1 comes to 3. If the parent has no
    // place of its own, world places are used.
    const Transform to_map =
        (map ? map->world_transform().inverse() : Transform()) * source.world_transform();
    for (Vec3& corner : corners) corner = to_map.to_world(corner);
    return corners;
}

void ShorelineRibbonBaker::_draw_debug_paths(const std::vector<Result>& results) {
    constexpr const char* NAME = "_ShorelinePathDebug";
    // Comes before the test for OFF, so that switching the stage off also removes the old lines,
    // and a rebuild never leaves two nodes of this name.
    if (Node* before = node_at(NAME)) take(*before);
    if (debug_path_stage == DebugStage::OFF) return;
    std::vector<Vec3> segments;
    for (const Result& result : results) {
        if (result.skipped) continue;
        const auto& paths = debug_path_stage == DebugStage::RAW          ? result.raw_paths
                            : debug_path_stage == DebugStage::SIMPLIFIED ? result.simplified_paths
                                                                         : result.smoothed_paths;
        for (const auto& [points, closed] : paths)
            for (size_t i = 0; points.size() >= 2 && i + (closed ? 0 : 1) < points.size(); ++i)
                for (const Vec2 end : {points[i], points[(i + 1) % points.size()]})
                    segments.emplace_back(end.x, result.water_height + 0.06f, end.y);
    }
    auto& lines = add_new<LineNode>(NAME);
    lines.color = {1.0f, 0.35f, 0.65f, 1};
    lines.set_segments(segments);
}
