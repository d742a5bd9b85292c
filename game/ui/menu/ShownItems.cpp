/*
 * Turns the owned stacks into the sorted list that a page shows, and finds an item's place in the
 * hotbar.
 */
#include "game/ui/menu/ShownItems.h"

#include "engine/core/Text.h"

std::vector<ShownItem> sort_items(const std::vector<OwnedItem>& owned, const ItemCatalog& catalog,
                                  const std::function<bool(const ItemData&)>& is_wanted) {
    std::vector<ShownItem> shown;
    // Stacks whose id the catalog doesn't know are left out, so item is not null in the result.
    for (const OwnedItem& stack : owned)
        if (const ItemData* item = catalog.get_item_by_id(stack.item_id); item && is_wanted(*item))
            shown.push_back({item, stack.quantity});
    std::ranges::sort(shown, [](const ShownItem& a, const ShownItem& b) {
        if (a.item->category != b.item->category) return a.item->category < b.item->category;
        return Text::natural_less(a.item->display_name, b.item->display_name);
    });
    return shown;
}

// An item in several slots is found in the first.
int find_hotbar_slot(const PlayerHotbar& hotbar, std::string_view item_id) {
    for (int slot = 0; slot < PlayerHotbar::SLOT_COUNT; ++slot)
        if (hotbar.get_item_id(slot) == item_id) return slot + 1;
    return 0;
}
