/*
 * Plays simulated fishing lives on the game's content and holds their outcome against the balance
 * that is wanted. One life runs until it has everything and its books are checked, many lives
 * measure whether a day's jobs can be finished, and long ones compare the baits by what they earn.
 * A life keeps its own totals of coins, casts and seconds, which the tests read afterwards.
 */
#include "tests/TestContent.h"

#include "game/items/ItemCatalog.h"
#include "tools/tuning/WorkingDay.h"

namespace {

TEST(FishingLife, LeadsFromNothingToEverythingAndEveryCoinIsAccountedFor) {
    FishingLife life(game_content(), 3);
    // The cap ends the loop if the goal is out of reach, so the test fails at the expectations
    // below instead of hanging.
    constexpr double LONGEST_HOURS = 60;
    while (life.seconds < LONGEST_HOURS * 3600 &&
           !(life.is_fully_equipped() &&
             life.log.get_discovered_ids().size() == fish_catalog()->candidates.size()))
        life.live(3600);

    EXPECT_TRUE(life.is_fully_equipped());
    for (const auto& fish : fish_catalog()->candidates)
        EXPECT_TRUE(life.log.has_discovered(fish->id)) << fish->id;
    // A caught fish is either sold or still in the cooler, so the two sums must make up the whole.
    EXPECT_EQ(life.earned + life.cooler.get_total_sale_value(), life.caught_value);
    EXPECT_EQ(life.wallet.get_balance(), life.earned - life.spent);
    EXPECT_EQ(life.experience.get_total_experience(), life.learned);
    EXPECT_LT(life.reached.at("reel speed 1"), 15 * 60);  // the first upgrade keeps a new player here
    EXPECT_GT(life.reached.at("luminous_roe"), 8 * 3600); // the last one is a long way off
}

// Whoever tries all day finishes nine boards of jobs in ten, from the first on.
TEST(FishingLife, IsLongEnoughForTheJobsOfADay) {
    struct Player {
        const char* bait;
        int reel, barrier;
        bool is_new;
    };
    for (const Player& player :
         {Player{"worms", 0, 0, true}, {"worms", 0, 0, false}, {"luminous_roe", 5, 3, false}}) {
        constexpr int DAYS = 100;
        int finished = 0;
        // Counts on how many days a job stayed open, so that a failure names the jobs that were
        // too long.
        std::map<std::string, int> left;
        for (int day = 0; day < DAYS; ++day) {
            FishingLife life(game_content(), uint64_t(day));
            life.rod.restore_levels(player.reel, player.barrier);
            const auto open = work_for_a_day(game_content(), life, player.bait, player.is_new);
            finished += open.empty();
            for (const std::string& id : open) ++left[id];
        }
        std::string most_left;
        for (const auto& [id, count] : left) most_left += format("%s %d, ", id, count);
        EXPECT_GE(finished, DAYS * 9 / 10) << player.bait << ": " << most_left;
    }
}

TEST(FishingLife, EarnsMoreWithEveryBetterBait) {
    for (const auto water : {FishingLife::POND, FishingLife::SEA}) {
        // Starting from zero, the first bait has to turn a profit too. The catalog must list its
        // baits from worst to best, and equal earnings fail as well.
        double best = 0;
        for (const ItemData& bait : game_content().get<ItemCatalog>("items/items")->items) {
            if (!bait.is_bait()) continue;
            FishingLife life(game_content(), 1);
            life.rod.restore_levels(5, 3);
            while (life.casts < 4000) {
                // The bag gets one bait before the cast and the cooler is emptied after it, so
                // that neither running out nor filling up disturbs the measurement. The bait is
                // paid for in the sum below.
                life.bag.replace_all_items({{bait.item_id, 1}});
                life.cast(water);
                life.cooler.replace_all_catches({}, 1);
            }
            const int64_t coins = life.caught_value - bait.price * life.casts;
            const double coins_a_second = double(coins) / life.seconds;
            EXPECT_GT(coins_a_second, best) << bait.item_id << " brings less than the bait above it";
            best = coins_a_second;
        }
    }
}

} // namespace
