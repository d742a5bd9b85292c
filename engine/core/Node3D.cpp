/*
 * Keeps a node's place relative to its parent and derives from it the place in the world, the
 * place to draw and the visibility. Changes of place go through set_transform(), which also
 * remembers where the node stood before the current tick, and _drawn_transform() blends from
 * there. Walks upward use _parent_3d(), so they end at the first parent that is no Node3D.
 */
#include "engine/core/Node3D.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"

void Node3D::describe(Fields& fields) {
    fields.add("position", &Node3D::set_position);
    fields.add<Node3D, double>(
        "yaw", [](Node3D& node, double degrees) { node.set_yaw(float(glm::radians(degrees))); });
    // The rightmost factor turns first: z, then x, then the yaw about y.
    fields.add<Node3D, Vec3>("turned", [](Node3D& node, Vec3 degrees) {
        const Vec3 angles = glm::radians(degrees);
        node.set_rotation(yaw_rotation(angles.y) * glm::angleAxis(angles.x, Vec3(1, 0, 0)) *
                          glm::angleAxis(angles.z, Vec3(0, 0, 1)));
    });
    fields.add("scale", &Node3D::set_scale);
    fields.add("visible", &Node3D::set_visible);
}

void Node3D::set_transform(const Transform& transform) {
    if (is_in_tree() && instance().is_ticking()) {
        // Only the first change in a tick stores the old transform: going from 0 to 1 to 3 within
        // one tick keeps 0, so drawing blends from 0 to 3.
        if (std::exchange(_moved_in_tick, instance().tick_count()) != instance().tick_count())
            _before_tick = _transform;
    } else {
        // A change outside a tick shows at once and drops a blend still under way.
        _moved_in_tick = -1;
    }
    _transform = transform;
}

void Node3D::set_position(Vec3 position) { set_transform({position, _transform.rotation, _transform.scale}); }
void Node3D::set_rotation(Quat rotation) { set_transform({_transform.position, rotation, _transform.scale}); }
void Node3D::set_scale(Vec3 scale) { set_transform({_transform.position, _transform.rotation, scale}); }

Transform Node3D::world_transform() const {
    const Node3D* above = _parent_3d();
    return above ? above->world_transform() * _transform : _transform;
}

void Node3D::set_world_transform(const Transform& transform) {
    const Node3D* above = _parent_3d();
    set_transform(above ? above->world_transform().inverse() * transform : transform);
}

void Node3D::set_world_position(Vec3 position) {
    const Node3D* above = _parent_3d();
    set_position(above ? above->world_transform().to_local(position) : position);
}

Transform Node3D::_drawn_transform() const {
    // A node that the latest tick didn't move is at rest, and its stored start is out of date.
    if (!is_in_tree() || _moved_in_tick != instance().tick_count()) return _transform;
    return mix(_before_tick, _transform, instance().tick_fraction());
}

Transform Node3D::drawn_world_transform() const {
    const Node3D* above = _parent_3d();
    return above ? above->drawn_world_transform() * _drawn_transform() : _drawn_transform();
}

bool Node3D::is_visible_in_tree() const {
    const Node3D* above = _parent_3d();
    return _is_visible && (!above || above->is_visible_in_tree());
}
