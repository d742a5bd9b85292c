#pragma once

#include "engine/core/Node3D.h"
#include "engine/physics/Shape.h"

class Physics;

// One part of the form of the Collider above it.
class CollisionShape : public Node3D {
public:
    // In scenes: `box = 2 1 2`, `sphere = 0.5`, `capsule = 0.35 1.8` or `cylinder = 0.3 2` (radius and
    // height).
    static void describe(Fields& fields);

    const Shape& shape() const { return _shape; }
    void set_shape(Shape shape);
    bool has_shape() const { return _shape.kind != Shape::Kind::NONE; }

protected:
    void on_enter() override;
    void on_leave() override;

private:
    Shape _shape;
};
