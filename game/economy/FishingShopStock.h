#pragma once

#include <string>
#include <vector>

// What the fishing shop's shelves hold, and for how much. Prices are in fish coins, -1 where there is none.
// A bait is bought by the stack, as many as are missing; its first purchase costs its unlock price.
namespace FishingShopStock {

constexpr int64_t WORM_MAX_STACK = 10; // of a bait that the item catalog doesn't know

int64_t get_price(std::string_view item_id);
std::vector<std::string> get_stock_item_ids(); // in the order of the shelf
int64_t get_unlock_price(std::string_view item_id);
bool is_bait_topoff(std::string_view item_id);

int64_t get_purchase_quantity(std::string_view item_id, int64_t owned_quantity,
                              int64_t stack_size = WORM_MAX_STACK);
int64_t get_purchase_cost(std::string_view item_id, int64_t quantity, bool is_bait_unlocked);

} // namespace FishingShopStock
