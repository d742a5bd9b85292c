/*
 * Starts from a grid laid where it was aimed, then goes through the neighbours in nearly the same
 * plane and moves to the closest place on one of their lattices, if that is near enough.
 */
#include "game/drawing/SurfaceDrawingPlacement.h"

SurfaceDrawingPlacement::Result SurfaceDrawingPlacement::resolve(const Vec3& origin, const Vec3& normal,
                                                                 const Vec3& tangent,
                                                                 std::span<const SurfaceGrid> others,
                                                                 int grid_size) {
    Result best{
        *SurfaceGrid::make(origin, normal, SurfaceGrid::lay_into_surface(tangent, normal), grid_size)};
    float nearest = SNAP_DISTANCE;
    for (const SurfaceGrid& other : others) {
        if (glm::dot(other.normal, best.grid.normal) < SNAP_NORMAL_DOT ||
            other.distance_from_plane(origin) > SNAP_PLANE_DISTANCE)
            continue;
        // How many places away on the lattice of those that touch it, to the side and up.
        const float apart = float(other.size + grid_size) / 2;
        // Sizes 16 and 32 put the places 24 cells apart. Aimed 22 cells to the side and 3 up,
        // steps is (1, 0), so the candidate lies 24 to the side, 0.27 from the aim.
        const Vec2 steps = glm::round((other.to_cells(origin) - float(other.size) / 2) / apart);
        if (steps == Vec2(0)) continue;
        const Vec3 candidate = other.from_cells(steps * apart + float(other.size) / 2);
        const float distance = glm::distance(candidate, origin);
        if (distance > nearest) continue;
        // From here on another grid must come at least as near.
        nearest = distance;
        // Copying the other takes over its directions, so the cells of both line up.
        best = {other, true};
        best.grid.origin = candidate;
        best.grid.size = grid_size;
    }
    return best;
}
