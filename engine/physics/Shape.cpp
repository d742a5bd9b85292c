/*
 * Turns boxes, round forms and triangle meshes into scaled copies, surface triangles and
 * distances, all around the shape's own origin. Sizes are full extents, so the code halves them
 * where it measures from the middle. Meshes share one constant list of corners, and scaling builds
 * a new list, so other holders of the old one see no change.
 */
#include "engine/physics/Shape.h"

Shape Shape::mesh(std::vector<Vec3> triangles) {
    return {Kind::TRIANGLES, {0, 0, 0}, std::make_shared<const std::vector<Vec3>>(std::move(triangles))};
}

Shape Shape::scaled(Vec3 scale) const {
    if (scale == Vec3(1)) return *this;
    if (kind != Kind::TRIANGLES) return {kind, size * scale};
    std::vector<Vec3> corners = *triangles;
    for (Vec3& corner : corners) corner *= scale;
    return mesh(std::move(corners));
}

std::vector<Vec3> Shape::surface() const {
    if (kind == Kind::TRIANGLES) return *triangles;
    if (kind == Kind::NONE) return {};
    const int sides = kind == Kind::BOX ? 4 : 12;
    // The flat sides, not the edges, lie half a size from the axis. With 4 sides, reach is 0.5 /
    // cos(45°) = 0.707 and the first corner lands at 0.5, 0.5: exactly a box. Twelve sides enclose
    // the round form.
    const float angle = float(2 * PI) / float(sides), reach = 0.5f / std::cos(angle / 2);
    const auto corner = [&](int side, float height) {
        const float turn = angle * (float(side) + 0.5f);
        return Vec3(std::cos(turn) * reach, height, std::sin(turn) * reach) * size;
    };
    std::vector<Vec3> result;
    for (int side = 0; side < sides; ++side) {
        const Vec3 low = corner(side, -0.5f), high = corner(side, 0.5f);
        const Vec3 next_low = corner(side + 1, -0.5f), next_high = corner(side + 1, 0.5f);
        const Vec3 middle(0, size.y / 2, 0);
        for (const Vec3 point : {low, high, next_high, low, next_high, next_low}) result.push_back(point);
        for (const Vec3 point : {middle, next_high, high, -middle, low, next_low}) result.push_back(point);
    }
    return result;
}

float Shape::distance_to(Vec3 point) const {
    const Vec3 beyond = glm::max(glm::abs(point) - size * 0.5f, 0.0f);
    const float aside = std::max(glm::length(Vec2(point.x, point.z)) - radius(), 0.0f);
    switch (kind) {
    case Kind::BOX:
        return glm::length(beyond);
    case Kind::SPHERE:
        return std::max(glm::length(point) - radius(), 0.0f);
    case Kind::CYLINDER:
        return glm::length(Vec2(aside, beyond.y));
    case Kind::CAPSULE: {
        // Half the length of the inner line: height 2 and radius 0.5 give 0.5. A point 2 above the
        // middle is then 1.5 from the line and 1 from the surface.
        const float half = std::max(size.y / 2 - radius(), 0.0f);
        return std::max(glm::distance(point, Vec3(0, std::clamp(point.y, -half, half), 0)) - radius(), 0.0f);
    }
    default:
        return INFINITY;
    }
}
