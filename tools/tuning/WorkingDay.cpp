/*
 * Plays one day of fishing against a board of jobs and returns the ids of those left open. Each
 * turn reads the open jobs, chooses bait and water to suit them, makes one cast and hands a landed
 * fish to the job service by signal. Fish are sold in batches, and a second signal reports the
 * sale. The turns end when nothing is open or when the plan id changes.
 */
#include "tools/tuning/WorkingDay.h"

#include "engine/core/Content.h"
#include "game/fish/FishSpecies.h"
#include "game/jobs/PlayerJobService.h"

namespace {

using ShownJobs = std::vector<PlayerJobService::ShownJob>;

// The one that he asks for, or none.
std::shared_ptr<const FishData> wanted_species(const ShownJobs& open, const FishPool& all) {
    for (const auto& job : open)
        if (job.fish_id) return all.get_fish_by_id(*job.fish_id);
    return nullptr;
}

} // namespace

std::vector<std::string> work_for_a_day(Content& content, FishingLife& life, const std::string& best_bait,
                                        bool is_first_day) {
    const auto all = content.get<FishSpecies>("fish/species");
    WorldWeatherService weather;
    PlayerJobService jobs;
    PlayerJobService::CatchSignal caught;
    PlayerJobService::SaleSignal sold;
    jobs.setup({.owned = {.collection_log = &life.log,
                          .wallet = &life.wallet,
                          .fishing_upgrades = &life.rod,
                          .experience = &life.experience,
                          .fish_catalog = all},
                .world_time = &life.clock,
                .world_weather = &weather});
    jobs.bind_authoritative_services(caught, sold);
    weather.begin_authoritative_session(1);
    jobs.follow_session(true);
    jobs.begin_progression_session();
    // Sent before the plan id is read below, so that the board it leads to is the one played.
    if (!is_first_day) life.clock.natural_time_advanced.emit(WorldTimeService::HOURS_PER_DAY);

    ShownJobs open;
    for (const std::string plan = jobs.get_plan_id(); jobs.get_plan_id() == plan;) {
        open = jobs.get_daily_jobs();
        std::erase_if(open, [](const auto& job) { return job.is_done; });
        if (open.empty()) break;

        // What is asked for bites on worms; everything else is better with better bait.
        const auto species = wanted_species(open, *all);
        const auto lives_in = [&](FishingLife::Water water) {
            return species && life.pool(water).get_fish_by_id(species->id) && life.bites_now(*species, water);
        };
        // One bait is put in before every cast, so it can't run out. This has to come before
        // lives_in is called, which judges by the bait in the bag.
        life.bag.replace_all_items({{species ? "worms" : best_bait, 1}});
        const auto cast = life.cast(lives_in(FishingLife::SEA) ? FishingLife::SEA : FishingLife::POND);
        weather.advance_weather(1);
        if (cast.is_caught) caught.emit(cast.fish);

        FishSaleOutcome sale{.accepted = true};
        // The ids are collected before the sale takes the fish away. Four fish send the loop back
        // to casting, five are sold.
        for (const auto& fish : life.cooler.get_all_catches()) sale.catch_ids.push_back(fish->catch_id);
        if (sale.catch_ids.size() < 5) continue;
        life.sell_everything();
        while (!life.buy_next_upgrade().empty()) {
        }
        sold.emit(sale);
    }
    std::vector<std::string> ids;
    // After a change of plan, open still holds the list read before the last cast, so these ids
    // belong to the old board.
    for (const auto& job : open) ids.push_back(job.id);
    return ids;
}
