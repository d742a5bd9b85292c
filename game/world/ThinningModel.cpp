/*
 * When ready, measures the visible meshes apart from their bark. Each frame it then asks how much
 * it is in the camera's way, settles on a goal and moves its transparency toward that. Subclasses
 * change the question by overriding _wanted_thinness; the settling and fading stay here.
 */
#include "game/world/ThinningModel.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Lamp.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Stage.h"
#include "game/player/CameraArm.h"

void ThinningModel::on_ready() {
    set_frame_enabled(true);
    for_each<MeshNode>([&](MeshNode& part) {
        if (!part.is_visible() || !part.mesh()) return;
        for (const Surface& surface : part.mesh()->surfaces)
            if (surface.name != "bark")
                for (const Vertex& vertex : surface.vertices) _round.add(vertex.position);
    });
}

float ThinningModel::_wanted_thinness(Vec3 eye, Vec3 animal) const {
    return Thinness::of_egg(world_transform(), _round, eye, animal);
}

float ThinningModel::_distance_to(Vec3 place) const {
    // Taking absolute values folds the box's eight corners into one. An axis on which the place
    // lies within the box comes out negative and counts as 0.
    const Vec3 from_middle = glm::abs(world_transform().to_local(place) - _round.center());
    return glm::length(glm::max(from_middle - _round.size() * 0.5f, Vec3(0)));
}

// A few leaves, or half of them, would hang like a net before the picture.
float ThinningModel::_settled(float in_the_way) const {
    constexpr float LITTLE = 0.02f, MUCH = 0.08f;
    // The exact comparison works because THINNEST is handed through unchanged. A value between it
    // and 1 goes on to the next line and becomes 1.
    if (in_the_way == Thinness::THINNEST) return in_the_way;
    // Two limits keep it from flickering: at 0.05 a visible model stays visible and a vanished one
    // stays vanished.
    return in_the_way > (_thinness > 0.5f ? LITTLE : MUCH) ? 1.0f : 0.0f;
}

void ThinningModel::on_frame(double seconds) {
    constexpr double SPEED = 3.5; // per second
    const Camera* camera = instance().stage().camera();
    const auto* arm = camera ? dynamic_cast<const CameraArm*>(camera->parent()) : nullptr;
    float in_the_way = arm ? _wanted_thinness(camera->world_position(), arm->world_position()) : 0;
    if (arm && arm->watched)
        in_the_way = std::max(in_the_way, _wanted_thinness(camera->world_position(), *arm->watched));
    // At this speed the whole way from 0 to 1 takes about 0.29 seconds.
    const float thinness = float(move_toward(_thinness, _settled(in_the_way), SPEED * seconds));
    // Stores the new value and compares the old one, so the parts are visited only when something
    // changed.
    if (std::exchange(_thinness, thinness) == thinness) return;
    for_each<Visual>([&](Visual& part) { part.set_transparency(thinness); });
    for_each<Lamp>([&](Lamp& lamp) { lamp.transparency = thinness; });
}
