#pragma once

#include <map>

#include "engine/drawing/Mesh.h"

// What a .glb file below content/ holds. Shared by all games; Model makes nodes of it.
struct ModelFile {
    struct Part {
        std::string name;
        Transform transform;
        int parent = -1; // parts come after their parents
        std::shared_ptr<const Mesh> mesh;
        bool is_skeleton = false; // holds the bones and, as children, the skinned meshes
    };
    struct Bone {
        std::string name;
        int parent = -1;
        Transform rest;    // in its parent bone
        Mat4 from_rest{1}; // from the skeleton's space into the bone's own at rest
    };
    // The places of one bone over time.
    struct Track {
        int bone;
        std::vector<float> position_times, rotation_times, scale_times;
        std::vector<Vec3> positions, scales;
        std::vector<Quat> rotations;
    };
    struct Clip {
        float seconds = 0;
        std::vector<Track> tracks;
    };

    std::vector<Part> parts;
    std::vector<Bone> bones;
    std::map<std::string, Clip, std::less<>> clips;

    static std::shared_ptr<const ModelFile> load(Content& content, const std::string& path);
};
