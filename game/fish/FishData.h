#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "game/fish/FishAvailability.h"
#include "game/fishing/CatchDifficultyProfile.h"
#include "game/world/WaterType.h"

// One species of fish, as the table of species tells it.
struct FishData {
    enum Rarity : int { COMMON, UNCOMMON, RARE, EPIC, LEGENDARY };
    static constexpr int RARITY_COUNT = 5;
    static constexpr std::array<std::string_view, RARITY_COUNT> RARITY_NAMES{"common", "uncommon", "rare",
                                                                             "epic", "legendary"};

    // How large a fish is shown follows from its weight alone.
    static constexpr double DISPLAY_REFERENCE_WEIGHT_LB = 1.0;
    static constexpr double DISPLAY_REFERENCE_SCALE = 0.85;
    static constexpr double DISPLAY_WEIGHT_EXPONENT = 0.33333334;
    static constexpr double DISPLAY_MIN_SCALE = 0.45;
    static constexpr double DISPLAY_MAX_SCALE = 3.0;

    std::string id;
    std::string display_name;
    int allowed_water_types = WaterType::ALL_FISHABLE_MASK;
    Rarity rarity = COMMON;
    double base_catch_weight = 1.0; // how likely it is to bite, beside the others of a pool
    std::shared_ptr<const CatchDifficultyProfile> catch_profile;
    std::optional<FishAvailability> availability; // none: it bites at any time
    double weight_min_lb = 0.5;
    double weight_max_lb = 1.0;
    double display_scale_min = 0.8;
    double display_scale_max = 1.2;
    double display_scale_curve = 1.0;
    int64_t sell_value_min = 0; // fish coins for the lightest, before quality
    int64_t sell_value_max = 1; // and for the heaviest
    double sell_value_curve = 1.0;
    std::string display_texture;    // path of its picture; empty while there is none
    std::string fact;               // for the logbook
    std::vector<std::string> lives; // the pools that it belongs to

    // A species with senseless numbers never bites.
    bool is_selectable() const;
    bool is_allowed_in_water(int type) const;
    WaterType::Type get_primary_water_type() const;

    double get_minimum_weight() const;
    double get_maximum_weight() const;
    // Where a weight lies between the lightest, 0, and the heaviest, 1.
    double get_weight_percentile(double weight_lb) const;
    double get_display_scale_for_weight(double weight_lb) const;
    int64_t get_sale_value_for_weight(double weight_lb) const;
    std::string get_rarity_name() const;
};
