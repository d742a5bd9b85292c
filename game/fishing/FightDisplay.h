#pragma once

#include <cstdint>
#include <vector>

// How a fight stands, as everybody sees it: a track from 0, the bite, to 1, the catch.
struct FightDisplay {
    double progress = 0;       // of the fish toward the player
    double chase_progress = 0; // of what must not catch up with it
    std::vector<float> barrier_positions;
    std::vector<int32_t> barrier_health; // 0 once broken
    std::vector<int32_t> barrier_max_health;
    int active_barrier_index = -1; // the one that holds the reel
    bool visible = false;

    bool operator==(const FightDisplay&) const = default;
};
