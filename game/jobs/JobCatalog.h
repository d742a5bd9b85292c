#pragma once

#include "engine/core/Entries.h"
#include "game/fish/FishData.h"
#include "game/world/WorldWeatherService.h"

// Every job that the tidewire offers: those of a day's board, and those for a whole life of fishing.
// A board follows from the id of its plan alone, so that each machine can make it again and check it. Who
// changes anything here, or the names of the fish, makes a game that refuses the boards of others.
namespace JobCatalog {

enum Kind : int {
    CATCH_TOTAL,
    CATCH_WATER,
    SELL_TOTAL,
    CATCH_QUALITY,
    CATCH_PHASE,
    CATCH_WEATHER,
    CATCH_SPECIES,
    REACH_LEVEL,
    DISCOVER_SPECIES,
    MASTER_QUALITIES
};

constexpr size_t DAILY_JOB_COUNT = 4;
constexpr double WEATHER_SEGMENT_HOURS = WorldWeatherService::DAILY_PLAN_SEGMENT_HOURS;
constexpr int WEATHER_SEGMENT_COUNT = WorldWeatherService::DAILY_PLAN_SEGMENT_COUNT;
constexpr int64_t MAX_JOB_REWARD_COINS = 100000, MAX_JOB_REWARD_EXPERIENCE = 10000;
constexpr int64_t MAX_PROGRESS_VALUE = 1000000000;

struct Job {
    std::string id, title, description;
    Kind kind = CATCH_TOTAL;
    int64_t target = 1, fish_coin = 0, experience = 0;
    // Which catches count, for the kinds that ask for more.
    std::optional<int> water_type{}, minimum_quality{}, phase{}, weather{};
    std::optional<std::string> fish_id{};

    static void describe(Entries<Job>& entries);
    bool operator==(const Job&) const = default;
};
// Ids of jobs and plans have 1 to so many characters.
constexpr size_t MAX_ID_LENGTH = 96;

// ---- The board of a day

using Species = std::vector<std::shared_ptr<const FishData>>;
std::vector<Job> generate_daily_jobs(std::string_view plan_id, const Species& candidates,
                                     bool allow_weather_jobs = true);

// Whether somebody with worms can do all of them in that day. Nobody asks this of the boards of others: a
// host is free in his choice of plans.
bool can_be_done(const std::vector<Job>& jobs, const Species& all, bool has_first_rod);

// A weather that a job needs comes at least twice, never before the segment in which the board was made.
WorldWeatherService::DailyPlan generate_weather_schedule(std::string_view plan_id,
                                                         const std::vector<Job>& jobs, int anchor_index = 0);
std::vector<int> weather_requirements(const std::vector<Job>& jobs);

// The jobs of a day, as the host makes them and everybody else makes them again.
struct Board {
    std::string plan_id;
    int64_t cycle = 0; // how many boards came before
    int schedule_anchor_index = 0;
    std::vector<Job> jobs{};
    WorldWeatherService::DailyPlan weather_schedule{};

    static void describe(Entries<Board>& entries);
    bool operator==(const Board&) const = default;
};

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
std::vector<Job> visible_lifetime_jobs(int64_t registered_species_count,
                                       const std::vector<std::string>& claimed_ids);

} // namespace JobCatalog
