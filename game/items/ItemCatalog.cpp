#include "game/items/ItemCatalog.h"

#include "engine/core/Table.h"

namespace {

constexpr int LARGEST_STACK = 99; // what one request to the host may speak of

// Words such as "use", "hold" and "hotbar".
void read_uses(Table::Row& row, ItemData& item) {
    for (const std::string& word : row.get<std::vector<std::string>>("can")) {
        if (word == "use")
            item.usable = true;
        else if (word == "hold")
            item.equippable = true;
        else if (word == "hotbar")
            item.hotbar_allowed = true;
        else
            row.refuse(format("\"%s\" is nothing to do with an item", word));
    }
}

} // namespace

const ItemData* ItemCatalog::get_item_by_id(std::string_view item_id) const {
    const auto found = std::ranges::find(items, item_id, &ItemData::item_id);
    return item_id.empty() || found == items.end() ? nullptr : &*found;
}

const ItemData* ItemCatalog::get_valid_item(std::string_view item_id) const {
    const ItemData* item = get_item_by_id(item_id);
    return item && item->is_valid() ? item : nullptr;
}

std::vector<const ItemData*> ItemCatalog::get_valid_items() const {
    std::vector<const ItemData*> valid;
    for (const ItemData& item : items)
        if (item.is_valid() && std::ranges::find(valid, item.item_id, &ItemData::item_id) == valid.end())
            valid.push_back(&item);
    return valid;
}

std::shared_ptr<const ItemCatalog> ItemCatalog::load(Content& content, const std::string& path) {
    auto catalog = std::make_shared<ItemCatalog>();
    Table table(content, path);
    for (Table::Row& row : table.rows()) {
        ItemData item;
        item.item_id = row.get<std::string>("id");
        item.display_name = row.get<std::string>("name");
        item.description = row.get<std::string>("description");
        item.category = ItemData::Category(row.get_place("category", ItemData::CATEGORY_NAMES));
        item.bait_tags = row.get<std::vector<std::string>>("bait_tags");
        item.max_stack = row.get<int>("stack", 1, LARGEST_STACK);
        item.stackable = item.max_stack > 1;
        read_uses(row, item);
        const std::string picture = "art/exported/items/" + item.item_id;
        if (content.has(picture + ".png")) item.icon = picture;

        if (!item.is_valid()) row.refuse("has no name");
        if (item.category == ItemData::BAIT && !item.is_bait()) row.refuse("is a bait for nothing");
        if (row.is_good()) catalog->items.push_back(std::move(item));
    }
    return catalog;
}
