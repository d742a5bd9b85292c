/*
 * Finds the island's spawn, shop and shoreline by path, and builds its terrain collision from what
 * is seen. On ready, a collision shape that is already there is kept unless a rebuild is asked
 * for; otherwise the triangles of the visual meshes are gathered into one shape. Nodes are looked
 * up anew on each call, so callers must expect null where one is missing. authoring_warnings
 * checks the paths for the scene's builders and changes nothing.
 */
#include "game/world/StarterIslandRegion.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/MeshNode.h"
#include "engine/physics/CollisionShape.h"
#include "game/world/FishingShopInteraction.h"

void StarterIslandRegion::describe(Fields& fields) {
    WorldRegion::describe(fields);
    fields.add("visual_mesh_path", &StarterIslandRegion::visual_mesh_path);
    fields.add("terrain_visual_root_path", &StarterIslandRegion::terrain_visual_root_path);
    fields.add("terrain_collision_shape_path", &StarterIslandRegion::terrain_collision_shape_path);
    fields.add("player_spawn_path", &StarterIslandRegion::player_spawn_path);
    fields.add("fishing_shop_path", &StarterIslandRegion::fishing_shop_path);
    fields.add("rebuild_terrain_collision_on_ready",
               &StarterIslandRegion::rebuild_terrain_collision_on_ready);
}

Transform StarterIslandRegion::get_player_spawn_transform() {
    const auto* marker = at<Node3D>(player_spawn_path);
    // Without a marker, players appear at the region's own origin.
    return marker ? marker->world_transform() : world_transform();
}

FishingShopInteraction* StarterIslandRegion::get_fishing_shop() {
    return at<FishingShopInteraction>(fishing_shop_path);
}
MeshNode* StarterIslandRegion::get_saltwater_shoreline_mesh() {
    return at<MeshNode>("ShorelineRibbons/Ocean");
}

bool StarterIslandRegion::has_terrain_collision() {
    const auto* shape = at<CollisionShape>(terrain_collision_shape_path);
    return shape && shape->has_shape();
}

void StarterIslandRegion::on_ready() {
    if (rebuild_terrain_collision_on_ready || !has_terrain_collision()) _build_terrain_collision();
}

void StarterIslandRegion::_build_terrain_collision() {
    Log& log = instance().log();
    Node* terrain = at<Node3D>(terrain_visual_root_path);
    // The root is preferred because all meshes below it are gathered; the single visual mesh is
    // the substitute.
    if (!terrain) terrain = at<Node3D>(visual_mesh_path);
    auto* owner = at<CollisionShape>(terrain_collision_shape_path);
    // Every failure returns before set_shape, so a shape that was there before a rebuild stays in
    // place.
    if (!terrain) return log.error("Starter island visual terrain root is unavailable.");
    if (!owner) return log.error("Starter island collision owner is unavailable.");

    bool has_mesh_nodes = false;
    std::vector<Vec3> triangles;
    // Corners go from their mesh to the world and from there into the region's space. With nothing
    // turned or scaled, a corner at x = 1 in a node at x = 103 becomes x = 4 for a region at x =
    // 100. The collision node's own transform doesn't enter into it.
    const Transform to_region = world_transform().inverse();
    terrain->for_each<MeshNode>([&](MeshNode& node) {
        // Set before the mesh is tested, so that the log can tell a terrain without mesh nodes
        // from one whose nodes hold no triangles.
        has_mesh_nodes = true;
        if (!node.mesh()) return;
        const Transform place = to_region * node.world_transform();
        for (const Vec3 corner : node.mesh()->triangles()) triangles.push_back(place.to_world(corner));
    });
    if (!has_mesh_nodes) return log.error("Starter island visual mesh is unavailable.");
    if (triangles.empty()) return log.error("Starter island terrain collision could not be created.");
    owner->set_shape(Shape::mesh(std::move(triangles)));
}

std::vector<std::string> StarterIslandRegion::authoring_warnings() {
    const auto* visual = at<MeshNode>(visual_mesh_path);
    // Trouble with the visual mesh is reported alone; only once that is settled are the other
    // paths checked, and those warnings come all together.
    if (!visual) return {"Terrain/Visual terrain mesh node is unavailable."};
    if (!visual->mesh()) return {"Terrain/Visual must provide the island mesh."};
    const std::pair<const std::string&, const char*> needed[] = {
        {terrain_collision_shape_path, "Terrain/Collision must provide a collision shape."},
        {terrain_visual_root_path, "Terrain/Visual root is missing for terrain collision generation."},
        {player_spawn_path, "PlayerSpawn marker is missing."},
        {fishing_shop_path, "Fishing Shop placement is missing."}};
    std::vector<std::string> result;
    for (const auto& [path, warning] : needed)
        if (!node_at(path)) result.emplace_back(warning);
    return result;
}
