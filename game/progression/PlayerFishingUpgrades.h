#pragma once

#include "engine/core/Node.h"

class PlayerWallet;

// How good a player's rod is: how fast it reels, and how hard it hits barriers.
class PlayerFishingUpgrades : public Node {
public:
    static constexpr int MAX_REEL_SPEED_LEVEL = 5;
    static constexpr int MAX_BARRIER_POWER_LEVEL = 3;
    // The price of the next level, by the level that the player has.
    static constexpr std::array<int64_t, MAX_REEL_SPEED_LEVEL> REEL_SPEED_COSTS{50, 125, 300, 650, 1250};
    static constexpr std::array<int64_t, MAX_BARRIER_POWER_LEVEL> BARRIER_POWER_COSTS{100, 275, 700};

    Signal<int, int> upgrades_changed; // reel speed level, barrier power level

    int get_reel_speed_level() const { return _reel_speed; }
    int get_barrier_power_level() const { return _barrier_power; }
    double get_reel_speed_multiplier() const { return get_reel_speed_multiplier(_reel_speed); }
    int get_barrier_damage() const { return get_barrier_damage(_barrier_power); }
    // The same at any level.
    static double get_reel_speed_multiplier(int level) { return 1.0 + 0.1 * level; }
    static int get_barrier_damage(int level) { return level + 1; }

    // -1 at the top level.
    int64_t get_next_reel_speed_cost() const;
    int64_t get_next_barrier_power_cost() const;
    bool can_purchase_reel_speed(const PlayerWallet* wallet) const;
    bool can_purchase_barrier_power(const PlayerWallet* wallet) const;
    bool purchase_reel_speed(PlayerWallet* wallet);
    bool purchase_barrier_power(PlayerWallet* wallet);

    bool restore_levels(int64_t reel_speed_level, int64_t barrier_power_level);

private:
    int _reel_speed = 0, _barrier_power = 0;
};
