#pragma once

#include "engine/core/Node.h"

class PlayerWallet;

// How many fish a player's cooler holds.
class PlayerCoolerCapacity : public Node {
public:
    static constexpr int MAX_LEVEL = 4;
    static constexpr std::array<int, MAX_LEVEL + 1> CAPACITIES{12, 18, 24, 32, 40};
    static constexpr std::array<int64_t, MAX_LEVEL> EXPANSION_COSTS{75, 175, 400,
                                                                    850}; // from each level to the next

    Signal<int, int> capacity_changed; // level, capacity

    int get_level() const { return _level; }
    int get_capacity() const { return CAPACITIES[size_t(_level)]; }
    // -1 at the top level.
    int get_next_capacity() const { return _level < MAX_LEVEL ? CAPACITIES[size_t(_level) + 1] : -1; }
    int64_t get_next_cost() const { return _level < MAX_LEVEL ? EXPANSION_COSTS[size_t(_level)] : -1; }

    bool can_purchase(const PlayerWallet* wallet) const;
    bool purchase(PlayerWallet* wallet);

    bool restore_level(int64_t level);

private:
    int _level = 0;
};
