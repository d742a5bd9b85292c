#include "game/economy/FishingShopStock.h"

namespace FishingShopStock {

namespace {

struct Supply {
    std::string_view item_id;
    bool is_bait;
    int64_t price, unlock_price;
};
constexpr std::array<Supply, 11> SUPPLIES{{
    {"worms", true, 1, -1},
    {"snails", true, 3, 400},
    {"shrimp", true, 7, 1200},
    {"squid_chunks", true, 15, 3500},
    {"whole_anchovy", true, 30, 9000},
    {"whole_sardine", true, 60, 22000},
    {"luminous_roe", true, 125, 50000},
    {"coffee", false, 20, -1},
    {"energy_drink", false, 35, -1},
    {"snack", false, 30, -1},
    {"fish_finder", false, 60, -1},
}};

Supply find(std::string_view item_id) {
    const auto found = std::ranges::find(SUPPLIES, item_id, &Supply::item_id);
    return found == SUPPLIES.end() ? Supply{"", false, -1, -1} : *found;
}

} // namespace

int64_t get_price(std::string_view item_id) { return find(item_id).price; }

std::vector<std::string> get_stock_item_ids() {
    std::vector<std::string> ids;
    for (const Supply& supply : SUPPLIES) ids.emplace_back(supply.item_id);
    return ids;
}

int64_t get_unlock_price(std::string_view item_id) { return find(item_id).unlock_price; }
bool is_bait_topoff(std::string_view item_id) { return find(item_id).is_bait; }

int64_t get_purchase_quantity(std::string_view item_id, int64_t owned_quantity, int64_t stack_size) {
    return is_bait_topoff(item_id) ? std::max<int64_t>(stack_size - owned_quantity, 0) : 1;
}

int64_t get_purchase_cost(std::string_view item_id, int64_t quantity, bool is_bait_unlocked) {
    const Supply supply = find(item_id);
    if (quantity <= 0 || supply.price < 0) return -1;
    return supply.unlock_price >= 0 && !is_bait_unlocked ? supply.unlock_price : supply.price * quantity;
}

} // namespace FishingShopStock
