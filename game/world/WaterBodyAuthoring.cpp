/*
 * Keeps the settings of one body of water and hands them to its visible plane, its fishing region
 * and its recovery region. The setters store a value and call _update, which finds the parts by
 * path each time and writes everything to them. Outside the tree _update does nothing, so on_enter
 * calls it again for what was set before. A part that is missing or of the wrong type is skipped
 * without a word there; authoring_warnings is what names it.
 */
#include "game/world/WaterBodyAuthoring.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/MeshNode.h"
#include "engine/physics/CollisionShape.h"
#include "game/world/FishableWaterRegion.h"
#include "game/world/PlayerWaterTrigger.h"

namespace {

// The setters hold sizes and depths to at least this, so neither the plane nor a box can become
// empty or turn inside out.
constexpr float LEAST_SIZE = 0.1f;

// Null counts as no box, so the result of a failed lookup can be passed straight in.
bool is_box(const CollisionShape* shape) { return shape && shape->shape().kind == Shape::Kind::BOX; }

} // namespace

void WaterBodyAuthoring::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("surface_size", &WaterBodyAuthoring::set_surface_size);
    fields.add<WaterBodyAuthoring, std::string>("water_material",
                                                [](WaterBodyAuthoring& body, const std::string& path) {
                                                    // The setter runs even when nothing was found, so
                                                    // null is stored then and the field reports failure.
                                                    body.set_water_material(body.game()->own<Material>(path));
                                                    return body.water_material() != nullptr;
                                                });
    fields.add("fishing_depth", &WaterBodyAuthoring::set_fishing_depth);
    fields.add<WaterBodyAuthoring, std::string>(
        "fish_pool", [](WaterBodyAuthoring& body, const std::string& path) {
            body.set_fish_pool(body.game()->content().get<FishPool>(path));
            return body.fish_pool() != nullptr;
        });
    // The names stand in the order of WaterType::Type, so a new kind has to be added in both
    // places. This field and the tags are written without _update and reach the fishing region the
    // next time that runs.
    fields.add("water_type", &WaterBodyAuthoring::_water_type, {"FRESH_WATER", "SALT_WATER", "OTHER"});
    fields.add("location_tags", &WaterBodyAuthoring::_location_tags);
    fields.add("selection_priority", &WaterBodyAuthoring::set_selection_priority);
    fields.add("recovery_depth", &WaterBodyAuthoring::set_recovery_depth);
    fields.add("visual_water_path", &WaterBodyAuthoring::visual_water_path);
    fields.add("fishing_region_path", &WaterBodyAuthoring::fishing_region_path);
    fields.add("fishing_shape_path", &WaterBodyAuthoring::fishing_shape_path);
    fields.add("recovery_region_path", &WaterBodyAuthoring::recovery_region_path);
    fields.add("recovery_shape_path", &WaterBodyAuthoring::recovery_shape_path);
}

void WaterBodyAuthoring::set_surface_size(Vec2 size) {
    // Each side is held to the minimum by itself: 0.05 by 20 becomes 0.1 by 20.
    _surface_size = glm::max(size, Vec2(LEAST_SIZE));
    _update();
}

void WaterBodyAuthoring::set_water_material(std::shared_ptr<Material> material) {
    _water_material = std::move(material);
    _update();
}

void WaterBodyAuthoring::set_fishing_depth(float depth) {
    _fishing_depth = std::max(depth, LEAST_SIZE);
    _update();
}

void WaterBodyAuthoring::set_fish_pool(std::shared_ptr<const FishPool> pool) {
    _fish_pool = std::move(pool);
    _update();
}

void WaterBodyAuthoring::set_selection_priority(int priority) {
    _selection_priority = priority;
    _update();
}

void WaterBodyAuthoring::set_recovery_depth(float depth) {
    _recovery_depth = std::max(depth, LEAST_SIZE);
    _update();
}

void WaterBodyAuthoring::on_enter() { _update(); }

