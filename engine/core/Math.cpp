/*
 * Holds the arithmetic of colours, transforms, angles and rounding that is not written inline in
 * the header.
 */
#include "engine/core/Math.h"

Color Color::mixed(const Color& other, float amount) const {
    return {r + (other.r - r) * amount, g + (other.g - g) * amount, b + (other.b - b) * amount,
            a + (other.a - a) * amount};
}

Transform Transform::operator*(const Transform& local) const {
    return {to_world(local.position), rotation * local.rotation, scale * local.scale};
}

Transform Transform::inverse() const {
    const Quat back = glm::inverse(rotation);
    return {(back * -position) / scale, back, 1.0f / scale};
}

// Scaling the columns of the rotation applies the scale first, just as to_world() does.
Mat4 Transform::matrix() const {
    Mat4 result = glm::mat4_cast(rotation);
    result[0] *= scale.x;
    result[1] *= scale.y;
    result[2] *= scale.z;
    result[3] = Vec4(position, 1);
    return result;
}

Transform mix(const Transform& from, const Transform& to, float amount) {
    return {glm::mix(from.position, to.position, amount), glm::slerp(from.rotation, to.rotation, amount),
            glm::mix(from.scale, to.scale, amount)};
}

Quat yaw_rotation(float yaw) { return glm::angleAxis(yaw, UP); }

float yaw_of(const Quat& rotation) {
    const Vec3 ahead = rotation * FORWARD;
    // A quarter turn takes forward to (-1, 0, 0), and atan2(1, 0) gives PI / 2 back.
    return std::atan2(-ahead.x, -ahead.z);
}

// From 3 to -3 is -6, which remainder() brings to about 0.28, the short way across PI.
double angle_between(double from, double to) { return std::remainder(to - from, 2 * PI); }

int64_t round_to_integer(double value) {
    const double rounded = std::round(value);
    // The negated comparison also catches NaN, which becomes 0.
    if (!(std::abs(rounded) < 0x1p63)) return std::isnan(value) ? 0 : value < 0 ? INT64_MIN : INT64_MAX;
    return static_cast<int64_t>(rounded);
}

bool is_about(double a, double b) {
    // Equal infinities need the first test, as their difference is NaN.
    return a == b || std::abs(a - b) < std::max(std::abs(a) * 0.00001, 0.00001);
}

double move_toward(double from, double to, double most) {
    // Lands exactly on the target instead of passing it.
    return std::abs(to - from) <= most ? to : from + std::copysign(most, to - from);
}
