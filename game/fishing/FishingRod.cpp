/*
 * Bends a rod by shifting the vertices of its own copies of the meshes. The first pull makes the
 * copies and keeps the straight originals. Later pulls work out each vertex from the straight one,
 * so errors don't pile up.
 */
#include "game/fishing/FishingRod.h"

#include "engine/drawing/MeshNode.h"

void FishingRod::pull_toward(Vec3 place, float strength) {
    constexpr float MOST_BEND = 0.6f;
    if (!_tip) _make_bendable();
    if (!_tip) return;
    const Vec3 way = world_transform().to_local(place) - _tip_at_rest;
    const Vec3 across(way.x, way.y, 0); // the rod lies along its Z axis
    _bend(glm::length(across) > 0.01f ? glm::normalize(across) * strength * MOST_BEND : Vec3(0));
}

void FishingRod::_bend(Vec3 tip_offset) {
    // An unchanged offset ends here, which spares a rod at rest the work on its vertices.
    if (std::exchange(_offset, tip_offset) == tip_offset) return;
    // The thin end gives way most.
    const auto bent = [&](Vec3 point) {
        // Squared below, so a point halfway along moves a quarter as far as the tip.
        const float along = std::clamp(point.z / _tip_at_rest.z, 0.0f, 1.0f);
        return point + tip_offset * along * along;
    };
    for (const Part& part : _parts) {
        for (size_t i = 0; i < part.straight->surfaces.size(); ++i) {
            const std::vector<Vertex>& straight = part.straight->surfaces[i].vertices;
            std::vector<Vertex>& vertices = part.bent->surfaces[i].vertices;
            for (size_t j = 0; j < vertices.size(); ++j) vertices[j].position = bent(straight[j].position);
        }
        part.bent->changed();
    }
    _tip->set_position(bent(_tip_at_rest));
}

void FishingRod::_make_bendable() {
    _tip = at<Node3D>("FishingRodTip");
    if (!_tip) return;
    _tip_at_rest = _tip->position();
    for_each<MeshNode>([&](MeshNode& node) {
        if (!node.mesh()) return;
        _parts.push_back({node.mesh(), std::make_shared<Mesh>(*node.mesh())});
        node.set_mesh(_parts.back().bent);
    });
}
