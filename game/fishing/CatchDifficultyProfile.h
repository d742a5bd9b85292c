#pragma once

#include <utility>

// Shapes the barriers of the fights with one species, along a track from 0 to 1.
struct CatchDifficultyProfile {
    int barrier_count_min = 2;
    int barrier_count_max = 4;
    double first_barrier_margin = 0.15; // free stretch at the start of the track
    double final_barrier_margin = 0.1;  // free stretch at its end
    double minimum_barrier_spacing = 0.15;

    // The fewest and the most barriers.
    std::pair<int, int> get_barrier_count_range() const;
    // Where on the track barriers may stand.
    std::pair<double, double> get_generation_interval() const;
};
