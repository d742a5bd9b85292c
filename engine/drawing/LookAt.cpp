/*
 * Works out how far a bone must turn to face the target, limits yaw and pitch separately and hands
 * the rotation to the skeleton.
 */
#include "engine/drawing/LookAt.h"

#include "engine/core/Fields.h"
#include "engine/drawing/Skeleton.h"

namespace {

// Turns freely up to a part of the limit, and from there ever more slowly towards it.
float damped(float angle, float limit, float threshold) {
    // With a limit of 45 degrees and a threshold of 0.65, 29.25 are free and 15.75 remain; an
    // angle of 45 comes out as about 39.2.
    const float free = limit * threshold, beyond = std::abs(angle) - free;
    if (beyond <= 0 || limit <= 0) return std::clamp(angle, -limit, limit);
    const float rest = limit - free;
    return std::copysign(free + rest * (1 - std::exp(-beyond / rest)), angle);
}

} // namespace

void LookAt::describe(Fields& fields) {
    fields.add("bone", &LookAt::bone);
    fields.add("influence", &LookAt::influence);
}

void LookAt::apply(Skeleton& skeleton) const {
    const int turned = skeleton.bone(bone);
    if (turned < 0 || !target || influence <= 0) return;
    // Both positions are in the skeleton's space, so the limits hold relative to the body.
    const Vec3 way = skeleton.world_transform().to_local(target->world_position()) -
                     skeleton.bone_transform(turned).position;
    const float flat = glm::length(Vec2(way.x, way.z));
    // A target right at the bone gives no direction.
    if (flat + std::abs(way.y) < 1e-4f) return;
    // Minus Z is straight ahead and gives a yaw of 0.
    const float yaw = damped(std::atan2(-way.x, -way.z), yaw_limit, damping_threshold);
    const float pitch = damped(std::atan2(way.y, flat), pitch_limit, damping_threshold);
    skeleton.turn_bone(turned,
                       yaw_rotation(yaw * influence) * glm::angleAxis(pitch * influence, Vec3(1, 0, 0)));
}
