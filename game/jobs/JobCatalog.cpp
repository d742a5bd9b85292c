/*
 * Makes the jobs of a day, a weather schedule that suits them, and the visible goals of a
 * lifetime. Jobs and weather are drawn from generators seeded with the plan id, so the same id and
 * the same inputs give the same result and nothing is remembered between calls. can_be_done()
 * judges a list of jobs by the catches to be expected, and weather_requirements() tells the
 * schedule what it must contain. The two describe() functions set the limits for the fields of
 * jobs and boards.
 */
#include "game/jobs/JobCatalog.h"

#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "game/fish/FishQuality.h"
#include "game/fishing/FishingContext.h"

namespace {

using namespace JobCatalog;

constexpr uint32_t WEATHER_SEED = 0x5EA5F0A6;

// Designated fields must follow the order in which Job declares them. The kind decides which
// optional field has to be set, here the water type; says_what_counts() insists on it.
const Job FRESH_CATCHES{.id = "fresh_catches",
                        .title = "fresh catch delivery",
                        .description = "catch 5 fresh water fish",
                        .kind = CATCH_WATER,
                        .target = 5,
                        .fish_coin = 35,
                        .experience = 50,
                        .water_type = WaterType::FRESH_WATER};
const Job SELL_FISH{.id = "sell_fish",
                    .title = "market supply",
                    .description = "sell 5 fish",
                    .kind = SELL_TOTAL,
                    .target = 5,
                    .fish_coin = 40,
                    .experience = 50};
const Job QUALITY_CATCH{.id = "quality_catch",
                        .title = "quality check",
                        .description = "catch an impressive fish or better",
                        .kind = CATCH_QUALITY,
                        .target = 1,
                        .fish_coin = 55,
                        .experience = 75,
                        .minimum_quality = FishQuality::IMPRESSIVE};
const Job NIGHT_CATCH{.id = "night_catch",
                      .title = "night shift",
                      .description = "catch 3 fish at night",
                      .kind = CATCH_PHASE,
                      .target = 3,
                      .fish_coin = 35,
                      .experience = 50,
                      .phase = WorldTimeService::NIGHT};
const Job FOG_CATCH{.id = "fog_catch",
                    .title = "through the fog",
                    .description = "catch 2 fish in foggy weather",
                    .kind = CATCH_WEATHER,
                    .target = 2,
                    .fish_coin = 65,
                    .experience = 75,
                    .weather = WorldWeatherService::FOGGY};

Job species_job(const FishData& fish) {
    // The prefix keeps this id apart from those of the fixed jobs, as the ids on a board must
    // differ.
    return {.id = format("species_%s", fish.id),
            .title = "specific request",
            .description = format("catch 3 %s", Text::lower(fish.display_name)),
            .kind = CATCH_SPECIES,
            .target = 3,
            .fish_coin = 45,
            .experience = 50,
            .fish_id = fish.id};
}

// How many of a species somebody who fishes for it can expect in a day.
double daily_catches(const FishData& wanted, const Species& all) {
    constexpr double CASTS_IN_HALF_A_DAY = 35;
    const std::vector<std::string> worms{"bait_worm"};
    // The weight is read as a percentage, hence the division: 50 becomes a chance of 0.5.
    const double chance_of_rarity = FishQuality::rarity_weights_for_bait(worms)[wanted.rarity] / 100;
    double catches = 0;
    // Day and night are reckoned apart with half the casts each, so a fish that bites only at
    // night gets nothing from the day.
    for (const bool is_night : {false, true}) {
        const FishingContext context{.active_bait_tags = worms, .is_night = is_night};
        double own = 0, together = 0; // with its neighbours of the same rarity
        for (const auto& fish : all) {
            if (!fish || fish->rarity != wanted.rarity || fish->lives != wanted.lives) continue;
            FishAvailability rule = fish->availability.value_or(FishAvailability());
            // The rule is a copy, so clearing its places does not touch the fish itself.
            rule.allowed_location_tags.clear(); // that's where he fishes
            if (!rule.is_available(&context)) continue;
            together += fish->base_catch_weight;
            if (fish->id == wanted.id) own = fish->base_catch_weight;
        }
        // A fish that is not available in this half adds nothing, and the test also avoids
        // dividing by 0 when no fish is. With a chance of 0.5 and a weight of 10 out of 40
        // together, half a day gives 35 * 0.5 * 10 / 40 = 4.375 catches.
        if (own > 0) catches += CASTS_IN_HALF_A_DAY * chance_of_rarity * own / together;
    }
    return catches;
}

bool says_what_counts(const Job& job) {
    const auto is_within = [](std::optional<int> value, int most) {
        // A value that is not set fails as well, so a job cannot name a kind and leave out its
        // detail.
        return value && *value >= 0 && *value <= most;
    };
    switch (job.kind) {
    case CATCH_WATER:
        return is_within(job.water_type, WaterType::OTHER);
    case CATCH_QUALITY:
        return is_within(job.minimum_quality, FishQuality::SHINY);
    case CATCH_PHASE:
        return is_within(job.phase, WorldTimeService::NIGHT);
    case CATCH_WEATHER:
        return is_within(job.weather, WorldWeatherService::FOGGY);
    case CATCH_SPECIES:
        return job.fish_id && Text::has_length(*job.fish_id, 1, MAX_ID_LENGTH);
    // The other kinds count plain totals and need no detail.
    default:
        return true;
    }
}

} // namespace

