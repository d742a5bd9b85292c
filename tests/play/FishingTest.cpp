#include "game/collection/CollectionLog.h"
#include "game/inventory/FishInventory.h"
#include "tests/play/Angler.h"

namespace {

constexpr Vec3 POND_BANK{3.4, 2.5, 5.6}, POND{9.7, 1.7, 1};

TEST(Fishing, BringsFishIntoTheCoolerAndTheLogbook) {
    WholeGames games(1);
    Angler angler(games, 0);
    angler.go_to(POND_BANK, POND);
    ASSERT_TRUE(games.run_until(
        [&] {
            angler.act();
            return angler.landed.size() == 3 && angler.spot.state == FishingSpot::READY;
        },
        400));
    EXPECT_TRUE(angler.player.is_movement_enabled());
    for (const auto& fish : angler.landed) {
        EXPECT_TRUE(angler.player.inventory->contains_catch_id(fish->catch_id));
        EXPECT_TRUE(angler.player.collection_log->has_discovered_quality(fish->fish_id, fish->quality));
    }
}

} // namespace
