/*
 * Answers questions about a cast by joining the tunable limits of this node with the physics of
 * its instance, the surface resolver, the clock and the weather. The surface questions are passed
 * on with the fitting heights and clearances, and the bite wait has a generator of its own.
 */
#include "game/fishing/CastingRules.h"

#include "engine/core/Instance.h"
#include "game/fishing/BiteWait.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"

float CastingRules::distance_of(double charge) const {
    // Half a charge gives 0.5 + 0.5 * 13.5 = 7.25 by default. mix() doesn't clamp, so the charge
    // should lie from 0 to 1. A maximum below the minimum counts as the minimum.
    return glm::mix(minimum_cast_distance, std::max(minimum_cast_distance, maximum_cast_distance),
                    float(charge));
}

FishingSurfaceSample CastingRules::resolve_fishing_surface(Vec3 point, float reference_y) const {
    return _surfaces.resolve_surface(instance().physics(), point, reference_y);
}

std::optional<Physics::Hit> CastingRules::find_obstacle(Vec3 origin, Vec3 target) const {
    return _surfaces.find_first_cast_collision(instance().physics(), origin, target, ARC_HEIGHT);
}

FishingSurfaceSample CastingRules::resolve_safe_withdrawal_surface(Vec3 from, Vec3 to,
                                                                   Vec3 toward_player) const {
    // The higher end serves as the reference height for the whole way.
    return _surfaces.resolve_withdrawal_surface(instance().physics(), from, to, toward_player,
                                                std::max(from.y, to.y), withdrawal_surface_clearance);
}

// A multiplier of 0.5 turns the span of 6 to 90 seconds into 3 to 45.
double CastingRules::roll_bite_wait_time() { return BiteWait::roll(_bite_rng) * bite_wait_multiplier; }

FishingContext CastingRules::build_network_context(const FishableWaterRegion& region) const {
    return {.location_tags = region.location_tags,
            .water_type = region.water_type,
            .active_event_tags = context_event_tags,
            .is_night = _time.is_night_period(),
            .is_day_night_transition = _time.is_transition(),
            .is_raining = _weather.is_raining(),
            .is_foggy = _weather.is_foggy()};
}