void Job::describe(Entries<Job>& entries) {
    entries.add("id", &Job::id, 1, MAX_ID_LENGTH);
    entries.add("title", &Job::title, 0, 96);
    entries.add("description", &Job::description, 0, 160);
    entries.add("kind", &Job::kind, CATCH_TOTAL, MASTER_QUALITIES);
    entries.add("target", &Job::target, 1, MAX_PROGRESS_VALUE);
    entries.add("fish_coin", &Job::fish_coin, 0, MAX_JOB_REWARD_COINS);
    entries.add("experience", &Job::experience, 0, MAX_JOB_REWARD_EXPERIENCE);
    // These optional fields get no range here. The check at the end looks at the one that belongs
    // to the kind.
    entries.add("water_type", &Job::water_type);
    entries.add("minimum_quality", &Job::minimum_quality);
    entries.add("phase", &Job::phase);
    entries.add("weather", &Job::weather);
    entries.add("fish_id", &Job::fish_id);
    entries.must(says_what_counts);
}

void Board::describe(Entries<Board>& entries) {
    entries.add("plan_id", &Board::plan_id, 1, MAX_ID_LENGTH);
    entries.add("cycle", &Board::cycle, 0, MAX_PROGRESS_VALUE);
    entries.add("schedule_anchor_index", &Board::schedule_anchor_index, 0, WEATHER_SEGMENT_COUNT - 1);
    entries.add("jobs", &Board::jobs, 1, 8);
    // The least and the most are the same, so a schedule has exactly one entry per segment.
    entries.add("weather_schedule", &Board::weather_schedule, WEATHER_SEGMENT_COUNT, WEATHER_SEGMENT_COUNT);
    // Two jobs with one id could not be told apart.
    entries.must([](const Board& board) { return all_differ(board.jobs, &Job::id); });
}

std::vector<Job> JobCatalog::generate_daily_jobs(std::string_view plan_id, const Species& candidates,
                                                 bool allow_weather_jobs) {
    // The order of the draws is part of the result: one more draw, or another order of the pool,
    // changes the boards of existing plan ids.
    Random random(text_hash(plan_id));
    std::vector<Job> board{FRESH_CATCHES, SELL_FISH}, pool{QUALITY_CATCH, NIGHT_CATCH};
    if (allow_weather_jobs) pool.push_back(FOG_CATCH);

    Species species = candidates;
    // Empty pointers must go before the sort, which looks into each fish.
    std::erase_if(species, [](const auto& fish) { return !fish || !fish->is_selectable(); });
    // Sorting by id makes the pick independent of the order in which the candidates come.
    std::ranges::sort(species, {}, [](const auto& fish) -> const std::string& { return fish->id; });
    if (!species.empty())
        pool.push_back(species_job(*species[size_t(random.integer(0, int64_t(species.size()) - 1))]));

    random.shuffle(pool);
    // Jobs are taken from the back of the shuffled pool. It holds 2 to 4 of them, depending on fog
    // and species, and the loop does not test for an empty one, so DAILY_JOB_COUNT must not exceed
    // 4.
    for (; board.size() < DAILY_JOB_COUNT; pool.pop_back()) board.push_back(std::move(pool.back()));
    return board;
}

