#include "game/jobs/JobCatalog.h"

#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "game/fish/FishQuality.h"

namespace {

using namespace JobCatalog;

constexpr uint32_t WEATHER_SEED = 0x5EA5F0A6;

// What else a catch must be to count, for the kinds that ask for more.
struct Condition {
    Kind kind;
    std::string_view key;
    int most; // of its values from 0 on
};
constexpr Condition CONDITIONS[] = {{CATCH_WATER, "water_type", WaterType::OTHER},
                                    {CATCH_QUALITY, "minimum_quality", FishQuality::SHINY},
                                    {CATCH_PHASE, "phase", WorldTimeService::NIGHT},
                                    {CATCH_WEATHER, "weather", WorldWeatherService::FOGGY}};

const Condition* condition_of(int64_t kind) {
    const auto found = std::ranges::find(CONDITIONS, kind, &Condition::kind);
    return found == std::end(CONDITIONS) ? nullptr : found;
}

struct DailyJob {
    std::string_view id, title, description;
    Kind kind;
    int target, fish_coin, experience;
    int condition = 0;
};

// clang-format off
constexpr DailyJob FRESH_CATCHES{"fresh_catches", "fresh catch delivery", "catch 5 fresh water fish",           CATCH_WATER,   5, 35, 50, WaterType::FRESH_WATER};
constexpr DailyJob SELL_FISH    {"sell_fish",     "market supply",        "sell 5 fish",                        SELL_TOTAL,    5, 40, 50};
constexpr DailyJob QUALITY_CATCH{"quality_catch", "quality check",        "catch an impressive fish or better", CATCH_QUALITY, 1, 55, 75, FishQuality::IMPRESSIVE};
constexpr DailyJob NIGHT_CATCH  {"night_catch",   "night shift",          "catch 3 fish at night",              CATCH_PHASE,   3, 35, 50, WorldTimeService::NIGHT};
constexpr DailyJob FOG_CATCH    {"fog_catch",     "through the fog",      "catch 2 fish in foggy weather",      CATCH_WEATHER, 2, 65, 75, WorldWeatherService::FOGGY};
constexpr DailyJob SPECIES_CATCH{"species_%s",    "specific request",     "catch 3 %s",                         CATCH_SPECIES, 3, 45, 50};
// clang-format on

Dictionary make_job(const DailyJob& job) {
    Dictionary made{{"id", job.id},
                    {"title", job.title},
                    {"description", job.description},
                    {"kind", job.kind},
                    {"target", job.target},
                    {"fish_coin", job.fish_coin},
                    {"experience", job.experience}};
    if (const Condition* condition = condition_of(job.kind)) made.set(condition->key, job.condition);
    return made;
}

Dictionary make_species_job(const FishData& fish) {
    Dictionary made = make_job(SPECIES_CATCH);
    made.set("id", format(SPECIES_CATCH.id, fish.id));
    made.set("description", format(SPECIES_CATCH.description, Text::lower(fish.display_name)));
    made.set("fish_id", fish.id);
    return made;
}

bool has_its_condition(const Value& job, int64_t kind) {
    if (kind == CATCH_SPECIES) return is_valid_id(job["fish_id"]);
    const Condition* condition = condition_of(kind);
    return !condition || job[condition->key].to_whole_number(0, condition->most);
}

} // namespace

bool JobCatalog::is_valid_id(const Value& id) {
    constexpr size_t MOST_CHARACTERS = 96;
    return Text::has_length(id, 1, MOST_CHARACTERS);
}

bool JobCatalog::is_valid_job(const Value& job) {
    const auto kind = job["kind"].to_whole_number(CATCH_TOTAL, MASTER_QUALITIES);
    return is_valid_id(job["id"]) && Text::has_length(job["title"], 0, 96) &&
           Text::has_length(job["description"], 0, 160) && kind &&
           job["target"].to_whole_number(1, MAX_PROGRESS_VALUE) &&
           job["fish_coin"].to_whole_number(0, MAX_JOB_REWARD_COINS) &&
           job["experience"].to_whole_number(0, MAX_JOB_REWARD_EXPERIENCE) && has_its_condition(job, *kind);
}

