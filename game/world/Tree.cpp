#include "game/world/Tree.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Stage.h"
#include "game/player/CameraArm.h"

namespace {
constexpr float THINNEST = 0.72f;  // enough to see an animal through the leaves
constexpr float NEAR_CROWN = 1.2f; // so many of its radii
constexpr float TRUNK = 0.5f;      // so close to its middle the trunk hides an animal
constexpr double SPEED = 3.5;      // per second
} // namespace

void Tree::on_ready() {
    for_each<MeshNode>([&](MeshNode& part) {
        if (!part.is_visible() || !part.mesh()) return;
        for (const Surface& surface : part.mesh()->surfaces)
            if (surface.name != "bark")
                for (const Vertex& vertex : surface.vertices) _crown.add(vertex.position);
    });
    set_frame_enabled(!_crown.is_empty());
}

float Tree::_wanted_thinness() const {
    const Camera* camera = instance().stage().camera();
    const auto* arm = camera ? dynamic_cast<const CameraArm*>(camera->parent()) : nullptr;
    if (!arm) return 0;
    // A crown is as round as an egg. Seen so that it is a ball of radius 1, is the line of sight closer?
    const Transform place = world_transform();
    const auto to_ball = [&](Vec3 point) {
        return (place.to_local(point) - _crown.center()) / (_crown.size() * 0.5f);
    };
    const Vec3 eye = to_ball(camera->world_position()), way = to_ball(arm->world_position()) - eye;
    // From inside, even a few leaves would be all that one sees.
    if (glm::length(eye) < NEAR_CROWN) return 1;
    const auto is_within = [](Vec3 from, Vec3 way, float distance) {
        const float part = std::clamp(-glm::dot(from, way) / glm::dot(way, way), 0.0f, 1.0f);
        return glm::length(from + way * part) < distance;
    };
    const Vec3 level(1, 0, 1), to_eye = (camera->world_position() - place.position) * level,
                               to_animal = (arm->world_position() - place.position) * level;
    return is_within(eye, way, 1) || is_within(to_eye, to_animal - to_eye, TRUNK) ? THINNEST : 0;
}

void Tree::on_frame(double seconds) {
    const float thinness = float(move_toward(_thinness, _wanted_thinness(), SPEED * seconds));
    if (std::exchange(_thinness, thinness) == thinness) return;
    for_each<Visual>([&](Visual& part) { part.set_transparency(thinness); });
}
