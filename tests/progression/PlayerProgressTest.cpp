/*
 * Checks the parts of a player's progress: experience and levels, bought upgrades, art unlocks and
 * timed item effects. The tests count or record the signals along with the values, since a change
 * must be announced once and a refused or empty one not at all. Purchases take their price from a
 * wallet, and a refused purchase must leave the balance as it was. Restoring saved values has
 * rules of its own: some are brought into range, others refused.
 */
#include "tests/Holdings.h"
#include "tests/TestGame.h"

#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/progression/PlayerItemEffects.h"

namespace {

using Ids = std::vector<std::string>;
using Sizes = std::vector<int>;

TEST(PlayerExperience, FollowsItsCurve) {
    // The steps between these totals are 100, 130, 170, 220 and so on, each increase being 10
    // larger than the one before.
    const int64_t starts[] = {0, 100, 230, 400, 620, 900, 1250, 1680, 2200, 2820};
    for (int64_t level = 1; level <= 10; ++level) {
        const int64_t start = starts[level - 1];
        EXPECT_EQ(PlayerExperience::total_experience_for_level(level), start);
        EXPECT_EQ(PlayerExperience::level_for_total_experience(start), level);
        // One point below a start still belongs to the level before: 230 is level 3 and 229 is
        // level 2. Below the first start it stays at level 1.
        EXPECT_EQ(PlayerExperience::level_for_total_experience(start - 1), std::max<int64_t>(level - 1, 1));
    }
    EXPECT_EQ(PlayerExperience::total_experience_for_level(100000), 1666716673999920);
    // Levels end at 8433 however large the total. The line above shows that the bare curve goes on
    // far beyond that.
    EXPECT_EQ(PlayerExperience::level_for_total_experience(INT64_MAX), 8433);
    // A level below 1 is treated like level 1, whose step costs 100.
    EXPECT_EQ(PlayerExperience::experience_required_for_next_level(-4), 100);
    EXPECT_EQ(PlayerExperience::progress_for_total_experience(50), 0.5);
    EXPECT_EQ(PlayerExperience::progress_for_total_experience(-50), 0.0);
}

TEST(PlayerExperience, TellsWhatWasReallyAdded) {
    PlayerExperience experience;
    // Both signals write into the same text, so their order is checked too: the new total is
    // announced before the award.
    std::string heard;
    experience.experience_changed.connect(
        [&](int64_t total, int64_t level) { heard += format("%d at %d, ", total, level); });
    experience.experience_awarded.connect([&](const PlayerExperience::Award& award) {
        heard += format("%d from %d to %d, %d to %d, ", award.amount, award.previous_total, award.new_total,
                        award.previous_level, award.new_level);
    });
    EXPECT_TRUE(experience.award_experience(125));
    EXPECT_FALSE(experience.award_experience(0) || experience.award_experience(-5) ||
                 experience.restore_total_experience(-1));
    EXPECT_EQ(std::exchange(heard, ""), "125 at 2, 125 from 0 to 125, 1 to 2, ");
    EXPECT_EQ(experience.get_experience_in_level(), 25);

    const int64_t most = PlayerExperience::MAX_TOTAL_EXPERIENCE;
    // A total above the maximum is refused and not cut down to it. Restoring the same total twice
    // is fine.
    EXPECT_FALSE(experience.restore_total_experience(most + 1));
    EXPECT_TRUE(experience.restore_total_experience(most - 4) &&
                experience.restore_total_experience(most - 4));
    heard.clear();
    // Only 4 points fit below the maximum, so the award reports 4 and not what was asked for.
    // Adding first and limiting afterwards would overflow. The next award can add nothing and
    // fails.
    EXPECT_TRUE(experience.award_experience(INT64_MAX));
    EXPECT_FALSE(experience.award_experience(1));
    EXPECT_EQ(heard, format("%d at 8433, 4 from %d to %d, 8433 to 8433, ", most, most - 4, most));
}

TEST(PlayerUpgrades, AreBoughtStepByStep) {
    PlayerWallet wallet;
    PlayerFishingUpgrades rod;
    PlayerCoolerCapacity cooler;
    int changes = 0;
    rod.upgrades_changed.connect([&](int, int) { ++changes; });
    cooler.capacity_changed.connect([&](int, int) { ++changes; });
    struct Kind {
        const char* name;
        std::function<bool()> purchase;
        std::function<int64_t()> cost;
        int levels;
        // The price of all levels together.
        int64_t total;
    };
    for (const Kind& kind : {Kind{"reel speed", [&] { return rod.purchase_reel_speed(&wallet); },
                                  [&] { return rod.get_next_reel_speed_cost(); }, 5, 2375},
                             {"barrier power", [&] { return rod.purchase_barrier_power(&wallet); },
                              [&] { return rod.get_next_barrier_power_cost(); }, 3, 1075},
                             {"cooler", [&] { return cooler.purchase(&wallet); },
                              [&] { return cooler.get_next_cost(); }, 4, 1500}}) {
        changes = 0;
        // One coin less than the first level costs must not be enough.
        wallet.restore_balance(kind.cost() - 1);
        EXPECT_FALSE(kind.purchase()) << kind.name;
        // Exactly enough for all levels, so any wrong price on the way makes a purchase fail or
        // leaves coins over.
        wallet.restore_balance(kind.total);
        for (int level = 0; level < kind.levels; ++level) EXPECT_TRUE(kind.purchase()) << kind.name;
        EXPECT_EQ(wallet.get_balance(), 0) << kind.name;
        EXPECT_EQ(kind.cost(), -1) << kind.name;
        // Now money is no obstacle, so it is the last level that stops the purchase.
        wallet.restore_balance(100000);
        EXPECT_FALSE(kind.purchase()) << kind.name;
        EXPECT_EQ(changes, kind.levels) << kind.name;
    }
    EXPECT_EQ(rod.get_reel_speed_multiplier(), 1.5);
    EXPECT_EQ(rod.get_barrier_damage(), 4);
    EXPECT_EQ(cooler.get_capacity(), 40);
    EXPECT_EQ(cooler.get_next_capacity(), -1);
    EXPECT_FALSE(rod.purchase_reel_speed(nullptr) || cooler.purchase(nullptr));

    changes = 0;
    // Levels out of range are brought into it: 9 becomes 5, which the reel already has, and -1
    // becomes 0, which lowers the barrier from 3. That is the one change. The second call and the
    // cooler, already at its highest level, alter nothing.
    EXPECT_TRUE(rod.restore_levels(9, -1) && rod.restore_levels(5, 0) && cooler.restore_level(7));
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(rod.get_barrier_power_level(), 0);
}

TEST(PlayerArtUnlocks, OpenWhatWasBought) {
    PlayerArtUnlocks art;
    PlayerWallet wallet;
    wallet.credit(120);
    EXPECT_EQ(art.get_unlocked_color_ids(), Ids{"chalk_white"});
    // Refused for want of a wallet, for a negative price, because the 16 grid is open from the
    // start, and for a price one above the balance of 120.
    EXPECT_FALSE(
        art.purchase_product("grid_32x", nullptr, 50) || art.purchase_product("grid_32x", &wallet, -1) ||
        art.purchase_product("grid_16x", &wallet, 50) || art.purchase_product("grid_32x", &wallet, 121));
    EXPECT_TRUE(art.purchase_product("grid_32x", &wallet, 50));
    EXPECT_FALSE(art.purchase_product("grid_32x", &wallet, 50));
    EXPECT_EQ(wallet.get_balance(), 70);
    // Each product has its own bit in the mask; this one has bit 10.
    EXPECT_EQ(art.get_unlock_mask(), 1024);
    EXPECT_EQ(art.get_unlocked_grid_sizes(), (Sizes{16, 32}));
    EXPECT_TRUE(art.is_grid_size_unlocked(32) && !art.is_grid_size_unlocked(64));

    EXPECT_TRUE(art.unlock_product("marker_charcoal") && art.unlock_product("marker_coral"));
    // Charcoal was unlocked before coral but is listed after it, so the order doesn't follow the
    // purchases.
    EXPECT_EQ(art.get_unlocked_color_ids(), (Ids{"chalk_white", "coral", "charcoal"}));
    // 8191 has the lowest 13 bits set, which opens everything. 8192 would be a bit that belongs to
    // no product, so the mask is refused whole.
    EXPECT_TRUE(art.restore_mask(8191));
    EXPECT_FALSE(art.restore_mask(8192) || art.restore_mask(-1));
    EXPECT_EQ(art.get_unlocked_color_ids().size(), 8u);
    EXPECT_EQ(art.get_unlocked_brush_sizes(), (Sizes{1, 2, 3, 4}));
    EXPECT_EQ(PlayerArtUnlocks::resulting_mask(5, "grid_16x"), 5);
}

TEST(PlayerItemEffects, RunOutOnceAndBeginAnewWhenUsedAgain) {
    TestGame game;
    auto& effects = game.root().add_new<PlayerItemEffects>("ItemEffects");
    // The effects look items up in this catalog, so it has to be set before the first one is
    // activated.
    effects.items = game_content().get<ItemCatalog>("items/items");
    int changes = 0;
    effects.effects_changed.connect([&] { ++changes; });

    const auto drink = [&] {
        return effects.activate_authoritative("coffee",
                                              effects.items->get_item_by_id("coffee")->effect.seconds);
    };
    EXPECT_TRUE(drink());
    game.step(60);
    // Coffee lasts 90 seconds, of which 60 have passed.
    EXPECT_EQ(effects.get_remaining("coffee"), 30);
    EXPECT_TRUE(drink());
    EXPECT_EQ(effects.get_remaining("coffee"), 90); // not 120
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(effects.get_movement_multiplier(), 1.1);
    // A step longer than the time left ends the effect with one signal. The further step makes
    // sure that it doesn't end twice.
    game.step(100);
    game.step(1);
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(effects.get_movement_multiplier(), 1.0);

    // A duration has to be finite and above zero; NaN would otherwise slip through a plain
    // comparison with zero.
    for (const double duration : {0.0, -1.0, double(INFINITY), double(NAN)})
        EXPECT_FALSE(effects.activate_authoritative("snack", duration));
    EXPECT_FALSE(effects.activate_authoritative("worms", 5));
    EXPECT_EQ(effects.get_rarity_weight_multiplier(7), 1.0);
    EXPECT_TRUE(effects.activate_authoritative("fish_finder", 5) &&
                effects.activate_authoritative("snack", 5) &&
                effects.activate_authoritative("energy_drink", 5));
    // The bonus grows with the rarity up to 4, and higher ones get the same as 4.
    for (const auto& [rarity, multiplier] :
         std::map<int, double>{{0, 1.0}, {1, 1.1}, {2, 1.15}, {3, 1.2}, {4, 1.25}, {7, 1.25}})
        EXPECT_EQ(effects.get_rarity_weight_multiplier(rarity), multiplier);
    // Doubles are compared exactly here, which works because both sides add the same values in the
    // same order.
    EXPECT_EQ(effects.get_barrier_bonus() + effects.get_reel_multiplier() +
                  effects.get_bite_time_multiplier(),
              1 + 1.15 + 0.8);
    changes = 0;
    // Three effects end with a single signal, and a reset with none running gives no signal.
    effects.reset_all();
    effects.reset_all();
    EXPECT_EQ(changes, 1);
}

} // namespace
