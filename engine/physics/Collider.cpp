/*
 * Reads layer and mask as signed ints, so that -1 sets all 32 bits, and looks up the first shape.
 */
#include "engine/physics/Collider.h"

#include "engine/core/Fields.h"
#include "engine/physics/CollisionShape.h"

void Collider::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add<Collider, int>("layer", [](Collider& node, int layer) { node.layer = uint32_t(layer); });
    fields.add<Collider, int>("mask", [](Collider& node, int mask) { node.mask = uint32_t(mask); });
}

CollisionShape* Collider::shape() { return first<CollisionShape>(); }
