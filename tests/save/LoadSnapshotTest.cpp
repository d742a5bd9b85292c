/*
 * Feeds saves held as dictionaries to the snapshot reader and checks what comes out, what is
 * refused and what merely draws a warning. One save that reads well is the starting point, and the
 * cases change a little of it, so a different result can be put down to that change. Three tests
 * hand the save straight to the reader; the last rebuilds the shapes of earlier versions and sends
 * them through the migration first.
 */
#include "game/save/LoadSnapshot.h"

#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "game/jobs/PlayerJobService.h"
#include "game/save/SaveVersion.h"
#include "tests/TestContent.h"

namespace {

// Reads a save and keeps what was said about it.
struct Reader {
    // Cleared at the start of each read, so what a test counts or looks for comes from the latest
    // read alone.
    Log log;
    std::optional<LoadSnapshot> read(const Value& save) {
        log.clear();
        log.set_printed(false);
        return LoadSnapshot::read(save, *fish_catalog(), *game_content().get<ItemCatalog>("items/items"),
                                  log);
    }
};

Dictionary fish(std::string_view id, const Value& sequence, std::string_view species = "bass") {
    return {{"catch_id", id},    {"catch_sequence", sequence}, {"fish_id", species},
            {"weight_lb", 2.5},  {"display_scale", 1},         {"quality", 0},
            {"sale_value", 5.0}, {"is_favorited", false}};
}

// Sound as a whole, but with small flaws the reader must cope with: the discovered list holds an
// empty name, a number and a repeat, and the next sequence 3 lies behind the catch numbered 10.
// Upgrades, art and world are absent, so reading it also shows that a save may lack them.
Dictionary sound_save() {
    return {
        {"save_version", 7},
        {"wallet", Dictionary{{"balance", 12.0}}},
        {"collection", Dictionary{{"discovered_fish_ids", List{"bass", "", 3, "bass", "carp"}},
                                  {"discovered_quality_masks", Dictionary{{"bass", 17}}}}},
        {"inventory", Dictionary{{"next_catch_sequence", 3}, {"catches", List{fish("a", 10)}}}},
        {"bag", Dictionary{{"items", List{Dictionary{{"item_id", "basic_fishing_rod"}, {"quantity", 1}}}}}},
        {"hotbar", Dictionary{{"selected_slot", 2}, {"slots", List{"basic_fishing_rod"}}}},
        {"experience", Dictionary{{"total_experience", 1000}}},
        {"jobs", PlayerJobService::default_save_data()}};
}

// The save with one value of it changed.
Dictionary with(std::string_view section, std::string_view key, const Value& value) {
    Dictionary save = sound_save();
    // An empty key stands for the section itself, so a case can put a list, a null or a text where
    // a dictionary belongs.
    if (key.empty()) {
        save.set(section, value);
        return save;
    }
    // Upgrades, art and world aren't in the sound save, and the next line follows the pointer that
    // find gives, so the section must exist as a dictionary first.
    if (!save[section].to_dictionary()) save.set(section, Dictionary());
    save.find(section)->to_dictionary()->set(key, value);
    return save;
}

TEST(LoadSnapshot, RefusesASaveWithAFaultInWhatHoldsItTogether) {
    struct Case {
        const char *section, *key;
        Value value;
        bool is_usable;
    };
    // Limits are tried from both sides: a balance of 1000000000000 passes and one more is refused,
    // 1800 seconds of weather pass and 1801 don't. The time just below 24 is the largest double
    // under it. Weather and its remaining seconds must come together, as either alone is refused.
    // A world that is no dictionary, or a selected slot given as text, doesn't cost the player the
    // save.
    for (const Case& c : {
             Case{"wallet", "", nullptr, false},
             Case{"hotbar", "", List(), false},
             Case{"jobs", "", Dictionary(), false},
             Case{"wallet", "balance", 1000000000000, true},
             Case{"wallet", "balance", 1000000000001, false},
             Case{"wallet", "balance", -1, false},
             Case{"wallet", "balance", "12", false},
             Case{"wallet", "balance", 1.5, false},
             Case{"wallet", "balance", 1e300, false},
             Case{"inventory", "next_catch_sequence", 0, false},
             Case{"inventory", "next_catch_sequence", 2147483647, true},
             Case{"inventory", "catches", Dictionary(), false},
             Case{"collection", "discovered_quality_masks", Dictionary{{"carp", 32}}, false},
             Case{"collection", "discovered_quality_masks", Dictionary{{"carp", 0}}, false},
             Case{"collection", "discovered_quality_masks", Dictionary{{"goldfish", 1}}, false},
             Case{"bag", "unlocked_bait_ids", "worms", false},
             Case{"hotbar", "selected_slot", "2", true},
             Case{"experience", "total_experience", 1000000000001, false},
             Case{"world", "", "night", true},
             Case{"world", "time_hours", 23.999999999999996, true},
             Case{"world", "time_hours", 24, false},
             Case{"world", "time_hours", "8", false},
             Case{"world", "weather", 1, false},
             Case{"world", "weather_seconds_remaining", 1, false},
             Case{"world", "", Dictionary{{"weather", 3}, {"weather_seconds_remaining", 1800}}, true},
             Case{"world", "", Dictionary{{"weather", 4}, {"weather_seconds_remaining", 1}}, false},
             Case{"world", "", Dictionary{{"weather", 3}, {"weather_seconds_remaining", 1801}}, false},
         })
        EXPECT_EQ(bool(Reader().read(with(c.section, c.key, c.value))), c.is_usable)
            << c.section << " " << c.key << " " << Json::text_of(c.value);
}

TEST(LoadSnapshot, LeavesOutSingleThingsThatAreUnsound) {
    Reader reader;
    const auto plain = reader.read(sound_save());
    ASSERT_TRUE(plain);
    EXPECT_EQ(plain->discovered_ids, (std::vector<std::string>{"bass", "carp"}));
    // The saved 3 is too low. The catch in the inventory has 10, so the next must be 10 + 1, or a
    // later catch could get a number already taken.
    EXPECT_EQ(plain->next_catch_sequence, 11);
    EXPECT_FALSE(plain->has_world_weather_state);
    EXPECT_EQ(reader.log.count(LogLevel::WARNING), 5u); // no upgrades, no cooler, and each of their levels

    // The first and the last entry survive. The 5 is no dictionary, b has an unknown species, c
    // has sequence 0, the second a repeats an ID and d repeats sequence 1. The 5.0 of e is whole
    // and is taken. Indexes in the warnings count the saved list from 0, not the kept catches.
    const auto kept = reader.read(with("inventory", "catches",
                                       List{fish("a", 1), 5, fish("b", 2, "unicorn"), fish("c", 0),
                                            fish("a", 4), fish("d", 1), fish("e", 5.0)}));
    ASSERT_TRUE(kept && kept->catches.size() == 2);
    EXPECT_EQ(kept->catches[1]->catch_id, "e");
    for (const char* warning :
         {"Skipped invalid saved catch at index 1.", "Skipped saved catch with missing fish ID 'unicorn'.",
          "Skipped structurally invalid saved catch at index 3.", "Skipped duplicate saved catch ID 'a'.",
          "Skipped duplicate saved catch sequence 1."})
        EXPECT_TRUE(reader.log.has(LogLevel::WARNING, warning)) << warning;

    const auto stack = [](std::string_view id, const Value& quantity) {
        return Dictionary{{"item_id", id}, {"quantity", quantity}};
    };
    // The first shrimp stack wins over the second, and two art kits become one. The stack of 1000
    // coffees is dropped without marking coffee as seen, so the later 2 are still kept.
    Dictionary save = with("bag", "items",
                           List{stack("shrimp", 3), stack("shrimp", 1), stack("art_kit", 2), "rod",
                                stack("anchor", 1), stack("coffee", 1000), stack("coffee", 2)});
    // Shrimp isn't in this list but lies in the bag, and is expected after snails.
    save.find("bag")->to_dictionary()->set("unlocked_bait_ids", List{"snails", "coffee", "snails", 5});
    save.set("hotbar", Dictionary{{"selected_slot", 9},
                                  {"slots", List{"coffee", "shrimp", "anchor", 7}},
                                  {"fish_slots", List{"a", "z", "a"}}});
    const auto bag = reader.read(save);
    ASSERT_TRUE(bag);
    EXPECT_EQ(bag->bag_items, (std::vector<OwnedItem>{{"shrimp", 3}, {"art_kit", 1}, {"coffee", 2}}));
    EXPECT_EQ(bag->unlocked_bait_ids, (std::vector<std::string>{"snails", "shrimp"}));
    // Two slots joined give a single name only if one of them is empty. So the anchor, which
    // didn't get into the bag, has no slot either, and on the next line a fish put into two slots
    // keeps just one.
    EXPECT_EQ(bag->hotbar_slots[0] + bag->hotbar_slots[2], "coffee");
    EXPECT_EQ(bag->fish_hotbar_slots[0] + bag->fish_hotbar_slots[2], "a");
    EXPECT_EQ(bag->selected_hotbar_slot, 0);
}

TEST(LoadSnapshot, ReadsOddLevelsAsTheNextPossible) {
    struct Case {
        Value level;
        int64_t read;
        const char* warning;
    };
    // Numbers out of range move to the nearer end, 9 to 5 and -2 to 0, while a text falls to 0. A
    // case may give just a part of the message, and the empty one asks for no particular warning.
    for (const Case& c :
         {Case{3.0, 3, ""}, Case{9, 5, "'reel_speed_level' exceeded the supported maximum; clamped to 5."},
          Case{1e300, 5, "exceeded"}, Case{-2, 0, "'reel_speed_level' was below 0; clamped to 0."},
          Case{"2", 0, "'reel_speed_level' was invalid; using level 0."}}) {
        Reader reader;
        const auto snapshot = reader.read(with("upgrades", "reel_speed_level", c.level));
        ASSERT_TRUE(snapshot);
        EXPECT_EQ(snapshot->reel_speed_level, c.read);
        EXPECT_TRUE(reader.log.has(LogLevel::WARNING, c.warning)) << c.warning;
    }
    // 8191 has its thirteen lowest bits set. 9000 lies above it and gives 0: it is neither clamped
    // to 8191 nor cut to its low bits, which would leave 808.
    EXPECT_EQ(Reader().read(with("art", "unlock_mask", 8191))->art_unlock_mask, 8191);
    EXPECT_EQ(Reader().read(with("art", "unlock_mask", 9000))->art_unlock_mask, 0);
}

TEST(SaveVersion, BringsASaveOfEveryEarlierVersionAlong) {
    const Dictionary caught_before{{"catch_id", "a"},      {"catch_sequence", 1}, {"fish_id", "bass"},
                                   {"weight_lb", 2.5},     {"display_scale", 1},  {"sale_value", 5},
                                   {"is_favorited", false}};
    for (int version = 1; version <= 6; ++version) {
        Dictionary save = sound_save();
        save.set("save_version", version);
        // What came later isn't there yet, or is something else.
        if (version < 7) save.erase("jobs");
        if (version < 6) save.set("experience", "a lot");
        if (version < 5) {
            // The masks expected below for these versions come from both places: carp from this
            // list, bass from the one catch that is a dictionary, each with mask 1.
            save.set("collection", Dictionary{{"discovered_fish_ids", List{"carp", 5}}});
            save.set("inventory",
                     Dictionary{{"next_catch_sequence", 2}, {"catches", List{caught_before, "fish"}}});
        }
        if (version >= 3)
            save.set("upgrades", Dictionary{{"reel_speed_level", 4}, {"barrier_power_level", 0}});
        if (version < 2) {
            save.erase("bag");
            // Version 1 has no bag and a mere number as its hotbar, yet the rod must end up in
            // slot 0.
            save.set("hotbar", 3);
        }
        const auto snapshot = Reader().read(migrate_save(save, version));
        ASSERT_TRUE(snapshot) << version;
        EXPECT_EQ(snapshot->catches.size(), 1u) << version;
        EXPECT_EQ(snapshot->wallet_balance, 12) << version;
        EXPECT_EQ(snapshot->hotbar_slots[0], "basic_fishing_rod") << version;
        EXPECT_EQ(snapshot->reel_speed_level, version < 3 ? 0 : 4) << version;
        EXPECT_EQ(snapshot->total_experience, version < 6 ? 0 : 1000) << version;
        EXPECT_EQ(snapshot->discovered_quality_masks, version < 5
                                                          ? (CollectionLog::Masks{{"bass", 1}, {"carp", 1}})
                                                          : (CollectionLog::Masks{{"bass", 17}}))
            << version;
        EXPECT_EQ(snapshot->jobs_data, PlayerJobService::default_save_data()) << version;
    }
    // A save of the current version passes through unchanged. An empty dictionary is the answer to
    // versions -1 and 0, and to a version 4 whose inventory is a number.
    EXPECT_EQ(migrate_save(sound_save(), 7), sound_save());
    for (const int version : {-1, 0, 4})
        EXPECT_TRUE(migrate_save({{"inventory", 1}}, version).empty()) << version;
}

} // namespace
