/*
 * Two independent levels share one way of buying: look up the price by the current level, check
 * the wallet, debit, then store through restore_levels. That method also takes saved levels, and
 * it is the one place where levels change and the signal is sent.
 */
#include "game/progression/PlayerFishingUpgrades.h"

#include "game/economy/PlayerWallet.h"

int64_t PlayerFishingUpgrades::get_next_reel_speed_cost() const {
    // The price list has one entry fewer than there are levels, so the top level must not be used
    // as an index.
    return _reel_speed < MAX_REEL_SPEED_LEVEL ? REEL_SPEED_COSTS[size_t(_reel_speed)] : -1;
}

int64_t PlayerFishingUpgrades::get_next_barrier_power_cost() const {
    return _barrier_power < MAX_BARRIER_POWER_LEVEL ? BARRIER_POWER_COSTS[size_t(_barrier_power)] : -1;
}

bool PlayerFishingUpgrades::can_purchase_reel_speed(const PlayerWallet* wallet) const {
    return wallet && wallet->can_afford(get_next_reel_speed_cost());
}

bool PlayerFishingUpgrades::can_purchase_barrier_power(const PlayerWallet* wallet) const {
    return wallet && wallet->can_afford(get_next_barrier_power_cost());
}

bool PlayerFishingUpgrades::purchase_reel_speed(PlayerWallet* wallet) {
    // The price is read before the level rises; afterwards the same call would give the price of
    // the level after.
    if (!can_purchase_reel_speed(wallet) || !wallet->debit(get_next_reel_speed_cost())) return false;
    return restore_levels(_reel_speed + 1, _barrier_power);
}

bool PlayerFishingUpgrades::purchase_barrier_power(PlayerWallet* wallet) {
    if (!can_purchase_barrier_power(wallet) || !wallet->debit(get_next_barrier_power_cost())) return false;
    return restore_levels(_reel_speed, _barrier_power + 1);
}

bool PlayerFishingUpgrades::restore_levels(int64_t reel_speed_level, int64_t barrier_power_level) {
    const int reel_speed = int(std::clamp<int64_t>(reel_speed_level, 0, MAX_REEL_SPEED_LEVEL));
    const int barrier_power = int(std::clamp<int64_t>(barrier_power_level, 0, MAX_BARRIER_POWER_LEVEL));
    if (reel_speed == _reel_speed && barrier_power == _barrier_power) return true;
    // Both are stored before the signal, so a listener never sees one new level beside an old one.
    _reel_speed = reel_speed;
    _barrier_power = barrier_power;
    upgrades_changed.emit(reel_speed, barrier_power);
    return true;
}
