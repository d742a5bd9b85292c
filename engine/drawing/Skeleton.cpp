#include "engine/drawing/Skeleton.h"

#include "engine/core/Fields.h"

void Skeleton::set_file(std::shared_ptr<const ModelFile> file) {
    _file = std::move(file);
    std::vector<Transform> rest;
    for (const ModelFile::Bone& bone : _file->bones) rest.push_back(bone.rest);
    set_pose(std::move(rest));
}

int Skeleton::bone(std::string_view name) const {
    for (size_t i = 0; i < bone_count(); ++i)
        if (_file->bones[i].name == name) return int(i);
    return -1;
}

Transform Skeleton::bone_transform(int bone) const {
    return bone >= 0 && size_t(bone) < _placed.size() ? _placed[size_t(bone)] : Transform();
}

void Skeleton::set_pose(std::vector<Transform> pose) {
    _pose = std::move(pose);
    _place_bones();
    for (Node* child : children())
        if (const auto* look = dynamic_cast<LookAt*>(child)) look->apply(*this);
    for (size_t i = 0; i < _placed.size(); ++i) _skin[i] = _placed[i].matrix() * _file->bones[i].from_rest;
    for (Node* child : children())
        if (auto* attached = dynamic_cast<BoneAttachment*>(child))
            attached->set_transform(bone_transform(bone(attached->bone)));
}

void Skeleton::_place_bones() {
    _placed.resize(_pose.size());
    _skin.resize(_pose.size());
    // The file names parents before their children.
    for (size_t i = 0; i < _pose.size(); ++i) {
        const int parent = _file->bones[i].parent;
        _placed[i] = parent < 0 ? _pose[i] : _placed[size_t(parent)] * _pose[i];
    }
}

void Skeleton::turn_bone(int bone, const Quat& turn) {
    if (bone < 0) return;
    const int parent = _file->bones[size_t(bone)].parent;
    const Quat above = parent < 0 ? Quat(1, 0, 0, 0) : _placed[size_t(parent)].rotation;
    Quat& own = _pose[size_t(bone)].rotation;
    own = glm::inverse(above) * turn * above * own;
    _place_bones();
}

void BoneAttachment::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("bone", &BoneAttachment::bone);
}

void LookAt::describe(Fields& fields) {
    fields.add("bone", &LookAt::bone);
    fields.add("influence", &LookAt::influence);
}

namespace {

// Turns freely up to a part of the limit, and from there ever more slowly towards it.
float damped(float angle, float limit, float threshold) {
    const float free = limit * threshold, beyond = std::abs(angle) - free;
    if (beyond <= 0 || limit <= 0) return std::clamp(angle, -limit, limit);
    const float rest = limit - free;
    return std::copysign(free + rest * (1 - std::exp(-beyond / rest)), angle);
}

} // namespace

void LookAt::apply(Skeleton& skeleton) const {
    const int turned = skeleton.bone(bone);
    if (turned < 0 || !target || influence <= 0) return;
    const Vec3 way = skeleton.world_transform().to_local(target->world_position()) -
                     skeleton.bone_transform(turned).position;
    const float flat = glm::length(Vec2(way.x, way.z));
    if (flat + std::abs(way.y) < 1e-4f) return;
    const float yaw = damped(std::atan2(-way.x, -way.z), yaw_limit, damping_threshold);
    const float pitch = damped(std::atan2(way.y, flat), pitch_limit, damping_threshold);
    skeleton.turn_bone(turned,
                       yaw_rotation(yaw * influence) * glm::angleAxis(pitch * influence, Vec3(1, 0, 0)));
}
