#pragma once

#include "engine/core/Node3D.h"
#include "engine/drawing/ModelFile.h"

// The bones of a model. Skinned meshes, BoneAttachments and LookAts are its direct children.
class Skeleton : public Node3D {
public:
    void set_file(std::shared_ptr<const ModelFile> file);

    // Its number, or -1.
    int bone(std::string_view name) const;
    size_t bone_count() const { return _file ? _file->bones.size() : 0; }
    // Where a bone is now, in the skeleton's own space and in the world.
    Transform bone_transform(int bone) const;
    Transform bone_world_transform(int bone) const { return world_transform() * bone_transform(bone); }

    // Each bone's place in its parent bone. What follows the bones is moved along.
    const std::vector<Transform>& pose() const { return _pose; }
    void set_pose(std::vector<Transform> pose);
    void turn_bone(int bone, const Quat& turn); // in the skeleton's space, about the bone's own origin

    // From the vertices at rest to where they are now.
    const std::vector<Mat4>& skin() const { return _skin; }

private:
    void _place_bones();

    std::shared_ptr<const ModelFile> _file;
    std::vector<Transform> _pose, _placed;
    std::vector<Mat4> _skin;
};
