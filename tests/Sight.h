#pragma once

#include "engine/core/Instance.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "game/world/ThinningModel.h"

// Whether an eye sees a part of an animal. What thins out before the camera hides nobody.
inline bool is_seen(Instance& game, Vec3 part, Vec3 eye) {
    Physics::Search search;
    while (const auto hit = game.physics().ray(part, eye, search)) {
        const Node* node = hit->node;
        while (node && !dynamic_cast<const ThinningModel*>(node)) node = node->parent();
        if (!node) return false;
        search.except.push_back(hit->node);
    }
    return true;
}
