#include "game/world/Building.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Visual.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"

void Building::on_ready() {
    ThinningModel::on_ready();
    for_each<Visual>([](Visual& part) { part.keeps_shadow = false; });
}

float Building::_wanted_thinness(Vec3 eye, Vec3 animal) const {
    constexpr float HALF_A_HEAD = 0.3f, NEAR = 0.8f, CLOSE_UP = 3;
    // Who wants to see a wall from close by, to paint on it, has brought his camera near.
    if (_distance_to(eye) < NEAR && glm::distance(eye, animal) > CLOSE_UP) return 1;
    const auto hit = instance().physics().ball(animal, eye, HALF_A_HEAD);
    const Node* node = hit ? hit->node : nullptr;
    while (node && node != this) node = node->parent();
    return node ? 1 : 0; // so near, what is left of its walls would be all that one sees
}
