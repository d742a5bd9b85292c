/*
 * Turns the rows of a table into items and finds them again by id. load() reads a row field by
 * field, with read_uses() and read_effect() translating lists of words into flags and numbers, and
 * adds the item if the row is still good at the end. The lookups search from the front and return
 * pointers into the vector of items, so a pointer must not outlive the catalog or a change to that
 * vector.
 */
#include "game/items/ItemCatalog.h"

#include "engine/core/Table.h"

namespace {

constexpr int LARGEST_STACK = 99; // what one request to the host may speak of
constexpr int64_t HIGHEST_PRICE = 1000000000;

// Words such as "use", "hold" and "hotbar".
void read_uses(Table::Row& row, ItemData& item) {
    // An unknown word is reported and the loop goes on, so one pass can report several.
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

// Words such as "walk:1.1", "hit:1" and "legendary:1.25".
void read_effect(Table::Row& row, ItemData::Effect& effect) {
    // Maps a word to the very field that it sets. The names of the rarities are added as further
    // words, by their place in RARITY_NAMES.
    std::map<std::string_view, double*> multipliers{
        {"walk", &effect.walk}, {"reel", &effect.reel}, {"wait", &effect.wait}};
    for (size_t i = 0; i < effect.rarities.size(); ++i)
        multipliers[FishData::RARITY_NAMES[i]] = &effect.rarities[i];
    const auto read = [&](std::string_view kind, std::string_view strength) {
        // Handled apart from the map because it is a whole number while the others are doubles.
        // Zero and less are refused for both.
        if (kind == "hit") return read_field(strength, effect.hit) && effect.hit > 0;
        const auto found = multipliers.find(kind);
        return found != multipliers.end() && read_field(strength, *found->second) && *found->second > 0;
    };
    for (const std::string& word : row.get<std::vector<std::string>>("effect")) {
        // Without a colon the last letter is cut off: "walk" becomes the kind "wal" with no
        // strength, and is refused. For an empty word, size() - 1 wraps to the largest value and
        // colon + 1 comes back to 0, so both halves are empty and substr() does not throw.
        const size_t colon = std::min(word.find(':'), word.size() - 1);
        if (!read(word.substr(0, colon), word.substr(colon + 1)))
            row.refuse(format("\"%s\" is no effect", word));
    }
    effect.seconds = row.get<double>("seconds", 1, 3600);
    effect.caption = row.get<std::string>("caption");
}

} // namespace

const ItemData* ItemCatalog::get_item_by_id(std::string_view item_id) const {
    const auto found = std::ranges::find(items, item_id, &ItemData::item_id);
    return item_id.empty() || found == items.end() ? nullptr : &*found;
}

const ItemData* ItemCatalog::get_valid_item(std::string_view item_id) const {
    const ItemData* item = get_item_by_id(item_id);
    // Only the first item with the id is judged; an unsound one is not passed over for a later
    // one.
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
        // The place in the list of names becomes the enumerator, so CATEGORY_NAMES and Category
        // must keep the same order.
        item.category = ItemData::Category(row.get_place("category", ItemData::CATEGORY_NAMES));
        item.bait_tags = row.get<std::vector<std::string>>("bait_tags");
        item.max_stack = row.get<int>("stack", 1, LARGEST_STACK);
        // Derived from the size, so the two agree as is_valid() demands: a stack of 1 is not
        // stackable, one of 2 is.
        item.stackable = item.max_stack > 1;
        read_uses(row, item);
        if (row.has("effect")) read_effect(row, item.effect);
        // Without the column the price stays at -1, which means not for sale. The unlock price
        // below works alike.
        if (row.has("price")) item.price = row.get<int64_t>("price", 1, HIGHEST_PRICE);
        if (row.has("first_price")) item.unlock_price = row.get<int64_t>("first_price", 1, HIGHEST_PRICE);
        const std::string picture = "art/exported/items/" + item.item_id;
        if (content.has(picture + ".png")) item.icon = picture;

        if (!item.is_valid()) row.refuse("has no name");
        if (item.category == ItemData::BAIT && !item.is_bait()) row.refuse("is a bait for nothing");
        // The seconds are still 0 when the row has no effect column.
        if (item.category == ItemData::CONSUMABLE && item.effect.seconds == 0) row.refuse("has no effect");
        if (row.is_good()) catalog->items.push_back(std::move(item));
    }
    return catalog;
}
