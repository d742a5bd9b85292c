/*
 * Chooses what stands on the shelf, how many of an item one purchase brings and what that costs.
 * Unsold items are dropped from the catalog's list without changing its order.
 */
#include "game/economy/FishingShopStock.h"

#include "game/economy/ArtShopStock.h"

namespace FishingShopStock {

bool sells(const ItemData& item) { return item.price >= 0 && item.item_id != ArtShopStock::ART_KIT_ITEM_ID; }

std::vector<const ItemData*> get_stock_items(const ItemCatalog& catalog) {
    std::vector<const ItemData*> items = catalog.get_valid_items();
    std::erase_if(items, [](const ItemData* item) { return !sells(*item); });
    return items;
}

// With a max_stack of 20 and 15 owned this gives 5. A full stack gives 0, which get_purchase_cost
// answers with -1.
int64_t get_purchase_quantity(const ItemData& item, int64_t owned_quantity) {
    return item.is_bait() ? std::max<int64_t>(item.max_stack - owned_quantity, 0) : 1;
}

int64_t get_purchase_cost(const ItemData& item, int64_t quantity, bool is_bait_unlocked) {
    if (quantity <= 0 || !sells(item)) return -1;
    // The unlock price is charged whole, whatever the quantity; a negative one means that there is
    // none.
    return item.unlock_price >= 0 && !is_bait_unlocked ? item.unlock_price : item.price * quantity;
}

} // namespace FishingShopStock
