/*
 * Calls an item sound when it has an id, a name and stack fields that agree.
 */
#include "game/items/ItemData.h"

#include "engine/core/Text.h"

bool ItemData::is_valid() const {
    return !item_id.empty() && !Text::trim(display_name).empty() && max_stack >= 1 &&
           (stackable || max_stack == 1);
}
