#pragma once

#include "engine/core/Node3D.h"

class LookAt;
class Skeleton;

// An animal that nobody plays, such as the shopkeeper. It can follow somebody with its eyes.
class WorldCharacterDisplay : public Node3D {
public:
    static void describe(Fields& fields);

    // Options of the appearance catalog.
    std::string species_id = "round", fur_color_id = "white", ears_id = "none", tail_id = "none",
                eyes_id = "simple_shine", nose_id = "dog_round", mouth_id = "three";

    bool head_look_enabled = false;
    float look_target_height = 1.25f;                 // above the feet of whom it looks at
    float head_yaw_limit = 50, head_pitch_limit = 22; // in degrees
    float head_blend_seconds = 0.3f;

    void set_head_look_target(Node3D* target) { _target = target; }
    void set_head_look_active(bool active) { _is_looking = active; }
    // Just above the head.
    Vec3 get_head_anchor_position() const;

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    void _prepare_head_look();

    Ref<Node3D> _target;
    bool _is_looking = false;
    Skeleton* _skeleton = nullptr;
    Node3D* _look_target = nullptr;
    LookAt* _look_modifier = nullptr;
};
