/*
 * The level is the only state: capacity and price are looked up by it, and a purchase pays first
 * and then raises it through restore_level.
 */
#include "game/progression/PlayerCoolerCapacity.h"

#include "game/economy/PlayerWallet.h"

bool PlayerCoolerCapacity::can_purchase(const PlayerWallet* wallet) const {
    return wallet && wallet->can_afford(get_next_cost());
}

bool PlayerCoolerCapacity::purchase(PlayerWallet* wallet) {
    return can_purchase(wallet) && wallet->debit(get_next_cost()) && restore_level(_level + 1);
}

bool PlayerCoolerCapacity::restore_level(int64_t level) {
    // Clamped before it is narrowed, so a huge saved level becomes 4.
    const int restored = int(std::clamp<int64_t>(level, 0, MAX_LEVEL));
    if (std::exchange(_level, restored) != restored) capacity_changed.emit(restored, get_capacity());
    return true;
}
