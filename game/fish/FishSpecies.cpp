/*
 * Builds the list of species from a table, after reading the fight profiles that its rows refer to
 * by id. A row passes through checks that can refuse it, and only a row that is still good becomes
 * a shared, constant entry. Refusing doesn't stop the reading, so the later fields and rows are
 * still looked at. The entries keep the order of the table.
 */
#include "game/fish/FishSpecies.h"

#include "engine/core/Table.h"

namespace {

constexpr std::array<std::string_view, 3> WATERS{"fresh", "salt", "both"}; // with the masks 1, 2 and 3

using Profiles = std::map<std::string, std::shared_ptr<const CatchDifficultyProfile>>;

Profiles read_profiles(Content& content) {
    Profiles profiles;
    Table table(content, "fish/catch_profiles");
    for (Table::Row& row : table.rows()) {
        CatchDifficultyProfile profile;
        profile.barrier_count_min = row.get<int>("fewest", 0, 12);
        // The fewest is the lower bound for the most, so that the range can't be upside down. The
        // weights and coins of a species are read in the same way, which is why the lower value
        // has to come first.
        profile.barrier_count_max = row.get<int>("most", profile.barrier_count_min, 12);
        profile.first_barrier_margin = row.get<double>("free_start", 0, 0.45);
        profile.final_barrier_margin = row.get<double>("free_end", 0, 0.45);
        profile.minimum_barrier_spacing = row.get<double>("spacing", 0.01, 1);
        // A refused profile stays out of the map, so a species that names it is refused too. Of
        // two good rows with one id, the later replaces the earlier.
        if (row.is_good())
            profiles[row.get<std::string>("id")] = std::make_shared<CatchDifficultyProfile>(profile);
    }
    return profiles;
}

// Words such as "night", "no_rain", "at:pond", "event:festival", "no_event:festival" and "bait:shrimp".
bool read_condition(const std::string& word, FishAvailability& availability) {
    // Without a colon, find() gives npos, which is cut to the length of the word: "night" has
    // colon 5, kind "night" and an empty tag. "at:pond" has colon 2, kind "at" and tag "pond". The
    // second min keeps substr() from a start beyond the end, which would throw.
    const size_t colon = std::min(word.find(':'), word.size());
    const std::string kind = word.substr(0, colon), tag = word.substr(std::min(colon + 1, word.size()));
    if (kind == "at")
        availability.allowed_location_tags.push_back(tag);
    else if (kind == "event")
        availability.required_event_tags.push_back(tag);
    else if (kind == "no_event")
        availability.forbidden_event_tags.push_back(tag);
    else if (kind == "bait")
        availability.required_bait_tags.push_back(tag);
    else if (word == "day")
        availability.allow_night = false;
    else if (word == "night")
        availability.allow_day = false;
    else if (word == "rain")
        availability.require_rain = true;
    else if (word == "no_rain")
        availability.forbid_rain = true;
    else if (word == "fog")
        availability.require_fog = true;
    else if (word == "no_fog")
        availability.forbid_fog = true;
    else
        return false;
    // A colon with nothing behind it, as in "at:", makes the word no condition.
    return colon == word.size() || !tag.empty();
}

FishAvailability read_availability(Table::Row& row) {
    FishAvailability availability;
    for (const std::string& word : row.get<std::vector<std::string>>("bites"))
        if (!read_condition(word, availability)) row.refuse(format("\"%s\" is no condition", word));
    // Words only narrow the availability, so contradictions add up: "day" forbids the night and
    // "night" the day, and with both no hour is left. Such a row is refused here, as its fish
    // could not be met in play.
    if ((!availability.allow_day && !availability.allow_night) ||
        (availability.require_rain && availability.forbid_rain) ||
        (availability.require_fog && availability.forbid_fog))
        row.refuse("never bites");
    return availability;
}

} // namespace

std::shared_ptr<const FishSpecies> FishSpecies::load(Content& content, const std::string& path) {
    const Profiles profiles = read_profiles(content);
    auto species = std::make_shared<FishSpecies>();
    Table table(content, path);
    for (Table::Row& row : table.rows()) {
        FishData fish;
        fish.id = row.get<std::string>("id");
        fish.display_name = row.get<std::string>("name");
        // The place in WATERS plus 1 is the mask: "fresh" is 0 + 1 = 1, "salt" 2, and "both" 3,
        // which is 1 | 2. Reordering WATERS would change what the masks mean.
        fish.allowed_water_types = int(row.get_place("water", WATERS)) + 1;
        fish.rarity = FishData::Rarity(row.get_place("rarity", FishData::RARITY_NAMES));
        fish.base_catch_weight = row.get<double>("chance", 0.01, 1000);
        fish.weight_min_lb = row.get<double>("lightest", 0.01, 1000);
        fish.weight_max_lb = row.get<double>("heaviest", fish.weight_min_lb, 1000);
        fish.sell_value_min = row.get<int64_t>("coins_from", 0, 1000000);
        fish.sell_value_max = row.get<int64_t>("coins_to", fish.sell_value_min, 1000000);
        fish.availability = read_availability(row);
        fish.lives = row.get<std::vector<std::string>>("lives");
        fish.fact = row.get<std::string>("fact");
        const auto profile = profiles.find(row.get<std::string>("fight"));
        if (profile != profiles.end()) fish.catch_profile = profile->second;
        const std::string picture = "art/exported/fish/" + fish.id;
        // A missing picture doesn't refuse the row. The path is kept without its ending.
        if (content.has(picture + ".png")) fish.display_texture = picture;

        if (fish.display_name.empty()) row.refuse("has no name");
        if (!fish.catch_profile) row.refuse("has no such fight");
        // The move empties the local fish, so whatever reads it, such as the checks above, has to
        // come before.
        if (row.is_good()) species->candidates.push_back(std::make_shared<FishData>(std::move(fish)));
    }
    return species;
}
