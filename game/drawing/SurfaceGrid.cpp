/*
 * Builds square grids from a point and two directions, and converts between world points and cells
 * counted from the grid's corner. Both conversions rely on the three directions being at right
 * angles and of length 1, which make() sees to.
 */
#include "game/drawing/SurfaceGrid.h"

namespace {

Vec3 normalized(const Vec3& direction) {
    const float length = glm::length(direction);
    return length > 1e-5f ? direction / length : Vec3(0);
}

} // namespace

std::optional<SurfaceGrid> SurfaceGrid::make(const Vec3& origin, const Vec3& normal, const Vec3& tangent,
                                             int size) {
    SurfaceGrid grid{.origin = origin, .normal = normalized(normal), .size = size};
    // Takes out what points along the normal. A tangent parallel to it leaves nothing, and then
    // there is no grid.
    grid.tangent = normalized(tangent - grid.normal * glm::dot(tangent, grid.normal));
    if (grid.normal == Vec3(0) || grid.tangent == Vec3(0)) return {};
    grid.bitangent = glm::cross(grid.normal, grid.tangent);
    return grid;
}

Vec3 SurfaceGrid::lay_into_surface(const Vec3& direction, const Vec3& normal) {
    for (const Vec3& tried : {direction - normal * glm::dot(direction, normal), glm::cross(UP, normal)})
        if (const Vec3 laid = normalized(tried); laid != Vec3(0)) return laid;
    return {1, 0, 0};
}

Vec2 SurfaceGrid::to_cells(const Vec3& point) const {
    const Vec3 way = point - origin;
    // The origin is the middle, so at size 16 it comes out as (8, 8).
    return Vec2(glm::dot(way, tangent), glm::dot(way, bitangent)) / CELL_SIZE + float(size) / 2;
}

Vec3 SurfaceGrid::from_cells(Vec2 cells) const {
    const Vec2 way = (cells - float(size) / 2) * CELL_SIZE;
    return origin + tangent * way.x + bitangent * way.y;
}

std::optional<Vec2i> SurfaceGrid::cell_at_world_point(const Vec3& point) const {
    // Without floor, -0.2 would be cut to 0 and count as inside.
    const Vec2i cell(glm::floor(to_cells(point)));
    return has_cell(cell) ? std::optional(cell) : std::nullopt;
}

bool SurfaceGrid::overlaps(const SurfaceGrid& other) const {
    constexpr float LEAST_NORMAL_DOT = 0.85f, MOST_DISTANCE = 0.5f;
    if (glm::dot(normal, other.normal) < LEAST_NORMAL_DOT ||
        other.distance_from_plane(origin) > MOST_DISTANCE)
        return false;
    const Vec2 apart = glm::abs(other.to_cells(origin) - float(other.size) / 2);
    // Two grids of 16 touch at 16 cells apart; the limit of 15.5 leaves half a cell for rounding.
    return glm::max(apart.x, apart.y) < float(size + other.size - 1) / 2;
}
