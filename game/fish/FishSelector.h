#pragma once

#include "engine/core/Random.h"
#include "game/fish/FishCatch.h"

class CollectionLog;
struct FishPool;
struct FishingContext;

// Decides which species takes the bait of a cast, and at the bite which fish it is.
// The host makes a new one for each decision.
class FishSelector {
public:
    double undiscovered_weight_multiplier = 1.5;   // for species that the player has yet to discover
    std::vector<double> rarity_weight_multipliers; // by rarity; a missing one counts as 1
    bool use_deterministic_test_seed = false;
    uint64_t deterministic_test_seed = 24680;

    // Call once, when the settings are in place.
    void begin_roll();

    // None when nothing bites here and now.
    std::shared_ptr<const FishData> select_fish(const FishPool* pool, const FishingContext* context,
                                                const CollectionLog* log);
    // Without tags, the bait is that of the last selection.
    std::shared_ptr<FishCatch> create_catch(const std::shared_ptr<const FishData>& fish,
                                            const std::vector<std::string>& bait_tags = {});

private:
    double _rarity_multiplier(int rarity) const;
    int _roll_rarity();

    Random _rng;
    std::vector<std::string> _bait_tags;
};
