// Prints what fishing brings by the rules and tables of the game, for those who set their numbers.

#include <cstdio>

#include "engine/core/Content.h"
#include "game/economy/FishingShopStock.h"
#include "tools/tuning/FishingLife.h"

namespace {

void print(const std::string& line) { std::puts(line.c_str()); }

struct Equipment {
    const char* name;
    int reel, barrier;
    bool has_drinks;
};
constexpr Equipment EQUIPMENT[] = {
    {"new", 0, 0, false}, {"half", 2, 1, false}, {"full", 5, 3, false}, {"full, snack, drink", 5, 3, true}};

void equip(FishingLife& life, const Equipment& equipment, const std::string& bait) {
    life.rod.restore_levels(equipment.reel, equipment.barrier);
    for (const char* id : {"snack", "energy_drink"})
        if (equipment.has_drinks) life.effects.activate_authoritative(id, 1);
    if (!bait.empty()) life.bag.replace_all_items({{bait, 1}});
}

// What an hour brings at each step of equipment and with each bait, once every species is known.
void print_hours(Content& content) {
    constexpr int CASTS = 4000;
    std::vector<std::string> baits{""};
    for (const std::string& id : FishingShopStock::get_stock_item_ids())
        if (FishingShopStock::is_bait_topoff(id)) baits.push_back(id);
    print("equipment           bait            water  coins/h  experience/h  lost %");
    for (const Equipment& equipment : EQUIPMENT)
        for (const std::string& bait : baits)
            for (const auto water : {FishingLife::POND, FishingLife::SEA}) {
                FishingLife life(content, 1);
                for (const auto& fish : life.pool(water).candidates)
                    for (int quality = 0; quality < FishQuality::TIER_COUNT; ++quality)
                        life.log.mark_quality_discovered(fish->id, quality);
                int64_t coins = 0;
                for (int i = 0; i < CASTS; ++i) {
                    equip(life, equipment, bait);
                    const FishingLife::Cast cast = life.cast(water);
                    coins += (cast.is_caught ? cast.fish->sale_value : 0) -
                             (bait.empty() ? 0 : FishingShopStock::get_price(bait));
                    life.cooler.replace_all_catches({}, 1);
                }
                const double hours = life.seconds / 3600;
                print(format("%s%s%s%7.0f  %12.0f  %6.1f",
                             std::string(equipment.name) + std::string(20 - std::strlen(equipment.name), ' '),
                             bait + std::string(16 - bait.size(), ' '),
                             water == FishingLife::POND ? "pond   " : "sea    ", double(coins) / hours,
                             double(life.experience.get_total_experience()) / hours,
                             100.0 * life.escapes / CASTS));
            }
}

// How often each species bites on the best bait, and how many of its fights are won in each quality.
void print_species(Content& content) {
    constexpr int CASTS = 60000, FIGHTS = 400;
    print("\nspecies             % of bites   fights won in %, from boring to shiny, with everything that "
          "helps");
    for (const auto water : {FishingLife::POND, FishingLife::SEA}) {
        FishingLife life(content, 2);
        std::map<std::string, int> bites;
        for (int i = 0; i < CASTS; ++i) {
            equip(life, EQUIPMENT[3], "luminous_roe");
            if (const auto fish = life.cast(water).fish) ++bites[fish->fish_id];
            life.cooler.replace_all_catches({}, 1);
        }
        for (const auto& fish : life.pool(water).candidates) {
            std::string line = fish->id + std::string(20 - fish->id.size(), ' ');
            line +=
                bites[fish->id] > 0 ? format("%10.2f  ", 100.0 * bites[fish->id] / CASTS) : "     never  ";
            for (int quality = 0; quality < FishQuality::TIER_COUNT; ++quality) {
                int won = 0;
                for (int i = 0; i < FIGHTS; ++i) {
                    FishCatch caught;
                    caught.fish = fish;
                    caught.quality = quality;
                    caught.weight_lb =
                        fish->weight_min_lb + (fish->weight_max_lb - fish->weight_min_lb) * i / FIGHTS;
                    won += life.fight(caught);
                }
                line += format("%6.0f", 100.0 * won / FIGHTS);
            }
            print(line);
        }
    }
}

// When players buy what, from their first cast on.
void print_lives(Content& content) {
    constexpr int LIVES = 60;
    constexpr double LONGEST_HOURS = 80;
    std::map<std::string, std::vector<double>> hours;
    for (int i = 0; i < LIVES; ++i) {
        FishingLife life(content, uint64_t(100 + i));
        while (life.seconds < LONGEST_HOURS * 3600 &&
               !(life.is_fully_equipped() && life.log.get_discovered_ids().size() == 53)) {
            life.live(600);
            if (life.log.get_discovered_ids().size() == 53)
                life.bought.emplace("(every species discovered)", life.seconds);
        }
        for (const auto& [name, seconds] : life.bought) hours[name].push_back(seconds / 3600);
    }
    std::vector<std::pair<std::string, std::vector<double>>> order(hours.begin(), hours.end());
    for (auto& [name, times] : order) {
        times.resize(LIVES, LONGEST_HOURS);
        std::ranges::sort(times);
    }
    std::ranges::sort(order, {}, [](const auto& entry) { return entry.second[LIVES / 2]; });
    print(format(
        "\nhours until it is bought: one in ten has it, half have it, nine in ten have it (%d players)",
        LIVES));
    for (const auto& [name, times] : order)
        print(format("%s%7.2f%7.2f%7.2f", name + std::string(28 - name.size(), ' '), times[LIVES / 10],
                     times[LIVES / 2], times[LIVES * 9 / 10]));
}

} // namespace

int main() {
    Content content(Content::find_folder());
    print_hours(content);
    print_species(content);
    print_lives(content);
}
