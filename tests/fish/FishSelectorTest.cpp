/*
 * Casts thousands of times from small made-up pools and compares the shares of each species with
 * worked-out odds, then looks at single catches and the experience they earn. A selector is first
 * told to begin a roll, then picks a species, then makes a catch of it. It remembers the bait
 * between the last two steps, so their order matters. A fixed seed makes the random results
 * repeatable.
 */
#include "tests/TestContent.h"

#include "game/collection/CollectionLog.h"
#include "game/fish/FishExperience.h"
#include "game/fish/FishSelector.h"
#include "game/fishing/FishingContext.h"

namespace {

struct Cast {
    FishPool pool;
    FishingContext context;
    CollectionLog log;
    FishSelector selector;

    Cast() { selector.use_deterministic_test_seed = true; }

    // Hands back the same fish that went into the pool, so a test can still change it afterwards.
    std::shared_ptr<FishData> add(std::string id, FishData::Rarity rarity, double weight = 1) {
        const auto fish = make_fish(std::move(id));
        fish->rarity = rarity;
        fish->base_catch_weight = weight;
        pool.candidates.push_back(fish);
        return fish;
    }
    std::map<std::string, double> shares() {
        constexpr int CASTS = 20000;
        std::map<std::string, double> found;
        // Seeds the generator anew, so each call starts from the same point whatever was drawn
        // before.
        selector.begin_roll();
        for (int i = 0; i < CASTS; ++i) {
            const auto fish = selector.select_fish(&pool, &context, &log);
            // Casts that catch nothing are counted too, under an empty name, so the shares add up
            // to 100.
            found[fish ? fish->id : ""] += 100.0 / CASTS;
        }
        return found;
    }
};

TEST(FishSelector, DrawsTheRarityFirstAndThenTheSpecies) {
    Cast cast;
    // The null entry and the three fish added last must all be passed over: one has no fight, one
    // lives in other water and one sleeps by day, when this cast is made.
    cast.pool.candidates.push_back(nullptr);
    cast.add("known", FishData::COMMON, 1);
    cast.add("new", FishData::COMMON, 2);
    cast.add("gem", FishData::LEGENDARY);
    cast.add("broken", FishData::COMMON)->catch_profile = nullptr;
    cast.add("at sea", FishData::COMMON)->allowed_water_types = WaterType::SALT_WATER_MASK;
    cast.add("nocturnal", FishData::COMMON)->availability = FishAvailability{.allow_day = false};
    cast.log.mark_discovered("known");

    auto shares = cast.shares(); // without bait only common ones, new species half as much again
    // Comes before any lookup by name, because the brackets add missing names to the map.
    EXPECT_EQ(shares.size(), 2u);
    // "new" weighs 2 * 1.5 = 3 against 1 for "known", so 3 / 4.
    EXPECT_NEAR(shares["new"], 75, 1.5);

    cast.context.active_bait_tags = {"bait_rarity_6"};
    // The bait gives common fish 16 and legendary ones 12; the other 72 fall on rarities missing
    // here. Then all three compete with 1, 3 and 1.5, of which the gem holds 1.5 / 5.5, for about
    // 31.6 in all.
    EXPECT_NEAR(cast.shares()["gem"], 12 + 72 * 1.5 / 5.5,
                1.5); // for rarities that nobody here has, all may bite
    // With the missing rarities at zero as well, nothing is left to fall back from.
    cast.selector.rarity_weight_multipliers = {0, 0, 0, 0, 1};
    EXPECT_NEAR(cast.shares()["gem"], 100, 0.01);
}

TEST(FishSelector, FallsBackToWhatElseBites) {
    Cast cast;
    cast.add("perch", FishData::UNCOMMON);
    EXPECT_NEAR(cast.shares()["perch"], 100, 0.01); // no bait, yet nothing common here
    cast.add("roach", FishData::COMMON);
    // Takes the common fish out of the draw. The perch then gets each cast, although a bare hook
    // gives uncommon fish no weight.
    cast.selector.rarity_weight_multipliers = {0};
    EXPECT_NEAR(cast.shares()["perch"], 100, 0.01);
    cast.context.water_type = WaterType::OTHER;
    EXPECT_NEAR(cast.shares()[""], 100, 0.01);
    EXPECT_EQ(cast.selector.select_fish(nullptr, &cast.context, &cast.log), nullptr);
    EXPECT_EQ(cast.selector.select_fish(&cast.pool, nullptr, &cast.log), nullptr);
    EXPECT_EQ(cast.selector.select_fish(&cast.pool, &cast.context, nullptr), nullptr);
}

TEST(FishSelector, MakesTheSameFishFromTheSameSeedEverywhere) {
    struct Known {
        uint64_t seed;
        double weight_lb;
        int quality;
        int64_t sale_value;
    };
    FishSelector selector;
    selector.use_deterministic_test_seed = true;
    std::set<std::string> ids;
    // Prices follow from the rest: 3.81 lb is worth 6 coins, and tier 2 makes that 7.5, so 8. In
    // the second row 4 coins rise to 7 at tier 3 through the one-coin steps.
    for (const Known& known : {Known{1, 3.81168733263540194, 2, 8},
                               {2, 1.40871645292157854, 3, 7},
                               {UINT64_MAX, 3.23957081620208465, 3, 9}}) {
        selector.deterministic_test_seed = known.seed;
        for (int again = 0; again < 2; ++again) {
            selector.begin_roll();
            const auto caught = selector.create_catch(make_fish(), {"bait_rarity_6"});
            // Compared exactly, not nearly: a last digit that differs between platforms must fail.
            EXPECT_EQ(caught->weight_lb, known.weight_lb) << format("%.17f", caught->weight_lb);
            EXPECT_EQ(caught->quality, known.quality);
            EXPECT_EQ(caught->sale_value, known.sale_value);
            // The id alone must not repeat. Six catches from three seeds need six ids, or two
            // equal fish couldn't be told apart.
            EXPECT_TRUE(ids.insert(caught->catch_id).second);
        }
    }
}

TEST(FishSelector, RemembersTheBaitOfItsLastCast) {
    Cast cast;
    const auto fish = cast.add("perch", FishData::COMMON);
    // Passes no bait to create_catch, so the quality depends on what the selector remembers. With
    // the worm 80 of 100 are BORING, so 300 in a row is out of the question.
    const auto best_of_many = [&] {
        int best = 0;
        for (int i = 0; i < 300; ++i) best = std::max(best, cast.selector.create_catch(fish)->quality);
        return best;
    };
    cast.selector.begin_roll();
    EXPECT_EQ(best_of_many(), FishQuality::BORING);
    cast.context.active_bait_tags = {"worm"};
    cast.selector.select_fish(&cast.pool, &cast.context, &cast.log);
    EXPECT_GT(best_of_many(), FishQuality::BORING);
    fish->catch_profile = nullptr;
    EXPECT_EQ(cast.selector.create_catch(fish), nullptr);
    EXPECT_EQ(cast.selector.create_catch(nullptr), nullptr);
}

TEST(FishExperience, GrowsWithRarityQualityWeightAndFirstTimes) {
    const auto fish = make_fish();
    struct Case {
        int rarity, quality;
        double weight;
        bool discovered;
        int mask;
        int64_t experience;
    };
    // The mask has a bit for each quality already caught. A shiny common fish of 5 lb earns 31; a
    // new quality adds 15 (mask 1 gives 46), and completing all five adds 100 more (mask 15 gives
    // 146). An unknown rarity earns nothing.
    for (const Case& c : {Case{0, 0, 1, false, 0, 50},
                          {0, 4, 5, true, 1, 46},
                          {0, 4, 5, true, 15, 146},
                          {0, 4, 5, true, 31, 31},
                          {4, 1, 1, true, 31, 103},
                          {4, 2, 5, true, 31, 157},
                          {3, 4, 1, true, 31, 138},
                          {2, 3, 5, true, 31, 72},
                          {9, 0, 1, true, 31, 0}}) {
        fish->rarity = FishData::Rarity(c.rarity);
        const auto caught = make_catch(fish, c.weight, c.quality);
        EXPECT_EQ(FishExperience::calculate_catch_experience(caught.get(), c.discovered, c.mask),
                  c.experience)
            << c.rarity << " " << c.quality;
    }
    fish->rarity = FishData::COMMON;
    const auto caught = make_catch(fish, 1);
    CollectionLog log;
    EXPECT_EQ(FishExperience::calculate_for_collection(caught.get(), &log), 50);
    // Marking the quality also counts the species as discovered, so both first-time rewards go and
    // 10 remain.
    log.mark_quality_discovered(fish->id, caught->quality);
    EXPECT_EQ(FishExperience::calculate_for_collection(caught.get(), &log), 10);
    EXPECT_EQ(FishExperience::calculate_for_collection(nullptr, &log), 0);
    caught->weight_lb = 0;
    EXPECT_EQ(FishExperience::calculate_for_collection(caught.get(), &log), 0);
}

} // namespace
