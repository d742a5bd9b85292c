#pragma once

#include "engine/drawing/Model.h"

struct Mesh;

// A rod that bends when something pulls at its tip, which is a node below it.
class FishingRod : public Model {
public:
    // Bends toward a place in the world; 0 lets it spring back, and more than 1 would break it.
    void pull_toward(Vec3 place, float strength);

private:
    // Moves the tip so far from its place, in the rod's own space.
    void _bend(Vec3 tip_offset);
    struct Part {
        std::shared_ptr<const Mesh> straight;
        std::shared_ptr<Mesh> bent;
    };
    void _make_bendable();

    Ref<Node3D> _tip;
    Vec3 _tip_at_rest{0, 0, 0}, _offset{0, 0, 0};
    std::vector<Part> _parts;
};
