// Prints what fishing brings by the rules and tables of the game, for those who set their numbers.

#include <cstdio>
#include <future>

#include "engine/core/Content.h"
#include "game/items/ItemCatalog.h"
#include "tools/tuning/WorkingDay.h"

namespace {

void print(const std::string& line) { std::puts(line.c_str()); }

// Pads with spaces on the right. The word must not be longer than the width, because the unsigned
// difference would wrap around to a huge count.
std::string column(std::string_view word, size_t width) {
    return std::string(word) + std::string(width - word.size(), ' ');
}

// Habits that an entry doesn't name keep the defaults from FishingLife::Habits.
struct Hands {
    const char* name;
    FishingLife::Habits habits;
};
const Hands HANDS[] = {{"3 clicks", {.clicks_per_second = 3}},
                       {"5 clicks", {.clicks_per_second = 5}},
                       {"auto", {.clicks_per_second = 5, .uses_auto_click = true}},
                       {"7 clicks", {.clicks_per_second = 7}},
                       {"10 clicks", {.clicks_per_second = 10}}};
// Has to refer into HANDS itself and not to a copy, because print_lives works out its index from
// the address.
const Hands& USUAL_HANDS = HANDS[1];

// Each heading is 11 wide, like the %11.0f that fills the rows below it; change both together.
std::string hands_columns() {
    std::string line;
    for (const Hands& hands : HANDS) line += format("%11s", hands.name);
    return line;
}

struct Equipment {
    const char* name;
    int reel, barrier;
    bool has_drinks;
};
constexpr Equipment EQUIPMENT[] = {
    {"new", 0, 0, false}, {"half", 2, 1, false}, {"full", 5, 3, false}, {"full, snack, drink", 5, 3, true}};
constexpr const Equipment &FULL = EQUIPMENT[2], &FULL_AND_FED = EQUIPMENT[3];

// Callers repeat this before each cast, which puts back the bait and effects that the cast may
// have used up. An empty bait leaves the bag as it is, and has_drinks only ever adds effects, so a
// life that had them doesn't lose them here.
void equip(FishingLife& life, const Equipment& equipment, const std::string& bait) {
    life.rod.restore_levels(equipment.reel, equipment.barrier);
    for (const char* id : {"snack", "energy_drink"})
        if (equipment.has_drinks) life.effects.activate_authoritative(id, 1);
    if (!bait.empty()) life.bag.replace_all_items({{bait, 1}});
}

// Keeps the order of the catalog behind one leading entry, so [1] is the first bait listed and
// back() the last. The tables take back() for the best one, so the order of the items matters.
std::vector<std::string> all_baits(Content& content) {
    std::vector<std::string> baits{""};
    for (const ItemData& item : content.get<ItemCatalog>("items/items")->items)
        if (item.is_bait()) baits.push_back(item.item_id);
    return baits;
}

// Coins are what is left after paying for bait, and lost_percent is a share of all casts, not of
// bites.
struct Hour {
    double coins, experience, lost_percent;
};

// What an hour brings once every species is known.
Hour fish_for_long(Content& content, const Hands& hands, const Equipment& equipment, const std::string& bait,
                   FishingLife::Water water) {
    constexpr int CASTS = 6000;
    // The seed is the same in every call, so that rows differ by hands, equipment, bait and water
    // and not by the start of the random numbers.
    FishingLife life(content, 1, hands.habits);
    // Marks every quality of each species in this water beforehand, so that first discoveries
    // don't count towards the hourly figures.
    for (const auto& fish : life.pool(water).candidates)
        for (int quality = 0; quality < FishQuality::TIER_COUNT; ++quality)
            life.log.mark_quality_discovered(fish->id, quality);
    while (life.casts < CASTS) {
        equip(life, equipment, bait);
        life.cast(water);
        // The cooler is emptied after each cast so that it can't fill up; the coins come from
        // caught_value and need no sale.
        life.cooler.replace_all_catches({}, 1);
    }
    const ItemData* item = content.get<ItemCatalog>("items/items")->get_item_by_id(bait);
    // One bait is charged per cast, and none if the catalog doesn't know the id. With 90000 coins
    // caught at a bait price of 5, 6000 casts cost 30000 and leave 60000; over 54000 seconds,
    // which is 15 hours, that makes 4000 an hour.
    const int64_t coins = life.caught_value - (item ? item->price * life.casts : 0);
    const double hours = life.seconds / 3600;
    return {double(coins) / hours, double(life.experience.get_total_experience()) / hours,
            100.0 * life.escapes / CASTS};
}

void print_equipment(Content& content) {
    print("An hour at five clicks a second\n"
          "equipment           bait            coins: pond      sea   experience   lost %");
    for (const Equipment& equipment : EQUIPMENT)
        for (const std::string& bait : all_baits(content)) {
            const Hour pond = fish_for_long(content, USUAL_HANDS, equipment, bait, FishingLife::POND),
                       sea = fish_for_long(content, USUAL_HANDS, equipment, bait, FishingLife::SEA);
            // Experience and losses are those of the sea; the pond gives only its coins.
            print(column(equipment.name, 20) + column(bait, 16) +
                  format("%11.0f%9.0f%13.0f%9.1f", pond.coins, sea.coins, sea.experience, sea.lost_percent));
        }
}

void print_baits(Content& content) {
    print("\nCoins an hour with the best rod\nwater  bait          " + hands_columns());
    for (const auto water : {FishingLife::POND, FishingLife::SEA})
        for (const std::string& bait : all_baits(content)) {
            std::string line = column(water == FishingLife::POND ? "pond" : "sea", 7) + column(bait, 14);
            for (const Hands& hands : HANDS)
                line += format("%11.0f", fish_for_long(content, hands, FULL, bait, water).coins);
            print(line);
        }
}

// How many shiny ones of a species are landed with everything that helps.
double shiny_percent(Content& content, const Hands& hands, const std::shared_ptr<const FishData>& fish) {
    constexpr int FIGHTS = 300;
    FishingLife life(content, 3, hands.habits);
    equip(life, FULL_AND_FED, "");
    int won = 0;
    for (int i = 0; i < FIGHTS; ++i) {
        FishCatch caught;
        caught.fish = fish;
        caught.quality = FishQuality::SHINY;
        // Spreads the weights evenly instead of drawing them. From 1 to 4 lb, fight 0 has 1 lb and
        // fight 150 has 2.5 lb; the last stays just below the maximum, as i / FIGHTS ends at
        // 299/300.
        caught.weight_lb = std::lerp(fish->weight_min_lb, fish->weight_max_lb, double(i) / FIGHTS);
        won += life.fight(caught);
    }
    return 100.0 * won / FIGHTS;
}

void print_species(Content& content) {
    constexpr int CASTS = 60000;
    print("\nHow often it bites on the best bait, and how many of its shiny ones are landed, in %\n"
          "species               bites" +
          hands_columns());
    for (const auto water : {FishingLife::POND, FishingLife::SEA}) {
        FishingLife life(content, 2);
        std::map<std::string, int> bites;
        for (int i = 0; i < CASTS; ++i) {
            equip(life, FULL, all_baits(content).back());
            // Counts each bite whether or not the fish is landed; a cast without a bite has no
            // fish.
            if (const auto fish = life.cast(water).fish) ++bites[fish->fish_id];
            life.cooler.replace_all_catches({}, 1);
        }
        for (const auto& fish : life.pool(water).candidates) {
            // A species that never bit gets a zero from the map and still has its row. 1500 bites
            // in 60000 casts print as 2.50.
            std::string line = column(fish->id, 20) + format("%7.2f", 100.0 * bites[fish->id] / CASTS);
            for (const Hands& hands : HANDS) line += format("%11.0f", shiny_percent(content, hands, fish));
            print(line);
        }
    }
}

// How many boards of jobs are finished before the next one hangs there.
void print_jobs(Content& content) {
    constexpr int DAYS = 200;
    const std::vector<std::string> baits = all_baits(content);
    struct Player {
        const char* name;
        const Equipment& equipment;
        std::string bait;
    };
    // The baits are picked by position: with six entries, "half" gets number 3. The list needs at
    // least two entries for baits[1].
    const Player players[] = {{"first day", EQUIPMENT[0], baits[1]},
                              {"new", EQUIPMENT[0], baits[1]},
                              {"half", EQUIPMENT[1], baits[baits.size() / 2]},
                              {"full", FULL, baits.back()}};
    print("\nBoards of jobs that are finished in their day, in %\nequipment  best bait     " +
          hands_columns());
    for (const Player& player : players) {
        std::string line = column(player.name, 11) + column(player.bait, 14);
        for (const Hands& hands : HANDS) {
            int finished = 0;
            for (int day = 0; day < DAYS; ++day) {
                // The day is the seed, so all players and hands go through the same 200 seeds.
                FishingLife life(content, uint64_t(day), hands.habits);
                equip(life, player.equipment, player.bait);
                // No ids left means a finished board and adds one. The address tells the first row
                // from the others, so the loop must go by reference; "first day" and "new" differ
                // in this flag alone.
                finished += work_for_a_day(content, life, player.bait, &player == players).empty();
            }
            line += format("%11.0f", 100.0 * finished / DAYS);
        }
        print(line);
    }
}

struct Spread {
    double early, half, late; // one in ten, half, nine in ten
};
// Takes a copy, since it sorts, and needs at least one value. Of 40 values it picks those at 4, 20
// and 36.
Spread spread_of(std::vector<double> values) {
    std::ranges::sort(values);
    const size_t count = values.size();
    return {values[count / 10], values[count / 2], values[count * 9 / 10]};
}

struct Lives {
    std::map<std::string, Spread> hours; // until they came to what
    double lost_percent;
};

// Runs on a thread of its own for each entry of HANDS, and so loads its own Content instead of
// sharing the caller's.
Lives live(const Hands& hands) {
    constexpr int LIVES = 40;
    constexpr double LONGEST_HOURS = 400;
    Content content(Content::find_folder());
    std::map<std::string, std::vector<double>> reached;
    double casts = 0, escapes = 0;
    for (int i = 0; i < LIVES; ++i) {
        FishingLife life(content, uint64_t(100 + i), hands.habits);
        // Goes on in steps of ten minutes until all is mastered or 400 hours are over. The steps
        // don't blur the results, because reached holds the moment of each event.
        while (life.seconds < LONGEST_HOURS * 3600 && !life.reached.contains(FishingLife::ALL_MASTERED))
            life.live(600);
        casts += life.casts;
        escapes += life.escapes;
        for (const auto& [name, seconds] : life.reached) reached[name].push_back(seconds / 3600);
    }
    Lives lives{{}, 100 * escapes / casts};
    for (auto& [name, hours] : reached) {
        // Lives that never got there count as 400 hours. If 30 of 40 did, ten such entries are
        // added: early and half still come from real times, while late shows 400.
        hours.resize(LIVES, LONGEST_HOURS);
        lives.hours[name] = spread_of(hours);
    }
    return lives;
}

// When players come to what, from their first cast on.
void print_lives(Content& content) {
    const std::string last_bait = all_baits(content).back();
    std::vector<std::future<Lives>> futures;
    // All are started before the first get() below waits. Collecting them in the same order keeps
    // all[i] matched to HANDS[i].
    for (const Hands& hands : HANDS) futures.push_back(std::async(std::launch::async, live, hands));
    std::vector<Lives> all;
    for (auto& future : futures) all.push_back(future.get());

    print("\nWhen half of the players come to it, and eight in ten to the last\n"
          "hands       fish lost  first lost  last bait  all species  all mastered");
    for (size_t i = 0; i < all.size(); ++i) {
        auto& hours = all[i].hours;
        const Spread mastered = hours[FishingLife::ALL_MASTERED];
        print(column(HANDS[i].name, 12) +
              format("%7.0f %%%8.0f min%9.1f h%11.1f h%8.0f h (%.0f to %.0f)", all[i].lost_percent,
                     60 * hours[FishingLife::FIRST_LOST].half, hours[last_bait].half,
                     hours[FishingLife::ALL_DISCOVERED].half, mastered.half, mastered.early, mastered.late));
    }

    // The distance between the two addresses is the index, here 1.
    const auto& usual = all[size_t(&USUAL_HANDS - HANDS)].hours;
    // The map is sorted by name, so its entries are copied out to be put in order of their median
    // time.
    std::vector<std::pair<std::string, Spread>> order(usual.begin(), usual.end());
    std::ranges::sort(order, {}, [](const auto& entry) { return entry.second.half; });
    print("\nHours at five clicks a second: one in ten has it, half have it, nine in ten have it");
    for (const auto& [name, hours] : order)
        print(column(name, 28) + format("%7.2f%7.2f%7.2f", hours.early, hours.half, hours.late));
}

} // namespace

// The first four tables are worked out one after another on this one Content; print_lives takes
// only the name of the last bait from it.
int main() {
    Content content(Content::find_folder());
    print_equipment(content);
    print_baits(content);
    print_species(content);
    print_jobs(content);
    print_lives(content);
}
