#include "tests/TestContent.h"

#include "game/economy/FishingShopStock.h"
#include "tools/tuning/FishingLife.h"

namespace {

TEST(FishingLife, LeadsFromNothingToEverythingAndEveryCoinIsAccountedFor) {
    FishingLife life(game_content(), 3);
    constexpr double LONGEST_HOURS = 60;
    while (life.seconds < LONGEST_HOURS * 3600 &&
           !(life.is_fully_equipped() && life.log.get_discovered_ids().size() == 53))
        life.live(3600);

    EXPECT_TRUE(life.is_fully_equipped());
    for (const auto& fish : fish_catalog()->candidates)
        EXPECT_TRUE(life.log.has_discovered(fish->id)) << fish->id;
    EXPECT_EQ(life.earned + life.cooler.get_total_sale_value(), life.caught_value);
    EXPECT_EQ(life.wallet.get_balance(), life.earned - life.spent);
    EXPECT_EQ(life.experience.get_total_experience(), life.learned);
    EXPECT_LT(life.bought.at("reel speed 1"), 15 * 60);  // the first upgrade keeps a new player here
    EXPECT_GT(life.bought.at("luminous_roe"), 8 * 3600); // the last one is a long way off
}

} // namespace
