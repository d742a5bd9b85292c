#include "tests/TestContent.h"

#include "game/fishing/FishingContext.h"

namespace {

TEST(FishData, WorthAndSizeFollowTheWeight) {
    const auto fish = make_fish(); // 1 to 5 lb, 4 to 7 coins
    for (const auto& [weight, value] : std::map<double, int64_t>{{0.5, 4}, {1, 4}, {3, 6}, {5, 7}, {9, 7}})
        EXPECT_EQ(fish->get_sale_value_for_weight(weight), value) << weight;
    for (const auto& [weight, scale] :
         std::map<double, double>{{-1, 0.45}, {0, 0.45}, {1, 0.85}, {8, 1.7}, {250, 3}})
        EXPECT_NEAR(fish->get_display_scale_for_weight(weight), scale, 1e-6) << weight;

    fish->weight_max_lb = 0.5; // lighter than the lightest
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
    const FishAvailability day{.allow_night = false}, night{.allow_day = false}, rain{.require_rain = true},
        no_fog{.forbid_fog = true}, fog_at_night{.allow_day = false, .require_fog = true},
        never{.require_rain = true, .forbid_rain = true}, pond{.allowed_location_tags = {"pond", "well"}},
        festival{.required_event_tags = {"music", "lights"}, .forbidden_event_tags = {"storm"}},
        picky{.required_bait_tags = {"worm", "snail"}};
    const FishingContext at_noon, at_night{.is_night = true},
        at_dusk{.is_night = true, .is_day_night_transition = true}, in_rain{.is_raining = true},
        in_fog{.is_night = true, .is_foggy = true}, at_pond{.location_tags = {"pond"}},
        at_party{.active_event_tags = {"music", "lights"}}, half_party{.active_event_tags = {"music"}},
        stormy_party{.active_event_tags = {"music", "lights", "storm"}},
        with_worm{.active_bait_tags = {"worm"}};
    struct Case {
        const char* name;
        const FishAvailability& rule;
        std::vector<const FishingContext*> yes, no;
    };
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
    EXPECT_EQ(catalog->candidates.size(), 53u);
    EXPECT_EQ(pond->candidates.size(), 19u);
    EXPECT_EQ(ocean->candidates.size(), 34u);
    for (const auto& pool : {pond, ocean})
        for (const auto& fish : pool->candidates) {
            EXPECT_EQ(fish, catalog->get_fish_by_id(fish->id)); // one and the same
            EXPECT_EQ(fish->get_primary_water_type(),
                      pool == pond ? WaterType::FRESH_WATER : WaterType::SALT_WATER);
        }
    EXPECT_EQ(catalog->get_fish_by_id(""), nullptr);
    EXPECT_EQ(pond->get_fish_by_id("bass"), nullptr);

    // Without bait only common fish are meant to bite, and a good bait promises every rarity, at any hour.
    for (const bool is_night : {false, true}) {
        const FishingContext at_pond{.location_tags = {"starter_pond"}, .is_night = is_night};
        const FishingContext at_sea{
            .location_tags = {"coast", "ocean"}, .water_type = WaterType::SALT_WATER, .is_night = is_night};
        for (const auto& [pool, here, elsewhere] :
             {std::tuple(pond, at_pond, at_sea), std::tuple(ocean, at_sea, at_pond)}) {
            std::set<int> rarities;
            for (const auto& fish : pool->candidates) {
                const auto bites = [&](const FishingContext& context) {
                    return fish->is_allowed_in_water(context.water_type) &&
                           (!fish->availability || fish->availability->is_available(&context));
                };
                if (bites(here)) rarities.insert(fish->rarity);
                EXPECT_FALSE(bites(elsewhere)) << fish->id;
            }
            EXPECT_EQ(rarities.size(), 5u);
        }
    }
}

TEST(FishSpecies, LeaveOutWhatIsWrongAndSayWhy) {
    TestContent test;
    test.write("fish/catch_profiles.table",
               "id  fewest  most  free_start  free_end  spacing\nfair  1  2  0.3  0.1  0.2\n");
    test.write(
        "fish/species.table",
        "id     name   water  rarity  chance  lightest  heaviest  coins_from  coins_to  fight  bites\n"
        "eel    eel    fresh  rare    1.5     1.0       2.0       3           4         fair   night no_rain "
        "at:pond event:fair no_event:storm bait:worm\n"
        "shark  shark  salt   huge    1.5     1.0       2.0       3           4         fair   -\n"
        "ray    ray    salt   rare    1.5     3.0       2.0       3           4         fair   -\n"
        "cod    cod    salt   rare    1.5     1.0       2.0       3           4         hard   sometimes\n");
    test.write("fish/pools/pond.table", "species\neel\nshark\n");
    const auto pool = test.content.get<FishPool>("fish/pools/pond");
    ASSERT_EQ(pool->candidates.size(), 1u);
    const FishAvailability& eel = *pool->candidates[0]->availability;
    EXPECT_TRUE(!eel.allow_day && eel.allow_night && eel.forbid_rain && !eel.require_rain);
    EXPECT_EQ(eel.allowed_location_tags, std::vector<std::string>{"pond"});
    EXPECT_EQ(eel.required_event_tags, std::vector<std::string>{"fair"});
    EXPECT_EQ(eel.forbidden_event_tags, std::vector<std::string>{"storm"});
    EXPECT_EQ(eel.required_bait_tags, std::vector<std::string>{"worm"});
    for (const char* fault :
         {"fish/species.table:3: shark: \"huge\" is no rarity", "species.table:4: ray: has senseless numbers",
          "species.table:5: cod: \"sometimes\" is no condition", "species.table:5: cod: has no such fight",
          "fish/pools/pond.table:3: shark: is no species"})
        EXPECT_TRUE(test.content.log().has(LogLevel::ERROR, fault)) << fault;
}

} // namespace
