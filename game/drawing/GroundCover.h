#pragma once

#include <memory>

#include "game/drawing/SurfaceGrid.h"

class Physics;
struct Mesh;

// A skin over the ground below some cells of a grid. It has the ground's own triangles, cut at the edges, and
// so is exactly as fine as the ground is uneven. Its places on a picture count cells. Slopes that the grid
// doesn't face and drops stay bare.
std::shared_ptr<Mesh> make_ground_cover(Physics& physics, const SurfaceGrid& grid, Vec2i first_cell,
                                        Vec2i cells, float lift);
