#pragma once

#include "engine/core/Node3D.h"

class MeshNode;

// The round shadow on the ground below an avatar. It grows small and pale as the animal leaves the ground.
class PlayerGroundShadow : public Node3D {
public:
    PlayerGroundShadow() { set_tick_enabled(true); }
    static void describe(Fields& fields);

    float probe_length = 3.5f;         // how far down from its probe it looks for ground
    float surface_offset = 0.018f;     // above the ground
    float full_opacity_height = 0.12f; // dark up to here
    float fade_end_height = 2;         // gone from here on
    float fade_speed = 10;             // per second
    float airborne_scale = 0.72f;

protected:
    void on_ready() override;
    void on_tick(double seconds) override;

private:
    void _place(Vec3 point, Vec3 normal);

    Node3D *_probe = nullptr, *_placement = nullptr;
    MeshNode* _visual = nullptr;
    Vec3 _visual_scale{1, 1, 1}; // of an animal of the usual size
    float _opacity = 0, _size = 1;
};
