/*
 * Offers the paths and the scale switch of a prop as fields, and checks them on request. The
 * warnings are gathered rather than ending at the first, so one call names each fault it finds.
 */
#include "game/world/WorldProp.h"

#include "engine/core/Fields.h"
#include "engine/physics/Area.h"

void WorldProp::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("visual_root_path", &WorldProp::visual_root_path);
    fields.add("collision_root_path", &WorldProp::collision_root_path);
    fields.add("interaction_area_path", &WorldProp::interaction_area_path);
    fields.add("entrance_marker_path", &WorldProp::entrance_marker_path);
    fields.add("allow_non_uniform_scale", &WorldProp::allow_non_uniform_scale);
}

std::vector<std::string> WorldProp::authoring_warnings() {
    std::vector<std::string> result;
    // Only the visual root is required. The other three paths may stay empty and are checked once
    // they are filled in.
    if (visual_root_path.empty() || !at<Node3D>(visual_root_path))
        result.emplace_back("Assign a valid Visual root.");
    if (!collision_root_path.empty() && !at<Node3D>(collision_root_path))
        result.emplace_back("Assign a valid Collision root.");
    if (!interaction_area_path.empty() && !at<Area>(interaction_area_path))
        result.emplace_back("Assign a valid InteractionArea.");
    if (!entrance_marker_path.empty() && !at<Node3D>(entrance_marker_path))
        result.emplace_back("Assign a valid EntranceMarker.");
    const Vec3 size = scale();
    // The tolerance grows with the scale, as float errors do: 0.00001 up to a scale of 1, 0.001 at
    // 100.
    const float tolerance = 1e-5f * std::max(1.0f, std::abs(size.x));
    if (!allow_non_uniform_scale &&
        (std::abs(size.x - size.y) > tolerance || std::abs(size.y - size.z) > tolerance))
        result.emplace_back("Use uniform root scale so visuals and collision stay aligned.");
    return result;
}
