/*
 * A tree is in the way as much as its round part or its trunk, whichever is more.
 */
#include "game/world/Tree.h"

float Tree::_wanted_thinness(Vec3 eye, Vec3 animal) const {
    return std::max(ThinningModel::_wanted_thinness(eye, animal),
                    Thinness::of_post(world_position(), eye, animal));
}
