/*
 * Pins down what a quality tier does to a fish: its price, the strength of its barriers, the odds
 * of rolling it and the words put before its name. The functions are free ones that take a tier as
 * a plain number, so each test also passes numbers that are no tier. The roll turns bait tags into
 * weights and draws from them with the generator it is given.
 */
#include <gtest/gtest.h>

#include "engine/core/Random.h"
#include "game/fish/FishQuality.h"

namespace {

using namespace FishQuality;

TEST(FishQuality, RaisesWhatAFishIsWorth) {
    struct Case {
        int64_t base;
        std::vector<int64_t> by_tier;
    };
    // Tiers multiply by 1, 1.11, 1.25, 1.5 and 2, rounded, but each brings at least one coin more
    // than the tier below. That shows with a base of 3, where 3.33 would round back to 3 and
    // becomes 4. A base of zero or less stays worthless.
    for (const Case& c : {Case{3, {3, 4, 5, 6, 7}},
                          {10, {10, 11, 13, 15, 20}},
                          {0, {0, 0, 0, 0, 0}},
                          {-5, {0, 0, 0, 0, 0}},
                          {50, {50, 56, 63, 75, 100}},
                          {90, {90, 100, 113, 135, 180}},
                          {100, {100, 111, 125, 150, 200}}})
        for (int tier = BORING; tier <= SHINY; ++tier)
            EXPECT_EQ(apply_sale_value(c.base, tier), c.by_tier[size_t(tier)]) << c.base << " " << tier;
    // A number that is no tier leaves the price as it was.
    EXPECT_EQ(apply_sale_value(7, 9), 7);
}

TEST(FishQuality, DecidesHowStrongABarrierIs) {
    struct Case {
        int quality, rarity;
        double weight, variance;
        int health;
    };
    // Rarity and weight add to the tier's own health, and the variance scales it: 35 * 0.9 = 31.5
    // gives 32. However large the inputs, 400 is the most, and an unknown tier counts as BORING.
    for (const Case& c : {Case{BORING, 0, 0, 1, 6},
                          {AVERAGE, 0, 0, 1, 35},
                          {IMPRESSIVE, 0, 0, 1, 70},
                          {EXCEPTIONAL, 0, 0, 1, 140},
                          {SHINY, 0, 0, 1, 280},
                          {IMPRESSIVE, 4, 1, 1, 100},
                          {SHINY, 4, 1, 1, 400},
                          {SHINY, 9, 7, 5, 400},
                          {BORING, 4, 1, 1.1, 9},
                          {AVERAGE, 0, 0, 0.9, 32},
                          {7, 0, 0, 1, 6}})
        EXPECT_EQ(barrier_health_for_catch(c.quality, c.rarity, c.weight, c.variance), c.health)
            << c.quality << " " << c.rarity;
}

TEST(FishQuality, IsRolledByTheBait) {
    struct Case {
        std::vector<std::string> tags;
        std::vector<double> percents;
    };
    Random rng(5);
    // Bait with no rarity tag still beats a bare hook: "tasty" leaves BORING 80 of 100.
    for (const Case& c : {Case{{}, {100, 0, 0, 0, 0}},
                          {{"tasty"}, {80, 10, 5, 4, 1}},
                          {{"bait_rarity_2", "bait_rarity_5"}, {25, 28, 23, 16, 8}},
                          {{"bait_rarity_6"}, {16, 26, 26, 20, 12}}}) {
        EXPECT_EQ(rarity_weights_for_bait(c.tags), c.percents);
        constexpr int ROLLS = 50000;
        std::vector<int> counts(TIER_COUNT);
        for (int i = 0; i < ROLLS; ++i) ++counts[size_t(roll(&rng, roll_weights_for_bait(c.tags)))];
        // With 50000 rolls chance moves a share by far less than 1.5 points, while a tier with no
        // weight may not turn up even once.
        for (size_t i = 0; i < counts.size(); ++i)
            EXPECT_NEAR(counts[i] * 100.0 / ROLLS, c.percents[i], c.percents[i] > 0 ? 1.5 : 0);
    }
    Random untouched(5);
    // Winds the used generator back to the start, level with the untouched one, so that a single
    // draw in the next roll would show.
    rng.set_seed(5);
    EXPECT_EQ(roll(&rng, {0, 0, 0, 0, 0}), BORING);
    EXPECT_EQ(rng.next(), untouched.next()); // nothing to draw from, no draw
    EXPECT_EQ(roll(nullptr), BORING);
}

TEST(FishQuality, IsNamedBeforeTheFish) {
    EXPECT_EQ(qualified_name("bluegill", SHINY), "shiny bluegill");
    EXPECT_EQ(qualified_name_with_article("bluegill", BORING), "a boring bluegill");
    EXPECT_EQ(qualified_name_with_article("bluegill", AVERAGE), "an average bluegill");
    // The article follows the quality word, not the fish, even for a number that is no tier.
    EXPECT_EQ(qualified_name_with_article("bluegill", -1), "an unknown bluegill");
}

} // namespace
