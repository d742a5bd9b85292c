#include "game/drawing/GroundCover.h"

#include "engine/drawing/Mesh.h"
#include "engine/physics/Physics.h"

namespace {

constexpr float LEAST_NORMAL_DOT = 0.35f;

// Leaves of a flat shape what lies on one side of a level: above it (1) or below (-1), along one axis.
void cut(std::vector<Vec3>& shape, int axis, float level, float side) {
    static thread_local std::vector<Vec3> left;
    left.clear();
    for (size_t i = 0; i < shape.size(); ++i) {
        const Vec3 &here = shape[i], &next = shape[(i + 1) % shape.size()];
        const float inside = (here[axis] - level) * side, next_inside = (next[axis] - level) * side;
        if (inside >= 0) left.push_back(here);
        if ((inside > 0 && next_inside < 0) || (inside < 0 && next_inside > 0))
            left.push_back(glm::mix(here, next, inside / (inside - next_inside)));
    }
    shape.swap(left);
}

} // namespace

std::shared_ptr<Mesh> make_ground_cover(Physics& physics, const SurfaceGrid& grid, Vec2i first_cell,
                                        Vec2i cells, float lift) {
    constexpr float DEPTH = SurfaceGrid::SURFACE_SAMPLE_DEPTH;
    const Vec3 least(first_cell, -DEPTH),
        most(first_cell + cells, DEPTH); // in cells, and up along the normal

    Bounds around;
    for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)})
        for (const float height : {-DEPTH, DEPTH})
            around.add(grid.from_cells(Vec2(first_cell) + corner * Vec2(cells)) + grid.normal * height);
    std::vector<Vec3> ground;
    physics.find_triangles(around.least, around.most, {}, ground);

    auto mesh = std::make_shared<Mesh>();
    Surface& surface = mesh->surfaces.emplace_back();
    std::vector<Vec3> shape;
    for (size_t i = 0; i + 2 < ground.size(); i += 3) {
        const Vec3 across = glm::cross(ground[i + 1] - ground[i], ground[i + 2] - ground[i]);
        if (std::abs(glm::dot(across, grid.normal)) < LEAST_NORMAL_DOT * glm::length(across)) continue;
        shape.clear();
        for (size_t corner = i; corner < i + 3; ++corner)
            shape.emplace_back(grid.to_cells(ground[corner]),
                               glm::dot(ground[corner] - grid.origin, grid.normal));
        for (int axis = 0; axis < 3; ++axis) {
            cut(shape, axis, least[axis], 1);
            cut(shape, axis, most[axis], -1);
        }
        const uint32_t first = uint32_t(surface.vertices.size());
        for (const Vec3& corner : shape)
            surface.vertices.push_back(
                {.position = grid.from_cells(Vec2(corner)) + grid.normal * (corner.z + lift),
                 .normal = grid.normal,
                 .texture_place = Vec2(corner)});
        for (uint32_t corner = 2; corner < shape.size(); ++corner)
            surface.indices.insert(surface.indices.end(), {first, first + corner - 1, first + corner});
    }
    return mesh;
}