void WaterBodyAuthoring::_update() {
    // The paths are followed from this node's place in the tree. Leaving early also lets the
    // fields be set in whatever order before entering.
    if (!is_in_tree()) return;
    if (auto* water = at<MeshNode>(visual_water_path)) {
        // Only a plane is made anew in the right size. Another mesh keeps its shape but still gets
        // the material.
        if (water->mesh() && water->mesh()->plane) water->set_mesh(Mesh::make_plane(_surface_size));
        water->set_override_material(_water_material);
    }
    if (auto* region = at<FishableWaterRegion>(fishing_region_path)) {
        region->fish_pool = _fish_pool;
        region->water_type = _water_type;
        region->location_tags = _location_tags;
        region->selection_priority = _selection_priority;
        // The surface is then read from the region's parent, which by the default path is this
        // node, standing at the water's surface.
        region->surface_height_mode = SurfaceHeightMode::PARENT_GLOBAL_Y;
    }
    // Both boxes hang down from the surface.
    if (auto* shape = at<CollisionShape>(fishing_shape_path); is_box(shape)) {
        // A box lies around its middle, so a depth of 4 puts that at -2 and the box reaches from 0
        // down to -4. Only the shape is moved, and its x and z stay as the scene has them.
        shape->set_position({shape->position().x, -_fishing_depth / 2, shape->position().z});
        // The second component of the surface size runs along z, hence y in the third place.
        shape->set_shape(Shape::box({_surface_size.x, _fishing_depth, _surface_size.y}));
    }
    // Here the region itself is lowered, to -2.4 for a depth of 4.8, and its shape keeps its own
    // place within it. The surface height is not disturbed as long as the region takes it from its
    // parent.
    if (auto* region = at<Node3D>(recovery_region_path))
        region->set_position({region->position().x, -_recovery_depth / 2, region->position().z});
    if (auto* shape = at<CollisionShape>(recovery_shape_path); is_box(shape))
        shape->set_shape(Shape::box({_surface_size.x, _recovery_depth, _surface_size.y}));
}

std::vector<std::string> WaterBodyAuthoring::authoring_warnings() {
    std::vector<std::string> warnings;
    const auto check = [&](bool is_right, const char* warning) {
        if (!is_right) warnings.emplace_back(warning);
    };
    // A scale would multiply the surface size: 10 metres at scale 2 would cover 20, while the
    // setting still said 10.
    check(scale() == Vec3(1), "Keep root scale at 1; resize water with Surface Size.");
    const auto* water = at<MeshNode>(visual_water_path);
    // _update resizes nothing but a plane, so with another mesh the visible water and the boxes
    // would differ in size.
    check(water && water->mesh() && water->mesh()->plane, "VisualWater must provide a plane mesh.");
    check(is_box(at<CollisionShape>(fishing_shape_path)), "FishingRegion must provide a box shape.");
    const auto* recovery = at<PlayerWaterTrigger>(recovery_region_path);
    check(recovery, "RecoveryRegion must use PlayerWaterTrigger.");
    // A missing region passes here, so that it brings one warning and not two. _update never sets
    // this mode for the recovery region, so the scene has to.
    check(!recovery || recovery->surface_height_mode == SurfaceHeightMode::PARENT_GLOBAL_Y,
          "RecoveryRegion must derive surface height from its parent.");
    check(is_box(at<CollisionShape>(recovery_shape_path)), "RecoveryRegion must provide a box shape.");
    const auto* fishing = at<FishableWaterRegion>(fishing_region_path);
    check(fishing, "FishingRegion must use FishableWaterRegion.");
    // _update sets this mode itself, so the check matters for a body that hasn't been updated in
    // the tree yet.
    check(!fishing || fishing->surface_height_mode == SurfaceHeightMode::PARENT_GLOBAL_Y,
          "FishingRegion must derive surface height from its parent.");
    check(bool(_water_material), "Assign a water material.");
    check(bool(_fish_pool), "Assign a fish pool.");
    return warnings;
}
