#pragma once

#include <map>
#include <string>

#include "game/collection/CollectionLog.h"
#include "game/economy/FishSaleService.h"
#include "game/fish/FishPool.h"
#include "game/fishing/CatchController.h"
#include "game/fishing/FishingContext.h"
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
        double clicks_per_second = 5;
        bool uses_auto_click = false;    // at that pace, while it holds the reel
        double seconds_to_notice = 0.5;  // that something bites
        double seconds_to_change = 0.15; // from holding the reel to clicking, and back
        double seconds_per_cast = 5;     // to aim and throw
        double seconds_per_catch = 4;    // to look at it and put it away
        double seconds_per_sale = 60;    // to the shop and back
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
    // Fishes, sells and buys for a while, where most bites now that it has yet to discover, or then to
    // master.
    void live(double seconds);

    // With the bait in the bag.
    bool bites_now(const FishData& fish, Water water) const;
    const FishPool& pool(Water water) const { return *_pools[water]; }

    double seconds = 0; // that it has lived
    // When, in seconds, it bought each thing, or came to what stands below in brackets.
    std::map<std::string, double> reached;
    static constexpr const char *FIRST_LOST = "(first fish lost)", *ALL_DISCOVERED = "(every species known)",
                                *ALL_MASTERED = "(every species mastered)";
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
    WorldTimeService clock;

private:
    using Known = bool (CollectionLog::*)(std::string_view) const;

    void _pass(double time);
    const ItemData* _best_bait() const;
    FishingContext _look_at(Water water) const;
    bool _has_all(Known known) const;
    Water _choose_water() const;
    void _note(const char* event) { reached.emplace(event, seconds); }

    Habits _habits;
    Random _rng;
    CatchController _controller;
    std::shared_ptr<const FishPool> _pools[2];
    std::shared_ptr<const ItemCatalog> _items;
    std::shared_ptr<const FishBuyerProfile> _shop;
};
