#pragma once

#include "engine/core/Math.h"

// A place on a flat surface: where the two axes and the origin of something lie in its parent.
struct Transform2D {
    Vec2 x{1, 0}, y{0, 1}, origin{0, 0};

    static Transform2D make(Vec2 position, float rotation, Vec2 scale, Vec2 pivot) {
        const float c = std::cos(rotation), s = std::sin(rotation);
        Transform2D result{Vec2(c, s) * scale.x, Vec2(-s, c) * scale.y, {}};
        result.origin = position + pivot - (result.x * pivot.x + result.y * pivot.y);
        return result;
    }

    Vec2 operator*(Vec2 point) const { return origin + x * point.x + y * point.y; }
    Transform2D operator*(const Transform2D& local) const {
        return {x * local.x.x + y * local.x.y, x * local.y.x + y * local.y.y, *this * local.origin};
    }
    // Everything is at the origin when a scale is zero.
    Transform2D inverse() const {
        const float area = x.x * y.y - x.y * y.x;
        if (area == 0) return {{0, 0}, {0, 0}, {0, 0}};
        Transform2D result{Vec2(y.y, -x.y) / area, Vec2(-y.x, x.x) / area, {}};
        result.origin = -(result.x * origin.x + result.y * origin.y);
        return result;
    }
    // How much larger things are drawn, the mean of both axes.
    float size() const { return (glm::length(x) + glm::length(y)) / 2; }
    // The smallest upright rectangle around one that is turned.
    Rect around(const Rect& rect) const {
        const Vec2 corners[] = {*this * rect.position, *this * Vec2(rect.end().x, rect.position.y),
                                *this * Vec2(rect.position.x, rect.end().y), *this * rect.end()};
        Vec2 least = corners[0], most = corners[0];
        for (const Vec2 corner : corners) {
            least = glm::min(least, corner);
            most = glm::max(most, corner);
        }
        return {least, most - least};
    }
};
