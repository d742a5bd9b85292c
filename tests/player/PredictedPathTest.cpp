#include "game/player/PredictedPath.h"

#include <gtest/gtest.h>

namespace {

TEST(PredictedPath, ComparesTheHostsViewWithTheTimeItIsOf) {
    PredictedPath path;
    const Vec3 now{19, 0, 0};
    EXPECT_EQ(path.error(0, {17, 0, 0}, now), Vec3(-2, 0, 0)); // nothing was sent yet
    for (int i = 1; i <= 18; ++i) path.add(i, {i, 0, 0});
    EXPECT_EQ(path.error(3, {3.5f, 0, 0}, now), Vec3(0)); // he is right, though the avatar is far ahead
    EXPECT_EQ(path.error(3, {4, 0, 1}, now), Vec3(0, 0, 1));
    EXPECT_EQ(path.error(3, {15, 0, 0}, now), Vec3(2, 0, 0)); // so far he can't have come with that
    path.shift({0, 0, 1});
    EXPECT_EQ(path.error(3, {4, 0, 1}, now), Vec3(0)); // not put right twice

    path.leap({50, 0, 0});
    EXPECT_FALSE(path.error(18, {18, 0, 0}, {50, 0, 0})); // from before the leap
    EXPECT_EQ(path.error(19, {50, 0, 2}, {50, 0, 0}), Vec3(0, 0, 2));
}

} // namespace
