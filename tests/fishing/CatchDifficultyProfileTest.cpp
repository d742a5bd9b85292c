/*
 * Checks that a catch difficulty profile turns negative or badly ordered numbers into usable
 * ranges.
 */
#include <gtest/gtest.h>

#include "game/fishing/CatchDifficultyProfile.h"

namespace {

TEST(CatchDifficultyProfile, MakesSenseOfAnyNumbers) {
    using Counts = std::pair<int, int>;
    EXPECT_EQ(
        (CatchDifficultyProfile{.barrier_count_min = -3, .barrier_count_max = -1}.get_barrier_count_range()),
        Counts(0, 0));
    // A maximum below the minimum is raised to it, so 5 and 2 give 5 to 5.
    EXPECT_EQ(
        (CatchDifficultyProfile{.barrier_count_min = 5, .barrier_count_max = 2}.get_barrier_count_range()),
        Counts(5, 5));
    using Margins = std::pair<double, double>;
    // The interval runs from the first margin to one minus the final one, so 0.45 twice gives 0.45
    // to 0.55. With 0.6 the end would be 0.4, before the start, and is raised to 0.45. Margins of
    // -1 are held to 0 and 1.
    for (const auto& [margins, interval] : {std::pair(Margins(0.45, 0.45), Margins(0.45, 0.55)),
                                            {Margins(0.45, 0.6), Margins(0.45, 0.45)},
                                            {Margins(-1, -1), Margins(0, 1)}}) {
        const CatchDifficultyProfile profile{.first_barrier_margin = margins.first,
                                             .final_barrier_margin = margins.second};
        EXPECT_DOUBLE_EQ(profile.get_generation_interval().first, interval.first);
        EXPECT_DOUBLE_EQ(profile.get_generation_interval().second, interval.second);
    }
}

} // namespace
