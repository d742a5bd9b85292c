#pragma once

#include "engine/core/Node.h"
#include "engine/core/Random.h"
#include "game/fishing/FishingContext.h"
#include "game/fishing/FishingSurfaceResolver.h"

class WorldTimeService;
class WorldWeatherService;

// How far one can cast and where to, what is on there, and how long it takes to bite. A player aims by these
// rules, and by his own a host judges everybody.
class CastingRules : public Node {
public:
    static constexpr float ARC_HEIGHT = 2; // of a bobber's flight

    CastingRules(const WorldTimeService& time, const WorldWeatherService& weather)
        : _time(time), _weather(weather) {}

    float minimum_cast_distance = 0.5f, maximum_cast_distance = 14; // of a short press and of a full charge
    double withdrawal_rate = 2.45;                                  // a second
    float withdrawal_cancel_distance = 1;        // so close to its owner the bobber is back
    float withdrawal_surface_clearance = 0.4f;   // or so close to the shore
    double bite_wait_multiplier = 1;             // below 1 the fish are hungrier
    double undiscovered_weight_multiplier = 1.5; // for what the player has yet to discover
    std::vector<std::string> context_event_tags; // what is going on everywhere

    float distance_of(double charge) const;
    // As seen from the height from which somebody casts.
    FishingSurfaceSample resolve_fishing_surface(Vec3 point, float reference_y) const;
    // What is in the bobber's way.
    std::optional<Physics::Hit> find_obstacle(Vec3 origin, Vec3 target) const;
    bool is_cast_path_clear(Vec3 origin, Vec3 target) const { return !find_obstacle(origin, target); }
    // Where a bobber goes that is reeled in; nothing fishable when it can't.
    FishingSurfaceSample resolve_safe_withdrawal_surface(Vec3 from, Vec3 to, Vec3 toward_player) const;
    double roll_bite_wait_time(); // seconds
    // Without bait.
    FishingContext build_network_context(const FishableWaterRegion& region) const;

private:
    const WorldTimeService& _time;
    const WorldWeatherService& _weather;
    FishingSurfaceResolver _surfaces;
    Random _bite_rng{secure_random_seed()};
};
