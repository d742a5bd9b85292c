/*
 * Gives a kind of water its mask bit and its label.
 */
#include "game/world/WaterType.h"

namespace WaterType {

// SALT_WATER is 1, so its bit is 2; OTHER gets 0 and matches no mask.
int mask_for(int type) { return type == FRESH_WATER || type == SALT_WATER ? 1 << type : 0; }

std::string label(int type) {
    return type == FRESH_WATER ? "Fresh Water" : type == SALT_WATER ? "Salt Water" : "Other";
}

} // namespace WaterType
