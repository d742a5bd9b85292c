#pragma once

#include <array>
#include <cstdint>

class CollectionLog;
struct FishCatch;

// What a player learns from one catch.
namespace FishExperience {

constexpr std::array<double, 5> RARITY_BASE_EXPERIENCE{10, 18, 32, 55, 90};
constexpr std::array<double, 5> QUALITY_MULTIPLIERS{1.0, 1.15, 1.4, 1.8, 2.5};
constexpr double MAXIMUM_WEIGHT_BONUS = 0.25; // for the heaviest of a species
constexpr int64_t FIRST_SPECIES_BONUS = 25;
constexpr int64_t FIRST_QUALITY_BONUS = 15;
constexpr int64_t SPECIES_MASTERY_BONUS = 100; // for the last missing quality

int64_t calculate_catch_experience(const FishCatch* fish_catch, bool was_species_discovered,
                                   int previous_quality_mask);
// Ask before the catch stands in the log, or its first-time bonuses are lost.
int64_t calculate_for_collection(const FishCatch* fish_catch, const CollectionLog* collection_log);

} // namespace FishExperience
