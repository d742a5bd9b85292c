/*
 * Turns raw barrier settings into ordered ranges: the lower end is settled first and then serves
 * as the floor of the upper.
 */
#include "game/fishing/CatchDifficultyProfile.h"

std::pair<int, int> CatchDifficultyProfile::get_barrier_count_range() const {
    const int fewest = std::max(0, barrier_count_min);
    return {fewest, std::max(fewest, barrier_count_max)};
}

std::pair<double, double> CatchDifficultyProfile::get_generation_interval() const {
    const double start = std::clamp(first_barrier_margin, 0.0, 0.95);
    return {start, std::clamp(1 - final_barrier_margin, start, 1.0)};
}
