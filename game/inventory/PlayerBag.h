#pragma once

#include "engine/core/Node.h"
#include "game/items/ItemCatalog.h"
#include "game/items/OwnedItem.h"

// The items of a player, one stack of each, and the baits that he may buy. What is refused changes nothing.
class PlayerBag : public Node {
public:
    static constexpr std::string_view DEFAULT_UNLOCKED_BAIT_ID = "worms";

    Signal<> contents_changed;

    void setup(std::shared_ptr<const ItemCatalog> catalog) { _catalog = std::move(catalog); }

    bool can_add_item(std::string_view item_id, int64_t quantity = 1) const;
    // Also unlocks a bait.
    bool add_item(std::string_view item_id, int64_t quantity = 1);
    bool remove_item(std::string_view item_id, int64_t quantity = 1);

    int64_t get_quantity(std::string_view item_id) const;
    bool owns_item(std::string_view item_id) const { return get_quantity(item_id) > 0; }
    std::vector<OwnedItem> get_all_items() const { return _stacks; }

    // In the order in which they were unlocked; worms are always the first.
    std::vector<std::string> get_unlocked_bait_ids() const { return _unlocked_baits; }
    bool is_bait_unlocked(std::string_view item_id) const;
    // One stack for each, with quantity 0 for those used up.
    std::vector<OwnedItem> get_unlocked_bait_items() const;

    bool replace_all_items(std::vector<OwnedItem> items);
    bool replace_unlocked_bait_ids(const std::vector<std::string>& item_ids);

private:
    const ItemData* _get_item(std::string_view item_id) const;

    std::shared_ptr<const ItemCatalog> _catalog;
    std::vector<OwnedItem> _stacks;
    std::vector<std::string> _unlocked_baits{std::string(DEFAULT_UNLOCKED_BAIT_ID)};
};
