#include "game/world/Tree.h"

#include "engine/drawing/MeshNode.h"

namespace {
constexpr float NEAR_CROWN = 1.2f, WIDE_CROWN = 1.7f; // so many of its radii
constexpr float TRUNK = 0.5f;                         // so close to its middle the trunk hides an animal
} // namespace

void Tree::on_ready() {
    ThinningModel::on_ready();
    for_each<MeshNode>([&](MeshNode& part) {
        if (!part.is_visible() || !part.mesh()) return;
        for (const Surface& surface : part.mesh()->surfaces)
            if (surface.name != "bark")
                for (const Vertex& vertex : surface.vertices) _crown.add(vertex.position);
    });
}

float Tree::_wanted_thinness(Vec3 eye, Vec3 animal) const {
    // A crown is as round as an egg. Seen so that it is a ball of radius 1, is the line of sight closer?
    const Transform place = world_transform();
    const auto to_ball = [&](Vec3 point) {
        return (place.to_local(point) - _crown.center()) / (_crown.size() * 0.5f);
    };
    const Vec3 from = to_ball(eye);
    // From inside, even a few leaves would be all that one sees.
    const float far = glm::length(from);
    if (far < NEAR_CROWN) return 1;
    const auto is_within = [](Vec3 from, Vec3 way, float distance) {
        const float part = std::clamp(-glm::dot(from, way) / glm::dot(way, way), 0.0f, 1.0f);
        return glm::length(from + way * part) < distance;
    };
    const Vec3 level(1, 0, 1), way = (animal - eye) * level; // a trunk beside the animal hides nothing
    const bool hides_animal =
        is_within(from, to_ball(animal) - from, 1) ||
        is_within((eye - place.position) * level, way - glm::normalize(way) * TRUNK, TRUNK);
    // The more of the picture it fills, the less of it may stay.
    return hides_animal ? glm::mix(1.0f, THINNEST, std::clamp(far - WIDE_CROWN, 0.0f, 1.0f)) : 0;
}
