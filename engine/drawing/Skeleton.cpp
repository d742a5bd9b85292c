/*
 * Turns a pose, given bone by bone within the parents, into places in the skeleton's space and
 * matrices for skinned vertices. set_file() must come first, with a file that isn't null, and a
 * pose can't have more bones than that file.
 */
#include "engine/drawing/Skeleton.h"

#include "engine/drawing/BoneAttachment.h"
#include "engine/drawing/LookAt.h"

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
    // The order matters: LookAts need placed bones and may turn them, the skin is taken from the
    // result, and attachments come last to follow it. An attachment whose bone isn't found gets
    // the identity and sits at the skeleton's origin.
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
    // Chosen so that above * own becomes turn * above * own. All bones are placed again, so
    // children follow and a further turn starts from true parents; the skin is left to set_pose().
    own = glm::inverse(above) * turn * above * own;
    _place_bones();
}
