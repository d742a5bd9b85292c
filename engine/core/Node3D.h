#pragma once

#include "engine/core/Node.h"

// A node with a place in the world, which its children share, and which can be hidden with them.
class Node3D : public Node {
public:
    static void describe(Fields& fields);

    const Transform& transform() const { return _transform; }
    void set_transform(const Transform& transform);
    Vec3 position() const { return _transform.position; }
    void set_position(Vec3 position);
    Quat rotation() const { return _transform.rotation; }
    void set_rotation(Quat rotation);
    float yaw() const { return yaw_of(_transform.rotation); }
    void set_yaw(float yaw) { set_rotation(yaw_rotation(yaw)); }
    Vec3 scale() const { return _transform.scale; }
    void set_scale(Vec3 scale);

    Transform world_transform() const;
    void set_world_transform(const Transform& transform);
    Vec3 world_position() const { return world_transform().position; }
    void set_world_position(Vec3 position);

    // What moves in ticks is drawn between its last two ticks, with everything below it.
    Transform drawn_world_transform() const;
    // After a jump to another place: draws it there at once.
    void end_interpolation() { _moved_in_tick = -1; }

    bool is_visible() const { return _is_visible; }
    void set_visible(bool visible) { _is_visible = visible; }
    bool is_visible_in_tree() const;

private:
    Transform _drawn_transform() const;
    const Node3D* _parent_3d() const { return dynamic_cast<const Node3D*>(parent()); }

    Transform _transform, _before_tick;
    int64_t _moved_in_tick = -1;
    bool _is_visible = true;
};
