#pragma once

#include <memory>

#include "game/items/ItemData.h"

class Content;

// Every kind of item that the game knows.
struct ItemCatalog {
    std::vector<ItemData> items;

    // The first with this id, sound or not; none when there is none.
    const ItemData* get_item_by_id(std::string_view item_id) const;
    // The same, but only when it is sound.
    const ItemData* get_valid_item(std::string_view item_id) const;
    std::vector<const ItemData*> get_valid_items() const;

    static std::shared_ptr<const ItemCatalog> load(Content& content, const std::string& path);
};
