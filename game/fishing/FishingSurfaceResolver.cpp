/*
 * Finds what lies at a point by sending a ray straight down onto solid ground and comparing the
 * hit with the highest water surface in the same column. The check for reeling in is built on that
 * lookup and runs it up to twice, while the check of a cast follows its arc piece by piece
 * instead. Nothing is kept between calls; answers depend on the world and the public settings.
 */
#include "game/fishing/FishingSurfaceResolver.h"

namespace {

bool lies_before(const FishableWaterRegion& candidate, const FishableWaterRegion& best) {
    constexpr float CLEARLY_HIGHER = 0.001f;
    const float height = candidate.get_surface_height(), best_height = best.get_surface_height();
    if (height > best_height + CLEARLY_HIGHER) return true;
    if (!is_about(height, best_height)) return false;
    if (candidate.selection_priority != best.selection_priority)
        return candidate.selection_priority > best.selection_priority;
    // std::less orders unrelated pointers consistently, which a plain < does not promise.
    return std::less<>()(&candidate, &best); // always the same one
}

} // namespace

FishingSurfaceSample FishingSurfaceResolver::resolve_surface(Physics& world, Vec3 query_position,
                                                             float reference_y) const {
    // With the default settings, a query at height 3 and a reference of 5 give a ray from 105 down
    // to -135.
    const float top = std::max(query_position.y, reference_y) + ray_start_height, bottom = top - ray_length;
    const Vec3 above(query_position.x, top, query_position.z), below(above.x, bottom, above.z);
    const auto ground = world.ray(above, below, {.mask = solid_surface_mask});
    if (FishableWaterRegion* water = _find_highest_water(world, query_position, top, bottom)) {
        const float height = water->get_surface_height();
        // With water at 2.0 and the default tolerance, ground at 1.95 leaves the water on top, but
        // ground at 1.97 is returned instead.
        if (!ground || ground->point.y < height - water_occlusion_tolerance)
            return {true, {above.x, height, above.z}, UP, water, true};
    }
    if (!ground) return {};
    return {true, ground->point, ground->normal};
}

FishableWaterRegion* FishingSurfaceResolver::_find_highest_water(Physics& world, Vec3 point, float top,
                                                                 float bottom) const {
    const Vec3 middle(point.x, (top + bottom) / 2, point.z);
    FishableWaterRegion* best = nullptr;
    for (Area* area : world.areas_in_column(middle, query_radius, top - bottom, fishable_surface_mask)) {
        auto* water = dynamic_cast<FishableWaterRegion*>(area);
        // An area can reach into the column while its surface lies outside the ray's span, so the
        // height is checked as well.
        if (!water || water->get_surface_height() < bottom || water->get_surface_height() > top) continue;
        if (!best || lies_before(*water, *best)) best = water;
    }
    return best;
}

std::optional<Physics::Hit> FishingSurfaceResolver::find_first_cast_collision(Physics& world, Vec3 origin,
                                                                              Vec3 target,
                                                                              float arc_height) const {
    constexpr int FEWEST_PIECES = 12;
    // A cast of 6 units is tested in 20 pieces; one of 2 would need only 7 and gets 12.
    const int pieces =
        std::max(FEWEST_PIECES, int(std::ceil(glm::distance(origin, target) / arc_sample_spacing)));
    // Otherwise a cast of no length would still be tested up and down the arc's full height.
    if (origin == target) return std::nullopt;
    Vec3 from = origin;
    for (int i = 1; i <= pieces; ++i) {
        const float part = float(i) / float(pieces);
        const Vec3 to = glm::mix(origin, target, part) + UP * (std::sin(part * float(PI)) * arc_height);
        if (auto hit = world.ray(from, to, {.mask = solid_surface_mask})) return hit;
        // Each piece starts where the last one ended, so the tested path has no gaps.
        from = to;
    }
    return std::nullopt;
}

FishingSurfaceSample FishingSurfaceResolver::resolve_withdrawal_surface(Physics& world, Vec3 current_position,
                                                                        Vec3 desired_position,
                                                                        Vec3 toward_player, float reference_y,
                                                                        float shore_clearance) const {
    const FishingSurfaceSample aground{.position = current_position};
    const FishingSurfaceSample desired = resolve_surface(world, desired_position, reference_y);
    if (!desired.is_fishable()) return aground;
    const Vec3 ahead(toward_player.x, 0, toward_player.z);
    // Without a horizontal direction there is nothing to normalize, and the second lookup is left
    // out.
    if (glm::length(ahead) < 1e-6f || shore_clearance <= 0) return desired;
    // This point is only probed. When it is fishable, the bobber still goes to the desired place,
    // not beyond it.
    const Vec3 next = desired.position + glm::normalize(ahead) * shore_clearance;
    return resolve_surface(world, next, reference_y).is_fishable() ? desired : aground;
}
