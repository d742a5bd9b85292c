/*
 * Reads a whole save into a snapshot before anything in the game is touched. Missing main parts,
 * wrong numbers, and bad jobs, world or collection data reject the save. Single catches, bag items
 * and sent gifts that cannot be read are left out, and upgrades fall back to defaults. The order
 * matters: the check of the parts lets later steps use them without asking again, and the hotbar
 * is read after the catches and the bag because it may only point at what was kept.
 */
#include "game/save/LoadSnapshot.h"

#include "engine/core/Log.h"
#include "game/economy/PlayerWallet.h"
#include "game/jobs/PlayerJobService.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"

namespace {

using Ids = std::vector<std::string>;

bool contains(const Ids& ids, const std::string& id) { return std::ranges::find(ids, id) != ids.end(); }

// The entries of a list in a save; none when there is no list.
const List& entries_of(const Value& value) {
    // Static, since a reference to it is returned.
    static const List none;
    const List* list = value.to_list();
    return list ? *list : none;
}

// World, upgrades, cooler, art, sent gifts and the hotbar's fish slots are not asked for here, so
// a save without them still loads. The list of unlocked baits may be absent, but if it is there it
// must be a list.
bool has_all_parts(const Value& save) {
    constexpr std::array SECTIONS{"wallet", "collection", "inventory", "bag", "hotbar", "experience", "jobs"};
    const Value &collection = save["collection"], &bag = save["bag"];
    return std::ranges::all_of(SECTIONS, [&](const char* name) { return save[name].to_dictionary(); }) &&
           collection["discovered_fish_ids"].to_list() &&
           collection["discovered_quality_masks"].to_dictionary() && save["inventory"]["catches"].to_list() &&
           bag["items"].to_list() &&
           (!bag.to_dictionary()->has("unlocked_bait_ids") || bag["unlocked_bait_ids"].to_list()) &&
           save["hotbar"]["slots"].to_list() && save["hotbar"].to_dictionary()->has("selected_slot");
}

// The numbers that must be right.
bool read_numbers(const Value& save, LoadSnapshot& into) {
    const auto balance = save["wallet"]["balance"].to_whole_number(0, PlayerWallet::MAX_SAFE_BALANCE);
    const auto sequence =
        save["inventory"]["next_catch_sequence"].to_whole_number(1, FishCatch::MAX_SAFE_SEQUENCE);
    const auto experience =
        save["experience"]["total_experience"].to_whole_number(0, PlayerExperience::MAX_TOTAL_EXPERIENCE);
    // Nothing is written unless all three are right.
    if (!balance || !sequence || !experience) return false;
    into.wallet_balance = *balance;
    into.next_catch_sequence = *sequence;
    into.total_experience = *experience;
    return true;
}

// True also when there is nothing to read; the snapshot then keeps its defaults. False rejects the
// whole save.
bool read_world(const Value& world, LoadSnapshot& into) {
    const Dictionary* entries = world.to_dictionary();
    if (!entries) return true;
    if (entries->has("time_hours")) {
        const std::optional<double> hours = world["time_hours"].to_number();
        if (!hours || !WorldTimeService::is_valid_hour(*hours)) return false;
        into.world_time_hours = *hours;
    }
    // Weather and its remaining time belong together: one without the other is an error, neither
    // is fine.
    if (!entries->has("weather") && !entries->has("weather_seconds_remaining")) return true;
    const auto weather = world["weather"].to_whole_number();
    const auto seconds = world["weather_seconds_remaining"].to_number();
    if (!weather || !seconds || !WorldWeatherService::is_valid_persistent_state(*weather, *seconds))
        return false;
    into.has_world_weather_state = true;
    into.world_weather = *weather;
    into.world_weather_seconds_remaining = *seconds;
    return true;
}

bool read_collection(const Value& collection, LoadSnapshot& into) {
    std::set<std::string> known;
    for (const Value& entry : entries_of(collection["discovered_fish_ids"])) {
        const std::string id = entry.text_or("");
        // Empty and repeated ids are dropped, and the order of the first occurrences is kept.
        if (!id.empty() && known.insert(id).second) into.discovered_ids.push_back(id);
    }
    for (const auto& [id, value] : *collection["discovered_quality_masks"].to_dictionary()) {
        const auto mask = value.to_whole_number(1, FishQuality::ALL_TIERS_MASK);
        // A mask for a fish that is not among the discovered ones contradicts the list, and so
        // rejects the save. That is why the ids are read first.
        if (!mask || !known.contains(id)) return false;
        into.discovered_quality_masks[id] = int(*mask);
    }
    return true;
}

void read_catches(const List& records, const FishPool& species, Log& log, LoadSnapshot& into) {
    std::set<std::string> ids;
    std::set<int64_t> sequences;
    for (size_t i = 0; i < records.size(); ++i) {
        const Value& record = records[i];
        if (!record.to_dictionary()) {
            log.warning("Skipped invalid saved catch at index %d.", i);
            continue;
        }
        const std::string fish_id = record["fish_id"].text_or("");
        const auto fish = species.get_fish_by_id(fish_id);
        const auto fish_catch = FishCatch::from_save_dict(record, fish);
        // The missing species is tested first, so the warning names the real cause and not just a
        // catch that could not be built.
        if (!fish)
            log.warning("Skipped saved catch with missing fish ID '%s'.", fish_id);
        else if (!fish_catch)
            log.warning("Skipped structurally invalid saved catch at index %d.", i);
        else if (ids.contains(fish_catch->catch_id))
            log.warning("Skipped duplicate saved catch ID '%s'.", fish_catch->catch_id);
        else if (sequences.contains(fish_catch->catch_sequence))
            log.warning("Skipped duplicate saved catch sequence %d.", fish_catch->catch_sequence);
        else {
            // Noted only once a catch is accepted, so a rejected record does not block a later
            // good one with the same id. Of two good ones the first stays.
            ids.insert(fish_catch->catch_id);
            sequences.insert(fish_catch->catch_sequence);
            into.catches.push_back(fish_catch);
        }
    }
    // The next catch must not get a number that is in use. The set is sorted, so its last entry is
    // the highest: with a saved counter of 5 and a highest sequence of 9 it becomes 10.
    if (!sequences.empty())
        into.next_catch_sequence = std::max(into.next_catch_sequence, *sequences.rbegin() + 1);
}

void read_bag(const Value& bag, const ItemCatalog& items, Log& log, LoadSnapshot& into) {
    constexpr int64_t MOST_OF_ANY = 999;
    for (const Value& record : entries_of(bag["items"])) {
        if (!record.to_dictionary()) {
            log.warning("Skipped invalid saved Bag item.");
            continue;
        }
        const std::string id = record["item_id"].text_or("");
        const ItemData* item = items.get_valid_item(id);
        const auto quantity = record["quantity"].to_whole_number(1, MOST_OF_ANY);
        const bool is_double =
            std::ranges::find(into.bag_items, id, &OwnedItem::item_id) != into.bag_items.end();
        // A quantity of 0 or 1000 drops the item, while one in range but above the stack limit is
        // cut: 50 saved with a limit of 20 gives 20. Of two records for one item the first counts.
        if (!item || !quantity || is_double)
            log.warning("Skipped invalid or unknown saved Bag item '%s'.", id);
        else // an update may have made the stack smaller
            into.bag_items.push_back({id, std::min<int64_t>(*quantity, item->get_stack_limit())});
    }

    const auto unlock = [&](const std::string& id) {
        const ItemData* item = items.get_valid_item(id);
        if (item && item->is_bait() && !contains(into.unlocked_bait_ids, id))
            into.unlocked_bait_ids.push_back(id);
    };
    for (const Value& id : entries_of(bag["unlocked_bait_ids"])) unlock(id.text_or(""));
    // Bait in the bag counts as unlocked even if the saved list lacks it.
    for (const OwnedItem& item : into.bag_items) unlock(item.item_id);
}

void read_hotbar(const Value& hotbar, const ItemCatalog& items, LoadSnapshot& into) {
    constexpr size_t COUNT = PlayerHotbar::SLOT_COUNT;
    const auto slot = [&](const char* list, size_t i) {
        const List& slots = entries_of(hotbar[list]);
        // A list that is missing or too short gives empty slots.
        return i < slots.size() ? slots[i].text_or("") : std::string();
    };
    into.hotbar_slots.resize(COUNT);
    into.fish_hotbar_slots.resize(COUNT);
    for (size_t i = 0; i < COUNT; ++i) {
        const std::string item_id = slot("slots", i), catch_id = slot("fish_slots", i);
        const ItemData* item = items.get_valid_item(item_id);
        const bool is_owned =
            std::ranges::find(into.bag_items, item_id, &OwnedItem::item_id) != into.bag_items.end();
        // A slot holds an item or a fish, not both, and the item comes first. An item that was
        // dropped from the bag, or that the hotbar does not allow, leaves the slot to the fish
        // saved for it.
        if (item && item->hotbar_allowed && is_owned)
            into.hotbar_slots[i] = item_id;
        else if (std::ranges::any_of(into.catches,
                                     [&](const auto& each) { return each->catch_id == catch_id; }))
            into.fish_hotbar_slots[i] = catch_id;
    }
    // A selection out of range becomes the first slot.
    into.selected_hotbar_slot = int(hotbar["selected_slot"].to_whole_number(0, COUNT - 1).value_or(0));
}

int64_t read_upgrade_level(const Value& value, int maximum, std::string_view field, Log& log) {
    const std::optional<double> level = value.to_number();
    // Allows for the small error that a whole number may carry when it is stored as a
    // floating-point one.
    if (!level || !is_about(*level, std::round(*level))) {
        log.warning("Saved upgrade '%s' was invalid; using level 0.", field);
        return 0;
    }
    if (*level < 0) log.warning("Saved upgrade '%s' was below 0; clamped to 0.", field);
    if (*level > maximum)
        log.warning("Saved upgrade '%s' exceeded the supported maximum; clamped to %d.", field, maximum);
    return std::llround(std::clamp<double>(*level, 0, maximum));
}

void read_upgrades(const Value& save, Log& log, LoadSnapshot& into) {
    const Value &upgrades = save["upgrades"], &cooler = save["cooler"];
    if (!upgrades.to_dictionary())
        log.warning("Saved fishing upgrades were missing or invalid; using defaults.");
    if (!cooler.to_dictionary()) log.warning("Saved Cooler data was missing or invalid; using defaults.");
    into.reel_speed_level = read_upgrade_level(
        upgrades["reel_speed_level"], PlayerFishingUpgrades::MAX_REEL_SPEED_LEVEL, "reel_speed_level", log);
    into.barrier_power_level =
        read_upgrade_level(upgrades["barrier_power_level"], PlayerFishingUpgrades::MAX_BARRIER_POWER_LEVEL,
                           "barrier_power_level", log);
    into.cooler_capacity_level = read_upgrade_level(cooler["capacity_level"], PlayerCoolerCapacity::MAX_LEVEL,
                                                    "cooler.capacity_level", log);
    // A mask out of range is dropped, not clamped: clamping 8192 would give 8191 and with it every
    // product.
    into.art_unlock_mask =
        save["art"]["unlock_mask"].to_whole_number(0, PlayerArtUnlocks::ALL_UNLOCK_MASK).value_or(0);
}

} // namespace

std::optional<LoadSnapshot> LoadSnapshot::read(const Value& save, const FishPool& species,
                                               const ItemCatalog& items, Log& log) {
    LoadSnapshot snapshot;
    // The checks stop at the first failure, so read_collection is not reached unless its
    // dictionary is known to exist.
    if (!has_all_parts(save) || !read_numbers(save, snapshot) ||
        !PlayerJobService::validate_save_data(save["jobs"]) || !read_world(save["world"], snapshot) ||
        !read_collection(save["collection"], snapshot))
        return std::nullopt;
    snapshot.jobs_data = *save["jobs"].to_dictionary();
    read_catches(entries_of(save["inventory"]["catches"]), species, log, snapshot);
    read_bag(save["bag"], items, log, snapshot);
    // A gift that cannot be read is left out without a warning, and the others still load.
    for (const Value& record : entries_of(save["sent_gifts"]))
        if (auto gift = SentGift::from_save_dict(record, species)) snapshot.sent_gifts.push_back(*gift);
    read_hotbar(save["hotbar"], items, snapshot);
    read_upgrades(save, log, snapshot);
    return snapshot;
}
