#pragma once

#include <memory>
#include <vector>

#include "engine/core/Math.h"

// A solid form around its own origin. Capsules and cylinders stand upright.
struct Shape {
    enum class Kind { NONE, BOX, SPHERE, CAPSULE, CYLINDER, TRIANGLES };

    Kind kind = Kind::NONE;
    Vec3 size{0, 0, 0};                                      // from end to end, along each axis
    std::shared_ptr<const std::vector<Vec3>> triangles = {}; // three corners each

    static Shape box(Vec3 size) { return {Kind::BOX, size}; }
    static Shape sphere(float radius) { return {Kind::SPHERE, Vec3(2 * radius)}; }
    static Shape capsule(float radius, float height) {
        return {Kind::CAPSULE, {2 * radius, height, 2 * radius}};
    }
    static Shape cylinder(float radius, float height) {
        return {Kind::CYLINDER, {2 * radius, height, 2 * radius}};
    }
    static Shape mesh(std::vector<Vec3> triangles);

    float radius() const { return size.x / 2; }
    Shape scaled(Vec3 scale) const;
    // The surface as triangles, three corners each. A round one becomes a prism.
    std::vector<Vec3> surface() const;
    // From a point to the nearest one inside, 0 when it lies inside. Triangles have no inside.
    float distance_to(Vec3 point) const;
};
