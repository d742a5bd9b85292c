/*
 * Takes a form from scene fields or code and keeps Physics informed: entering the tree registers
 * the node, leaving it removes it again.
 */
#include "engine/physics/CollisionShape.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/physics/Physics.h"

void CollisionShape::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add<CollisionShape, Vec3>(
        "box", [](CollisionShape& node, Vec3 size) { node.set_shape(Shape::box(size)); });
    fields.add<CollisionShape, float>(
        "sphere", [](CollisionShape& node, float radius) { node.set_shape(Shape::sphere(radius)); });
    fields.add<CollisionShape, Vec2>(
        "capsule", [](CollisionShape& node, Vec2 size) { node.set_shape(Shape::capsule(size.x, size.y)); });
    fields.add<CollisionShape, Vec2>(
        "cylinder", [](CollisionShape& node, Vec2 size) { node.set_shape(Shape::cylinder(size.x, size.y)); });
}

void CollisionShape::set_shape(Shape shape) {
    _shape = std::move(shape);
    // Outside the tree there is no entry to mark. The one that on_enter() adds starts out stale
    // and is built from the form set by then.
    if (is_in_tree()) instance().physics().changed(*this);
}

void CollisionShape::on_enter() { instance().physics().add(*this); }
void CollisionShape::on_leave() { instance().physics().remove(*this); }
