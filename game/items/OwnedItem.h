/*
 * Pairs an item id with a quantity, compares both, and turns them into a dictionary for saving.
 */
#pragma once

#include "engine/core/Value.h"

// One stack that a player owns.
struct OwnedItem {
    std::string item_id;
    int64_t quantity = 1;

    bool is_valid() const { return !item_id.empty() && quantity > 0; }
    Dictionary to_save_dict() const { return {{"item_id", item_id}, {"quantity", quantity}}; }
    bool operator==(const OwnedItem&) const = default;
};
