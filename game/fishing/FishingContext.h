#pragma once

#include <string>
#include <vector>

#include "game/world/WaterType.h"

// The conditions of one cast: the place that it hit, what is going on there, and the bait.
struct FishingContext {
    std::vector<std::string> location_tags;
    WaterType::Type water_type = WaterType::FRESH_WATER;
    std::vector<std::string> active_event_tags;
    std::vector<std::string> active_bait_tags; // empty without bait
    bool is_night = false;
    bool is_day_night_transition = false;
    bool is_raining = false;
    bool is_foggy = false;
};