bool JobCatalog::can_be_done(const std::vector<Job>& jobs, const Species& all, bool has_first_rod) {
    constexpr double TO_BE_SURE = 2; // luck may halve what one expects
    return std::ranges::all_of(jobs, [&](const Job& job) {
        // The barriers of fine fish are too strong for the first rod.
        if (job.kind == CATCH_QUALITY) return !has_first_rod;
        if (job.kind != CATCH_SPECIES) return true;
        const auto fish =
            std::ranges::find_if(all, [&](const auto& it) { return it && it->id == *job.fish_id; });
        // An unknown species cannot be done. A target of 3 needs 6 expected catches: a fish with
        // 4.375 by day and as many by night passes with 8.75, while one that bites in just one
        // half fails.
        return fish != all.end() && daily_catches(**fish, all) >= TO_BE_SURE * double(job.target);
    });
}

// Gives each weather once, in the order of the jobs that first ask for it.
std::vector<int> JobCatalog::weather_requirements(const std::vector<Job>& jobs) {
    std::vector<int> required;
    for (const Job& job : jobs)
        if (job.kind == CATCH_WEATHER && job.weather &&
            std::ranges::find(required, *job.weather) == required.end())
            required.push_back(*job.weather);
    return required;
}

WorldWeatherService::DailyPlan JobCatalog::generate_weather_schedule(std::string_view plan_id,
                                                                     const std::vector<Job>& jobs,
                                                                     int anchor_index) {
    // The constant gives the weather a seed other than that of the jobs, which start from the same
    // plan id.
    Random random(text_hash(plan_id) ^ WEATHER_SEED);
    std::array<int, WEATHER_SEGMENT_COUNT> weathers{};
    for (int& weather : weathers) {
        const double draw = random.real();
        // The bounds are running sums, so the shares are 42, 28, 18 and 12 in a hundred. A draw of
        // 0.75 means rain.
        weather = draw < 0.42   ? WorldWeatherService::SUNNY
                  : draw < 0.70 ? WorldWeatherService::CLOUDY
                  : draw < 0.88 ? WorldWeatherService::RAINY
                                : WorldWeatherService::FOGGY;
    }

    constexpr int LAST = WEATHER_SEGMENT_COUNT - 1;
    int next = std::clamp(anchor_index, 0, LAST);
    for (const int required : weather_requirements(jobs)) {
        // Stops one short of the last segment, to leave room for a later one. The increment lets
        // the next weather start a segment further on.
        const int early = std::min(next++, LAST - 1);
        // Puts the second showing about half of the remaining day later. With 8 segments, an
        // anchor of 2 gives 2 and 5, and an anchor of 7 gives 6 and 7.
        const int late = std::min(early + std::max(1, (WEATHER_SEGMENT_COUNT - early) / 2), LAST);
        weathers[size_t(early)] = weathers[size_t(late)] = required;
    }

    WorldWeatherService::DailyPlan schedule;
    double hour = WorldTimeService::DAY_START_HOUR;
    for (const int weather : weathers) {
        schedule.push_back({hour, WorldWeatherService::Weather(weather)});
        // The hours wrap round, so the entries follow the course of the day and their numbers need
        // not keep rising.
        hour = WorldTimeService::wrap_hours(hour + WEATHER_SEGMENT_HOURS);
    }
    return schedule;
}

std::vector<LifetimeChain> JobCatalog::lifetime_chains(int64_t registered_species_count) {
    const int64_t all = registered_species_count;
    // The tiers of a chain must stand in the order in which they are to be offered, because
    // visible_lifetime_jobs() takes the first one not claimed.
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
    // The last two chains take their target from the number of species and would have nothing to
    // aim at without any. Chains that need the number must therefore stay behind the first three.
    if (all <= 0) chains.resize(3);
    return chains;
}

std::vector<Job> JobCatalog::visible_lifetime_jobs(int64_t registered_species_count,
                                                   const std::vector<std::string>& claimed_ids) {
    std::vector<Job> jobs;
    for (const LifetimeChain& chain : lifetime_chains(registered_species_count))
        for (const LifetimeChain::Tier& tier : chain.tiers) {
            // The target is part of the id, as in "catch_100", so changing a target makes a job
            // that counts as unclaimed. The same happens when species are added: after
            // "discover_40" is claimed, a count of 45 offers "discover_45".
            const std::string id = format("%s_%d", chain.id, tier.target);
            if (std::ranges::find(claimed_ids, id) != claimed_ids.end()) continue;
            jobs.push_back({.id = id,
                            .title = format(chain.title, tier.target),
                            .description = format(chain.description, tier.target),
                            .kind = chain.kind,
                            .target = tier.target,
                            .fish_coin = tier.fish_coin,
                            .experience = tier.experience});
            // One tier per chain is shown. Once "catch_100" is claimed, "catch_1000" takes its
            // place, and a chain with nothing left to claim drops out.
            break;
        }
    return jobs;
}
