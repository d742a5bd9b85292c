#pragma once

#include <map>
#include <string>

#include "game/collection/CollectionLog.h"
#include "game/economy/FishSaleService.h"
#include "game/fish/FishPool.h"
#include "game/fishing/CatchController.h"
#include "game/inventory/PlayerBag.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/world/WorldTimeService.h"

// Plays the game by its rules alone, without a screen: casts, waits, fights, sells and buys, as fast as it
// can be computed, and counts the time that it would have taken.
class FishingLife {
public:
    enum Water { POND, SEA };
    struct Habits {
        double clicks_per_second = 7;
        double seconds_per_cast = 5;  // to aim and throw
        double seconds_per_catch = 4; // to look at it and put it away
        double seconds_per_sale = 60; // to the shop and back
    };
    struct Cast {
        std::shared_ptr<FishCatch> fish; // none when nothing bites
        bool is_caught = false;
        int64_t experience = 0;
    };

    FishingLife(Content& content, uint64_t seed, Habits habits);
    FishingLife(Content& content, uint64_t seed) : FishingLife(content, seed, Habits()) {}

    // One cast with the best bait in the bag; the catch goes into the cooler, the log and the experience.
    Cast cast(Water water);
    // Whether a fight with this fish would be won.
    bool fight(const FishCatch& fish);
    void sell_everything();
    // Buys the cheapest upgrade or bait that is still missing, and tells its name; empty while it is too
    // dear.
    std::string buy_next_upgrade();
    // Fills up the best bait that it may buy, leaving itself with nothing if need be.
    void buy_bait();
    bool is_fully_equipped() const;
    // Fishes, sells and buys for a while, where most is left to discover.
    void live(double seconds);

    const FishPool& pool(Water water) const { return *_pools[water]; }

    double seconds = 0;                   // that it has lived
    std::map<std::string, double> bought; // when, in seconds
    int64_t earned = 0, spent = 0, caught_value = 0, learned = 0;
    int casts = 0, escapes = 0;

    PlayerWallet wallet;
    PlayerBag bag;
    FishInventory cooler;
    CollectionLog log;
    FishSaleService sales;
    PlayerFishingUpgrades rod;
    PlayerCoolerCapacity capacity;
    PlayerExperience experience;
    PlayerItemEffects effects;

private:
    void _pass(double time);
    const ItemData* _best_bait() const;

    Habits _habits;
    Random _rng;
    WorldTimeService _clock;
    CatchController _controller;
    std::shared_ptr<const FishPool> _pools[2];
    std::shared_ptr<const ItemCatalog> _items;
    std::shared_ptr<const FishBuyerProfile> _shop;
};
