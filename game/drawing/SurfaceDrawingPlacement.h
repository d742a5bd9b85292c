#pragma once

#include <span>

#include "game/drawing/SurfaceGrid.h"

// Lets a new grid snap beside one that lies there, so that the two meet edge to edge.
namespace SurfaceDrawingPlacement {

constexpr float SNAP_DISTANCE = 0.55f;       // from where it was aimed
constexpr float SNAP_PLANE_DISTANCE = 0.18f; // from the other's plane
constexpr float SNAP_NORMAL_DOT = 0.94f;     // both must look the same way

struct Result {
    SurfaceGrid grid;
    bool snapped = false;
};
// The tangent counts only where nothing is near.
Result resolve(const Vec3& origin, const Vec3& normal, const Vec3& tangent,
               std::span<const SurfaceGrid> others, int grid_size);

} // namespace SurfaceDrawingPlacement
