/*
 * Works out the experience for a catch: the base of its rarity times quality and weight factors,
 * rounded, and then flat bonuses for what is new to the player. The collection variant takes the
 * player's earlier finds from the log.
 */
#include "game/fish/FishExperience.h"

#include "game/collection/CollectionLog.h"
#include "game/fish/FishCatch.h"

namespace FishExperience {

int64_t calculate_catch_experience(const FishCatch* fish_catch, bool was_species_discovered,
                                   int previous_quality_mask) {
    if (!fish_catch || !fish_catch->is_valid()) return 0;
    const int rarity = fish_catch->fish->rarity, quality = fish_catch->quality;
    // Rarity is used as an index below, and is_valid checks the quality but not the rarity.
    if (rarity < FishData::COMMON || rarity > FishData::LEGENDARY) return 0;

    const double heavy = fish_catch->fish->get_weight_percentile(fish_catch->weight_lb);
    // Squaring keeps the bonus small until a fish is near the top: halfway gives 1.0625, the
    // heaviest 1.25. A rare fish of quality 2 at halfway earns 32 × 1.4 × 1.0625 = 47.6, so 48.
    const double weight_factor = 1 + MAXIMUM_WEIGHT_BONUS * heavy * heavy;
    int64_t experience = round_to_integer(RARITY_BASE_EXPERIENCE[size_t(rarity)] *
                                          QUALITY_MULTIPLIERS[size_t(quality)] * weight_factor);
    const int mask = previous_quality_mask | FishQuality::bit_for(quality);
    if (!was_species_discovered) experience += FIRST_SPECIES_BONUS;
    if (mask != previous_quality_mask) experience += FIRST_QUALITY_BONUS;
    // The mask must have changed, so mastery isn't paid again for a repeat. The last missing
    // quality earns 15 + 100 = 115 on top.
    if (mask != previous_quality_mask && mask == FishQuality::ALL_TIERS_MASK)
        experience += SPECIES_MASTERY_BONUS;
    return experience;
}

int64_t calculate_for_collection(const FishCatch* fish_catch, const CollectionLog* collection_log) {
    if (!fish_catch || !collection_log) return 0;
    return calculate_catch_experience(fish_catch, collection_log->has_discovered(fish_catch->fish_id),
                                      collection_log->get_quality_mask(fish_catch->fish_id));
}

} // namespace FishExperience
