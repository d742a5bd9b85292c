#pragma once

#include <optional>

#include "engine/core/Math.h"

// Where a square grid lies in the world. Columns run along its tangent, rows along its bitangent.
struct SurfaceGrid {
    static constexpr float CELL_SIZE = 0.075f;
    // How far the ground may rise or fall from the grid's plane and still belong to it.
    static constexpr float SURFACE_SAMPLE_DEPTH = 0.45f;

    Vec3 origin{0, 0, 0}; // its middle
    Vec3 normal = UP, tangent{1, 0, 0}, bitangent{0, 0, -1};
    int size = 0; // cells across and down

    // Nothing where the directions are none.
    static std::optional<SurfaceGrid> make(const Vec3& origin, const Vec3& normal, const Vec3& tangent,
                                           int size);
    // The part of a direction that lies in a surface, of length 1; some other one there when it has none.
    static Vec3 lay_into_surface(const Vec3& direction, const Vec3& normal);

    float extent() const { return float(size) * CELL_SIZE; }
    // Whether it covers what looks that way. Slopes that are steeper than this stay bare.
    bool faces(const Vec3& surface_normal) const { return glm::dot(surface_normal, normal) >= 0.35f; }
    float distance_from_plane(const Vec3& point) const { return std::abs(glm::dot(point - origin, normal)); }
    // Counted in cells from the corner of the first one.
    Vec2 to_cells(const Vec3& point) const;
    Vec3 from_cells(Vec2 cells) const;

    bool has_cell(Vec2i cell) const { return cell.x >= 0 && cell.y >= 0 && cell.x < size && cell.y < size; }
    std::optional<Vec2i> cell_at_world_point(const Vec3& point) const;
    Vec3 get_cell_world_position(Vec2i cell) const { return from_cells(Vec2(cell) + 0.5f); }
    bool contains_world_point(const Vec3& point, float tolerance = 0.3f) const {
        return distance_from_plane(point) <= tolerance && cell_at_world_point(point);
    }
    // Whether both would cover the same ground. Those that touch edge to edge don't, nor do those on the two
    // sides of a board.
    bool overlaps(const SurfaceGrid& other) const;
};
