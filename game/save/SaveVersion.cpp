/*
 * Brings an older save up to SAVE_VERSION one version at a time. migrate_save() calls upgrade()
 * for each version on the way, and each case adds what the next version expects, so a later step
 * can rely on the earlier ones. An empty dictionary means that a step failed.
 */
#include "game/save/SaveVersion.h"

#include <set>

#include "game/fish/FishQuality.h"
#include "game/jobs/PlayerJobService.h"
#include "game/world/WorldTimeService.h"

namespace {

// From here on fish have a quality. All that were caught before are boring ones.
bool add_qualities(Dictionary& save) {
    const auto list_in = [&](const char* section, const char* key) {
        // The chained lookup is tested first, so the pointers from find() are followed only when
        // section and list are there.
        return save[section][key].to_list() ? save.find(section)->to_dictionary()->find(key)->to_list()
                                            : nullptr;
    };
    List *catches = list_in("inventory", "catches"),
         *discovered = list_in("collection", "discovered_fish_ids");
    if (!catches || !discovered) return false;

    std::set<std::string> known;
    for (const Value& id : *discovered) known.insert(id.text_or(""));
    for (Value& fish_catch : *catches) {
        Dictionary* record = fish_catch.to_dictionary();
        if (!record) continue;
        record->set("quality", FishQuality::BORING);
        // A caught fish missing from the discovered list is added once: with carp discovered and
        // carp, perch, perch caught, only one perch is appended.
        const std::string id = (*record)["fish_id"].text_or("");
        if (!id.empty() && known.insert(id).second) discovered->push_back(id);
    }
    // Entries without a text id came in as empty strings and must not become a key among the
    // masks.
    known.erase("");
    std::vector<Value::Entry> masks;
    for (const std::string& id : known) masks.push_back({id, FishQuality::bit_for(FishQuality::BORING)});
    save.find("collection")->to_dictionary()->set("discovered_quality_masks", Dictionary(std::move(masks)));
    return true;
}

bool upgrade(Dictionary& save, int64_t from_version) {
    switch (from_version) {
    case 1: {
        constexpr const char* ROD = "basic_fishing_rod";
        save.set("bag", Dictionary{{"items", List{Dictionary{{"item_id", ROD}, {"quantity", 1}}}}});
        save.set("hotbar",
                 Dictionary{{"selected_slot", 0}, {"slots", List{ROD, "", "", "", "", "", "", "", ""}}});
        return true;
    }
    case 2:
        save.set("upgrades", Dictionary{{"reel_speed_level", 0}, {"barrier_power_level", 0}});
        return true;
    case 3:
        save.set("cooler", Dictionary{{"capacity_level", 0}});
        return true;
    case 4:
        return add_qualities(save);
    case 5:
        save.set("experience", Dictionary{{"total_experience", 0}});
        save.set("world", Dictionary{{"time_hours", WorldTimeService::DEFAULT_START_HOUR}});
        return true;
    case 6:
        save.set("jobs", PlayerJobService::default_save_data());
        return true;
    default:
        return false;
    }
}

} // namespace

Dictionary migrate_save(Dictionary save, int64_t from_version) {
    // A save already at SAVE_VERSION comes back unchanged. A version without a case, such as 0,
    // fails in upgrade().
    for (int64_t version = from_version; version != SAVE_VERSION; ++version) {
        if (!upgrade(save, version)) return {};
        save.set("save_version", version + 1);
    }
    return save;
}
