#pragma once

#include "engine/core/Node3D.h"

class CollisionShape;

// Something that takes up room in the world: a StaticBody, a CharacterBody or an Area. Its form is that of
// the CollisionShapes below it.
class Collider : public Node3D {
public:
    static void describe(Fields& fields);

    uint32_t layer = 1; // a bit for each layer on which others find it
    uint32_t mask = 1;  // the layers that it looks for itself

    // The first of its shapes; none when it has no form.
    CollisionShape* shape();
};
