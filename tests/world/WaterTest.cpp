/*
 * Checks the fishing masks and labels of the water types, and the height curve of the water
 * surface at chosen seconds.
 */
#include <gtest/gtest.h>

#include "game/world/WaterSurfaceMotion.h"
#include "game/world/WaterType.h"

namespace {

TEST(WaterType, HasABitForWhatCanBeFished) {
    using namespace WaterType;
    EXPECT_EQ(mask_for(FRESH_WATER) | mask_for(SALT_WATER), ALL_FISHABLE_MASK);
    EXPECT_EQ(mask_for(OTHER) | mask_for(-1), 0);
    EXPECT_EQ(label(FRESH_WATER) + label(SALT_WATER) + label(7), "Fresh WaterSalt WaterOther");
}

TEST(WaterSurfaceMotion, SwellsInCycles) {
    const auto height = [](double seconds) {
        return WaterSurfaceMotion::calculate_height_offset(seconds, 0.055, 7, 0.18, 0);
    };
    EXPECT_NEAR(height(0), 0.00748, 1e-5);
    // With a cycle of 7 seconds, 1.75 is a quarter of it; the heights a quarter before and after
    // zero aren't mirror images.
    EXPECT_NEAR(height(1.75), 0.03913, 1e-5);
    EXPECT_NEAR(height(-1.75), -0.05409, 1e-5);
    EXPECT_NEAR(height(7), height(0), 1e-12);
    EXPECT_NEAR(WaterSurfaceMotion::calculate_height_offset(0.00025, 1, 0, 0, 0), 1,
                1e-9); // a pure sine of 0.001 s
}

} // namespace
