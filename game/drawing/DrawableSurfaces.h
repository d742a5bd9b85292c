#pragma once

#include <array>

#include "engine/drawing/Mesh.h"
#include "engine/physics/Physics.h"
#include "engine/physics/StaticBody.h"
#include "game/drawing/SurfaceGrid.h"

class MeshNode;
class Visual;

// One thing of the world that can be drawn on, in the form in which it is seen.
class DrawableSurface : public StaticBody {
public:
    Ref<const Visual> seen;
    uint8_t stiffness = 255; // in the wind, as its corners have it
};

// What can be drawn on: whatever is solid and stands still. Water is not, nor is what lies below it; flames
// and small things such as flowers aren't either.
class DrawableSurfaces {
public:
    explicit DrawableSurfaces(Node& world);
    // Makes one more thing ready to be drawn on. All at once would hold up a frame. False when all are.
    bool read_next();

    // What somebody sees who looks that way. Things that have thinned out hide nothing.
    std::optional<Physics::Hit> look(Vec3 eye, Vec3 way) const;
    // What a grid would lie on at a point of its plane, whoever looks.
    std::optional<Physics::Hit> find(const SurfaceGrid& grid, Vec3 point) const;

    struct Triangle {
        const DrawableSurface* of;
        std::array<Vec3, 3> corners;
    };
    // Those in a part of the world and a little around it.
    std::vector<Triangle> find_triangles(const Bounds& part) const;

private:
    bool _is_below_water(Vec3 point) const;

    Physics& _physics;
    std::vector<std::pair<Ref<MeshNode>, size_t>> _unread; // with the number of the surface
    std::vector<DrawableSurface*> _all;
};
