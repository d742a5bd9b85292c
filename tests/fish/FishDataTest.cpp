/*
 * Checks a species' own arithmetic and conditions first, then the game's real fish tables, then
 * how small tables written on the spot are read. Species come from one table that refers to the
 * fights in another, and pools gather the species that name them as a home. The tests on real
 * content fail when someone edits a table so that a fish can't be caught, has no picture or upsets
 * the order of prices. The tests on written tables pin down the parsing and the error messages,
 * with file and line.
 */
#include "tests/TestContent.h"

#include "game/fish/FishSpecies.h"
#include "game/fishing/FishingContext.h"
#include "game/items/ItemCatalog.h"

namespace {

using Strings = std::vector<std::string>;

TEST(FishData, WorthAndSizeFollowTheWeight) {
    const auto fish = make_fish(); // 1 to 5 lb, 4 to 7 coins
    // Price follows weight in a straight line and is rounded: 3 lb is halfway from 1 to 5, so 4 +
    // 3 / 2 = 5.5 becomes 6. Weights outside the range count as its nearer end.
    for (const auto& [weight, value] : std::map<double, int64_t>{{0.5, 4}, {1, 4}, {3, 6}, {5, 7}, {9, 7}})
        EXPECT_EQ(fish->get_sale_value_for_weight(weight), value) << weight;
    // The scale doesn't stop at this fish's 5 lb: it still grows at 8 and reaches 3 at 250. Below
    // zero it stays at 0.45, the scale for no weight.
    for (const auto& [weight, scale] :
         std::map<double, double>{{-1, 0.45}, {0, 0.45}, {1, 0.85}, {8, 1.7}, {250, 3}})
        EXPECT_NEAR(fish->get_display_scale_for_weight(weight), scale, 1e-6) << weight;

    fish->weight_max_lb = 0.5; // lighter than the lightest
    // Such a fish is kept out of the draw, but its sums must still hold: the maximum rises to the
    // minimum of 1, and the empty range yields percentile 0 instead of a division by zero.
    EXPECT_FALSE(fish->is_selectable());
    EXPECT_EQ(fish->get_maximum_weight(), 1);
    EXPECT_EQ(fish->get_weight_percentile(3), 0);
    EXPECT_EQ(fish->get_sale_value_for_weight(3), 4);
}

TEST(FishData, LivesWhereItsWatersAre) {
    const auto fish = make_fish();
    using namespace WaterType;
    struct Case {
        int waters;
        Type primary;
        bool fresh, salt;
    };
    // The waters are bits, 1 for fresh and 2 for salt. With both set, fresh comes first as the
    // primary one; with none set, the primary is OTHER, which no combination lets a fish live in.
    for (const Case& c : {Case{0, OTHER, false, false},
                          {1, FRESH_WATER, true, false},
                          {2, SALT_WATER, false, true},
                          {3, FRESH_WATER, true, true}}) {
        fish->allowed_water_types = c.waters;
        EXPECT_EQ(fish->get_primary_water_type(), c.primary);
        EXPECT_EQ(fish->is_allowed_in_water(FRESH_WATER), c.fresh);
        EXPECT_EQ(fish->is_allowed_in_water(SALT_WATER), c.salt);
        EXPECT_FALSE(fish->is_allowed_in_water(OTHER));
    }
}

TEST(FishAvailability, HoldsEveryConditionAtOnce) {
    // Each rule departs from the defaults in just the fields it names. The default allows day and
    // night, so a fish of the night must switch the day off.
    const FishAvailability day{.allow_night = false}, night{.allow_day = false}, rain{.require_rain = true},
        no_fog{.forbid_fog = true}, fog_at_night{.allow_day = false, .require_fog = true},
        never{.require_rain = true, .forbid_rain = true}, pond{.allowed_location_tags = {"pond", "well"}},
        festival{.required_event_tags = {"music", "lights"}, .forbidden_event_tags = {"storm"}},
        picky{.required_bait_tags = {"worm", "snail"}};
    // Dusk carries both the night and the transition flag, and so suits fish of the day as well as
    // fish of the night.
    const FishingContext at_noon, at_night{.is_night = true},
        at_dusk{.is_night = true, .is_day_night_transition = true}, in_rain{.is_raining = true},
        in_fog{.is_night = true, .is_foggy = true}, at_pond{.location_tags = {"pond"}},
        at_party{.active_event_tags = {"music", "lights"}}, half_party{.active_event_tags = {"music"}},
        stormy_party{.active_event_tags = {"music", "lights", "storm"}},
        with_worm{.active_bait_tags = {"worm"}};
    struct Case {
        const char* name;
        // A reference, like the pointers below: the rules and contexts above must outlive the
        // table of cases.
        const FishAvailability& rule;
        std::vector<const FishingContext*> yes, no;
    };
    // Tags are matched in two ways. One shared place or bait is enough, so "pond" satisfies pond
    // or well, but each required event must be on, so music without lights fails. One forbidden
    // event spoils an otherwise fitting party, and a missing context is refused.
    for (const Case& c : {Case{"day", day, {&at_noon, &at_dusk}, {&at_night, nullptr}},
                          {"night", night, {&at_night, &at_dusk}, {&at_noon}},
                          {"rain", rain, {&in_rain}, {&at_noon}},
                          {"no fog", no_fog, {&at_noon}, {&in_fog}},
                          {"fog at night", fog_at_night, {&in_fog}, {&at_night}},
                          {"never", never, {}, {&at_noon, &in_rain}},
                          {"pond", pond, {&at_pond}, {&at_noon}},
                          {"festival", festival, {&at_party}, {&at_noon, &half_party, &stormy_party}},
                          {"picky", picky, {&with_worm}, {&at_noon}}}) {
        for (const auto* context : c.yes) EXPECT_TRUE(c.rule.is_available(context)) << c.name;
        for (const auto* context : c.no) EXPECT_FALSE(c.rule.is_available(context)) << c.name;
    }
}

TEST(FishSpecies, AreAllFitToBeCaught) {
    Content& content = game_content();
    const auto catalog = fish_catalog();
    const auto pond = content.get<FishPool>("fish/pools/starter_pond_pool");
    const auto ocean = content.get<FishPool>("fish/pools/starter_ocean_pool");
    EXPECT_EQ(content.log().count(LogLevel::ERROR), 0u);
    EXPECT_GT(catalog->candidates.size(), 50u);
    // The table names the picture without its ending, so the .png is added here.
    for (const auto& fish : catalog->candidates)
        EXPECT_TRUE(content.has(fish->display_texture + ".png")) << fish->id << " has no picture";
    for (const auto& pool : {pond, ocean})
        for (const auto& fish : pool->candidates) {
            // Compares pointers, not contents: a pool that made its own copies would fail.
            EXPECT_EQ(fish, catalog->get_fish_by_id(fish->id)); // one and the same
            EXPECT_EQ(fish->get_primary_water_type(),
                      pool == pond ? WaterType::FRESH_WATER : WaterType::SALT_WATER);
        }
    EXPECT_EQ(catalog->get_fish_by_id(""), nullptr);
    EXPECT_EQ(pond->get_fish_by_id("bass"), nullptr);

    // The best bait promises every rarity at any hour, and each brings fish that no weaker one catches.
    const auto items = content.get<ItemCatalog>("items/items");
    std::set<std::string> caught;
    // The null entry stands for fishing without bait and has to come first, since the loop below
    // compares each entry with those before it. The other pointers reach into the catalog, which
    // items keeps alive.
    std::vector<const ItemData*> baits{nullptr};
    for (const ItemData& item : items->items)
        if (item.is_bait()) baits.push_back(&item);
    for (const ItemData* item : baits) {
        const std::string bait = item ? item->item_id : "no bait";
        // The set grows from bait to bait, so "weaker" means earlier in the catalog. A bait listed
        // out of order would seem to bring nothing new.
        const size_t caught_on_weaker = caught.size();
        const Strings tags = item ? item->bait_tags : Strings();
        for (const bool is_night : {false, true}) {
            // Names no water, so the pond relies on the default water_type being one its fish live
            // in.
            const FishingContext at_pond{
                .location_tags = {"starter_pond"}, .active_bait_tags = tags, .is_night = is_night};
            const FishingContext at_sea{.location_tags = {"coast", "ocean"},
                                        .water_type = WaterType::SALT_WATER,
                                        .active_bait_tags = tags,
                                        .is_night = is_night};
            for (const auto& [pool, here, elsewhere] :
                 {std::tuple(pond, at_pond, at_sea), std::tuple(ocean, at_sea, at_pond)}) {
                std::set<int> rarities;
                for (const auto& fish : pool->candidates) {
                    // Repeats the conditions for a bite without any chance: the right water,
                    // nothing but common fish on a bare hook, and the fish's own availability if
                    // it has one.
                    const auto bites = [&](const FishingContext& context) {
                        return fish->is_allowed_in_water(context.water_type) &&
                               (item || fish->rarity == FishData::COMMON) &&
                               (!fish->availability || fish->availability->is_available(&context));
                    };
                    // Stands before the skip below, so that a fish which doesn't bite at this hour
                    // is still checked against the other place.
                    EXPECT_FALSE(bites(elsewhere)) << fish->id;
                    if (!bites(here)) continue;
                    rarities.insert(fish->rarity);
                    caught.insert(fish->id);
                }
                // Five rarities are asked of each bait in both places, by day and by night, so
                // moving one rare fish from night to day can fail here. Without bait there must be
                // common fish and nothing else.
                EXPECT_EQ(rarities.size(), !item ? 1u : 5u) << bait;
            }
        }
        EXPECT_GT(caught.size(), caught_on_weaker) << bait << " brings no fish that weaker ones don't";
    }
    // Has to wait until all baits are through, as some fish bite on just one of them.
    for (const auto& fish : catalog->candidates)
        EXPECT_TRUE(caught.contains(fish->id)) << fish->id << " bites nowhere";
}

TEST(FishSpecies, AreWorthMoreTheRarerTheyAre) {
    using Worth = std::pair<double, std::string>;
    // The price comes first in the pair and so decides the comparison; the id goes along for the
    // message and settles ties.
    std::array<Worth, FishData::RARITY_COUNT> least, most;
    // Starts above any price, while most starts at 0, so a rarity with no species passes against
    // both its neighbours.
    least.fill({INFINITY, ""});
    for (const auto& fish : fish_catalog()->candidates) {
        // These have had their modest prices from the first day on.
        if (std::ranges::any_of(std::array{"catfish", "tuna", "goby", "salmon"},
                                [&](const char* family) { return fish->id.starts_with(family); }))
            continue;
        // The middle of the price range: a fish of 4 to 7 coins counts as 5.5.
        const Worth worth{double(fish->sell_value_min + fish->sell_value_max) / 2, fish->id};
        least[fish->rarity] = std::min(least[fish->rarity], worth);
        most[fish->rarity] = std::max(most[fish->rarity], worth);
    }
    // Ranges of neighbouring rarities may not even touch: the cheapest fish of one must beat the
    // dearest of the one below. The lowest rarity has nothing beneath it, hence the start at 1.
    for (size_t rarity = 1; rarity < least.size(); ++rarity)
        EXPECT_GT(least[rarity].first, most[rarity - 1].first)
            << least[rarity].second << " is rarer than " << most[rarity - 1].second;
}

TEST(FishSpecies, BiteWhenTheTableSays) {
    TestContent test;
    // Both tables must lie ready before the species are asked for, because the eel's row names the
    // fight "fair".
    test.write("fish/catch_profiles.table",
               "id  fewest  most  free_start  free_end  spacing\nfair  1  2  0.3  0.1  0.2\n");
    // Two or more spaces part the cells, and a single space belongs to the cell. That is how the
    // whole list from "night" to "bait:worm" stays in one column.
    test.write("fish/species.table", "id   name  water  lives  rarity  chance  lightest  heaviest  "
                                     "coins_from  coins_to  fight  bites  fact\n"
                                     "eel  eel   fresh  pond   rare    1.5     1.0       2.0       3         "
                                     "  4         fair   night no_rain "
                                     "at:pond event:fair no_event:storm bait:worm  it is long.\n");
    const auto species = test.content.get<FishSpecies>("fish/species");
    ASSERT_EQ(species->candidates.size(), 1u);
    const FishData& eel = *species->candidates[0];
    EXPECT_EQ(eel.allowed_water_types, WaterType::FRESH_WATER_MASK);
    // The word "night" alone switches the day off, and no_rain forbids rain without requiring
    // anything.
    EXPECT_TRUE(!eel.availability->allow_day && eel.availability->allow_night);
    EXPECT_TRUE(eel.availability->forbid_rain && !eel.availability->require_rain);
    EXPECT_EQ(eel.availability->allowed_location_tags, Strings{"pond"});
    EXPECT_EQ(eel.availability->required_event_tags, Strings{"fair"});
    EXPECT_EQ(eel.availability->forbidden_event_tags, Strings{"storm"});
    EXPECT_EQ(eel.availability->required_bait_tags, Strings{"worm"});
}

// Whatever would keep a fish from being caught, or break its catch, is refused with file and line.
TEST(FishSpecies, LeaveOutWhatIsWrongAndSayWhy) {
    // Both rows are sound as they stand, so a fault can come only from the one cell a case
    // replaces. Column 0 is the id, and "-" marks an empty cell.
    const Strings fight{"fair", "1", "2", "0.3", "0.1", "0.2"};
    const Strings fish{"eel", "eel", "fresh", "pond", "rare", "1.5",        "1",
                       "2",   "3",   "4",     "fair", "-",    "it is long."};
    const auto row = [](const Strings& cells) {
        std::string line;
        for (const std::string& cell : cells) line += cell + "  ";
        return line + "\n";
    };
    struct Case {
        bool is_fight;
        size_t column;
        const char *cell, *fault;
    };
    // Some limits come from the same row: heaviest starts at the eel's lightest, 1, and coins_to
    // at its coins_from, 3. "nan" and "inf" must fail the range check like any other number, and
    // conditions that exclude each other are refused as a fish that never bites.
    for (const Case& c : {Case{true, 1, "-1", "fewest must be from 0 to 12"},
                          {true, 2, "0", "most must be from 1 to 12"},
                          {true, 2, "13", "most must be from 1 to 12"},
                          {true, 3, "7", "free_start must be from 0 to 0.45"},
                          {true, 4, "nan", "free_end must be from 0 to 0.45"},
                          {true, 5, "0", "spacing must be from 0.01 to 1"},
                          {false, 1, "-", "has no name"},
                          {false, 2, "none", "\"none\" is no water"},
                          {false, 4, "huge", "\"huge\" is no rarity"},
                          {false, 5, "0", "chance must be from 0.01 to 1000"},
                          {false, 5, "inf", "chance must be from 0.01 to 1000"},
                          {false, 6, "0.001", "lightest must be from 0.01 to 1000"},
                          {false, 7, "0.5", "heaviest must be from 1 to 1000"},
                          {false, 7, "1001", "heaviest must be from 1 to 1000"},
                          {false, 8, "-1", "coins_from must be from 0 to 1000000"},
                          {false, 9, "2", "coins_to must be from 3 to 1000000"},
                          {false, 9, "2000000000", "coins_to must be from 3 to 1000000"},
                          {false, 10, "hard", "has no such fight"},
                          {false, 11, "sometimes", "\"sometimes\" is no condition"},
                          {false, 11, "day night", "never bites"},
                          {false, 11, "fog no_fog", "never bites"}}) {
        // Fresh content for each case, or the tables and log entries of the last one would carry
        // over.
        TestContent test;
        Strings wrong = c.is_fight ? fight : fish;
        wrong[c.column] = c.cell;
        test.write("fish/catch_profiles.table",
                   "id  fewest  most  free_start  free_end  spacing\n" + row(c.is_fight ? wrong : fight));
        test.write("fish/species.table", "id  name  water  lives  rarity  chance  lightest  heaviest  "
                                         "coins_from  coins_to  fight  bites  fact\n" +
                                             row(c.is_fight ? fish : wrong));
        // Empty for a bad fight too: the eel refers to it and is left out along with it.
        EXPECT_TRUE(test.content.get<FishSpecies>("fish/species")->candidates.empty()) << c.fault;
        const std::string fault = c.is_fight ? format("fish/catch_profiles.table:2: fair: %s", c.fault)
                                             : format("fish/species.table:2: eel: %s", c.fault);
        // Looks at the log after the get above, which is what reads the tables and reports the
        // fault.
        EXPECT_TRUE(test.content.log().has(LogLevel::ERROR, fault)) << fault << " " << c.cell;
    }
}

TEST(FishPool, HoldsThoseThatLiveThere) {
    TestContent test;
    test.write("fish/catch_profiles.table",
               "id  fewest  most  free_start  free_end  spacing\nfair  1  2  0.3  0.1  0.2\n");
    test.write("fish/species.table", "id   name  water  lives      rarity  chance  lightest  heaviest  "
                                     "coins_from  coins_to  fight  bites  fact\n"
                                     "eel  eel   fresh  pond lake  rare    1.5     1.0       2.0       3     "
                                     "      4         fair   -      -\n"
                                     "ray  ray   fresh  lake       rare    1.5     1.0       2.0       3     "
                                     "      4         fair   -      -\n");
    // No file is written for the pools; the last part of the path is looked up in the "lives"
    // column. The eel names both places and counts in each, the ray only in the lake.
    EXPECT_EQ(test.content.get<FishPool>("fish/pools/pond")->candidates.size(), 1u);
    EXPECT_EQ(test.content.get<FishPool>("fish/pools/lake")->candidates.size(), 2u);
    // Must come before the misspelt pool, which adds an error of its own.
    EXPECT_EQ(test.content.log().count(LogLevel::ERROR), 0u);
    // An unknown place yields an empty pool, not a null one, so callers can still walk through its
    // candidates.
    EXPECT_TRUE(test.content.get<FishPool>("fish/pools/pnod")->candidates.empty());
    EXPECT_TRUE(test.content.log().has(LogLevel::ERROR, "fish/pools/pnod: no species lives there"));
}

} // namespace
