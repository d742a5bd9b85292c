#pragma once

#include "engine/core/Value.h"
#include "game/fish/FishData.h"
#include "game/world/WorldWeatherService.h"

// Every job that the tidewire offers: those of a day's board, and those for a whole life of fishing.
// A board follows from the id of its plan alone, so that each machine can make it again and check it. Who
// changes anything here, or the names of the fish, makes a game that refuses the boards of others.
namespace JobCatalog {

enum Kind : int {
    CATCH_TOTAL,
    CATCH_WATER, // with a "water_type"
    SELL_TOTAL,
    CATCH_QUALITY, // with a "minimum_quality"
    CATCH_PHASE,   // with a "phase" of the day
    CATCH_WEATHER, // with a "weather"
    CATCH_SPECIES, // with a "fish_id"
    REACH_LEVEL,
    DISCOVER_SPECIES,
    MASTER_QUALITIES
};

constexpr size_t DAILY_JOB_COUNT = 4;
constexpr double WEATHER_SEGMENT_HOURS = WorldWeatherService::DAILY_PLAN_SEGMENT_HOURS;
constexpr int WEATHER_SEGMENT_COUNT = WorldWeatherService::DAILY_PLAN_SEGMENT_COUNT;
constexpr int64_t MAX_JOB_REWARD_COINS = 100000, MAX_JOB_REWARD_EXPERIENCE = 10000;
constexpr int64_t MAX_PROGRESS_VALUE = 1000000000;

// A job is a dictionary with "id", "title", "description", "kind", "target", "fish_coin" and "experience".
bool is_valid_job(const Value& job);
// Text of 1 to 96 characters, as all ids of jobs and plans are.
bool is_valid_id(const Value& id);

// ---- The board of a day

using Species = std::vector<std::shared_ptr<const FishData>>;
List generate_daily_jobs(std::string_view plan_id, const Species& candidates, bool allow_weather_jobs = true);

// Twelve {"start_hour", "weather"}, from 8:00 on. A weather that a job needs comes at least twice, never
// before the segment in which the board was made.
List generate_weather_schedule(std::string_view plan_id, const List& jobs, int anchor_index = 0);
std::vector<int> weather_requirements(const List& jobs);

// ---- For a whole life

// One job after the other, each with a higher target.
struct LifetimeChain {
    struct Tier {
        int64_t target, fish_coin, experience;
    };
    std::string_view id;
    Kind kind;
    std::string_view title, description; // "%d" stands for the target
    std::vector<Tier> tiers;
};
std::vector<LifetimeChain> lifetime_chains(int64_t registered_species_count);
// The next job of each chain.
List visible_lifetime_jobs(int64_t registered_species_count, const std::vector<std::string>& claimed_ids);

} // namespace JobCatalog
