#pragma once

#include <functional>

#include "game/inventory/PlayerHotbar.h"

// An item of the bag as the menu lists it.
struct ShownItem {
    const ItemData* item;
    int64_t quantity;

    const std::string& id() const { return item->item_id; }
};

// Those that are wanted: by their kind, and then by their names.
std::vector<ShownItem> sort_items(const std::vector<OwnedItem>& owned, const ItemCatalog& catalog,
                                  const std::function<bool(const ItemData&)>& is_wanted);
// Counted from 1; 0 when no slot holds it.
int find_hotbar_slot(const PlayerHotbar& hotbar, std::string_view item_id);
