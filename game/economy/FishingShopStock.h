#pragma once

#include "game/items/ItemCatalog.h"

// What the fishing shop's shelf holds, and for how much. A bait is bought by the stack, as many as are
// missing; its first purchase costs its unlock price.
namespace FishingShopStock {

// In the order of the shelf. The art kit stands with the paint.
std::vector<const ItemData*> get_stock_items(const ItemCatalog& catalog);
bool sells(const ItemData& item);

int64_t get_purchase_quantity(const ItemData& item, int64_t owned_quantity);
// -1 for what can't be bought.
int64_t get_purchase_cost(const ItemData& item, int64_t quantity, bool is_bait_unlocked);

} // namespace FishingShopStock