List JobCatalog::generate_daily_jobs(std::string_view plan_id, const Species& candidates,
                                     bool allow_weather_jobs) {
    Random random(text_hash(plan_id));
    List board{make_job(FRESH_CATCHES), make_job(SELL_FISH)};
    List pool{make_job(QUALITY_CATCH), make_job(NIGHT_CATCH)};
    if (allow_weather_jobs) pool.push_back(make_job(FOG_CATCH));

    Species species = candidates;
    std::erase_if(species, [](const auto& fish) { return !fish || !fish->is_selectable(); });
    std::ranges::sort(species, {}, [](const auto& fish) -> const std::string& { return fish->id; });
    if (!species.empty())
        pool.push_back(make_species_job(*species[size_t(random.integer(0, int64_t(species.size()) - 1))]));

    random.shuffle(pool);
    for (; board.size() < DAILY_JOB_COUNT; pool.pop_back()) board.push_back(std::move(pool.back()));
    return board;
}

std::vector<int> JobCatalog::weather_requirements(const List& jobs) {
    std::vector<int> required;
    for (const Value& job : jobs) {
        const auto weather = job["weather"].to_whole_number();
        if (job["kind"].to_whole_number() == CATCH_WEATHER && weather &&
            WorldWeatherService::is_valid_weather(*weather) &&
            std::ranges::find(required, *weather) == required.end())
            required.push_back(int(*weather));
    }
    return required;
}

List JobCatalog::generate_weather_schedule(std::string_view plan_id, const List& jobs, int anchor_index) {
    Random random(text_hash(plan_id) ^ WEATHER_SEED);
    std::array<int, WEATHER_SEGMENT_COUNT> weathers{};
    for (int& weather : weathers) {
        const double draw = random.real();
        weather = draw < 0.42   ? WorldWeatherService::SUNNY
                  : draw < 0.70 ? WorldWeatherService::CLOUDY
                  : draw < 0.88 ? WorldWeatherService::RAINY
                                : WorldWeatherService::FOGGY;
    }

    constexpr int LAST = WEATHER_SEGMENT_COUNT - 1;
    int next = std::clamp(anchor_index, 0, LAST);
    for (const int required : weather_requirements(jobs)) {
        const int early = std::min(next++, LAST - 1);
        const int late = std::min(early + std::max(1, (WEATHER_SEGMENT_COUNT - early) / 2), LAST);
        weathers[size_t(early)] = weathers[size_t(late)] = required;
    }

    List schedule;
    double hour = WorldTimeService::DAY_START_HOUR;
    for (const int weather : weathers) {
        schedule.push_back(Dictionary{{"start_hour", hour}, {"weather", weather}});
        hour = WorldTimeService::wrap_hours(hour + WEATHER_SEGMENT_HOURS);
    }
    return schedule;
}

std::vector<LifetimeChain> JobCatalog::lifetime_chains(int64_t registered_species_count) {
    const int64_t all = registered_species_count;
    std::vector<LifetimeChain> chains{
        {"catch",
         CATCH_TOTAL,
         "seasoned angler",
         "catch %d fish",
         {{100, 150, 250}, {1000, 700, 1000}, {5000, 2500, 3000}}},
        {"sell",
         SELL_TOTAL,
         "fish coin regular",
         "sell %d fish",
         {{50, 125, 200}, {500, 600, 800}, {2500, 2200, 2400}}},
        {"level",
         REACH_LEVEL,
         "reach level %d",
         "reach player level %d",
         {{5, 100, 150}, {10, 250, 350}, {25, 1000, 1200}, {50, 3000, 3500}}},
        {"discover",
         DISCOVER_SPECIES,
         "complete the catalog",
         "discover all %d cataloged fish",
         {{all, 500, 750}}},
        {"master",
         MASTER_QUALITIES,
         "quality master",
         "collect every quality of all %d fish",
         {{all, 1500, 2000}}},
    };
    if (all <= 0) chains.resize(3);
    return chains;
}

List JobCatalog::visible_lifetime_jobs(int64_t registered_species_count,
                                       const std::vector<std::string>& claimed_ids) {
    List jobs;
    for (const LifetimeChain& chain : lifetime_chains(registered_species_count))
        for (const LifetimeChain::Tier& tier : chain.tiers) {
            const std::string id = format("%s_%d", chain.id, tier.target);
            if (std::ranges::find(claimed_ids, id) != claimed_ids.end()) continue;
            jobs.push_back(Dictionary{{"id", id},
                                      {"title", format(chain.title, tier.target)},
                                      {"description", format(chain.description, tier.target)},
                                      {"kind", chain.kind},
                                      {"target", tier.target},
                                      {"fish_coin", tier.fish_coin},
                                      {"experience", tier.experience}});
            break;
        }
    return jobs;
}
