#pragma once

#include <cstdint>
#include <string_view>

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Vec2i = glm::ivec2;
using Quat = glm::quat;
using Mat3 = glm::mat3;
using Mat4 = glm::mat4;

// Up is +Y, forward is -Z, and a yaw of 0 looks forward. Angles are in radians.
constexpr Vec3 UP{0, 1, 0};
constexpr Vec3 FORWARD{0, 0, -1};
constexpr double PI = 3.14159265358979323846;

// Without its height.
inline Vec3 level(Vec3 vector) { return {vector.x, 0, vector.z}; }

struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    // From six or eight hex digits, with or without '#'. White when they are none.
    static constexpr Color from_hex(std::string_view digits);

    Color with_alpha(float alpha) const { return {r, g, b, alpha}; }
    Color lightened(float amount) const {
        return {r + (1 - r) * amount, g + (1 - g) * amount, b + (1 - b) * amount, a};
    }
    Color darkened(float amount) const { return {r * (1 - amount), g * (1 - amount), b * (1 - amount), a}; }
    Color mixed(const Color& other, float amount) const;
    bool operator==(const Color&) const = default;
};

constexpr Color Color::from_hex(std::string_view digits) {
    if (digits.starts_with('#')) digits.remove_prefix(1);
    if (digits.size() != 6 && digits.size() != 8) return {};
    float parts[4] = {0, 0, 0, 1};
    for (size_t i = 0; i < digits.size(); ++i) {
        const char small = char(digits[i] | 32);
        const int digit = digits[i] >= '0' && digits[i] <= '9' ? digits[i] - '0'
                          : small >= 'a' && small <= 'f'       ? small - 'a' + 10
                                                               : -1;
        if (digit < 0) return {};
        parts[i / 2] = i % 2 == 0 ? float(digit) : (parts[i / 2] * 16 + float(digit)) / 255;
    }
    return {parts[0], parts[1], parts[2], parts[3]};
}

struct Rect {
    Vec2 position{0, 0}, size{0, 0};

    Vec2 end() const { return position + size; }
    Vec2 center() const { return position + size * 0.5f; }
    bool is_empty() const { return size.x <= 0 || size.y <= 0; }
    bool contains(Vec2 point) const {
        return point.x >= position.x && point.y >= position.y && point.x < end().x && point.y < end().y;
    }
    bool operator==(const Rect&) const = default;
};

// What two rectangles have in common; without a size when that is nothing.
inline Rect overlap(const Rect& a, const Rect& b) {
    const Vec2 least = glm::max(a.position, b.position), most = glm::min(a.end(), b.end());
    return {least, glm::max(most - least, Vec2(0))};
}

// A place in the world or in a parent: scaled first, then turned, then moved.
struct Transform {
    Vec3 position{0, 0, 0};
    Quat rotation{1, 0, 0, 0};
    Vec3 scale{1, 1, 1};

    Transform operator*(const Transform& local) const;
    Transform inverse() const;
    Vec3 to_world(Vec3 point) const { return position + rotation * (scale * point); }
    Vec3 to_local(Vec3 point) const { return (glm::inverse(rotation) * (point - position)) / scale; }
    Vec3 forward() const { return rotation * FORWARD; }
    Mat4 matrix() const;
    bool operator==(const Transform&) const = default;
};

Transform mix(const Transform& from, const Transform& to, float amount);

Quat yaw_rotation(float yaw);
// The turn about the up axis, from -PI to PI.
float yaw_of(const Quat& rotation);
// The shorter way round from one angle to another, from -PI to PI.
double angle_between(double from, double to);

// Rounds to the nearest whole number, halves away from zero. What is too large becomes the largest there is.
int64_t round_to_integer(double value);
// Equal but for what rounding may have changed: closer than a 100000th of the first, or than 0.00001.
bool is_about(double a, double b);
double move_toward(double from, double to, double most);
