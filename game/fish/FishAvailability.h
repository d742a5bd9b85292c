#pragma once

#include <string>
#include <vector>

struct FishingContext;

// When and where a species bites.
struct FishAvailability {
    std::vector<std::string> allowed_location_tags; // at least one of them, when there are any
    std::vector<std::string> required_event_tags;
    std::vector<std::string> forbidden_event_tags;
    bool allow_day = true;
    bool allow_night = true;
    bool require_rain = false;
    bool forbid_rain = false;
    bool require_fog = false;
    bool forbid_fog = false;
    std::vector<std::string> required_bait_tags; // at least one of them, when there are any

    bool is_available(const FishingContext* context) const;
};
