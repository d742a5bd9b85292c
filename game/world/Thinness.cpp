#include "game/world/Thinness.h"

namespace {

constexpr float PICTURE = 0.65f; // from its middle to its edge, in radians

// Whether the way leads so close past the origin.
bool passes_within(Vec3 from, Vec3 way, float distance) {
    const float part = std::clamp(-glm::dot(from, way) / glm::dot(way, way), 0.0f, 1.0f);
    return glm::length(from + way * part) < distance;
}

// Of something that looks so wide, how much lies in the picture, when the camera looks that way.
float seen_part(Vec3 from, Vec3 way, float half_width) {
    const float ahead = glm::dot(glm::normalize(way), -glm::normalize(from));
    const float aside = std::acos(std::clamp(ahead, -1.0f, 1.0f));
    return std::clamp((PICTURE + half_width - aside) / (2 * half_width), 0.0f, 1.0f);
}

} // namespace

float Thinness::of_egg(const Transform& place, const Bounds& box, Vec3 eye, Vec3 animal) {
    constexpr float INSIDE = 1.2f, NEAR = 1.6f, WIDE = 1.7f; // so many of its radii
    // Seen so that it is a ball of radius 1.
    const auto to_ball = [&](Vec3 point) {
        return (place.to_local(point) - box.center()) / (box.size() * 0.5f);
    };
    const Vec3 from = to_ball(eye), way = to_ball(animal) - from;
    const float far = glm::length(from);
    // From inside, even a few leaves would be all that one sees.
    if (far < INSIDE) return 1;
    if (passes_within(from, way, 1)) return glm::mix(1.0f, THINNEST, std::clamp(far - WIDE, 0.0f, 1.0f));
    // A flat stone looks wide from above, and a tall one from the side.
    const Vec3 half = box.size() * 0.5f, here = from * half;
    const float distance = glm::length(here);
    if (distance > glm::length(way * half)) return 0; // it stands behind the animal
    if (far < NEAR) return 1;
    const Vec3 faces(half.y * half.z, half.x * half.z, half.x * half.y);
    const float radius = std::sqrt(glm::length(here / distance * faces));
    const float half_width = std::asin(std::min(radius / distance, 1.0f)), size = half_width / PICTURE;
    return glm::smoothstep(0.08f, 0.4f, size * size * seen_part(here, way * half, half_width));
}

float Thinness::of_post(Vec3 place, Vec3 eye, Vec3 animal) {
    constexpr float HIDES = 0.5f, RADIUS = 0.25f;
    const Vec3 level(1, 0, 1), from = (eye - place) * level, way = (animal - eye) * level;
    // Beside the animal it hides nothing.
    if (passes_within(from, way - glm::normalize(way) * HIDES, HIDES)) return THINNEST;
    const float half_width = std::asin(std::min(RADIUS / glm::length(from), 1.0f));
    return glm::smoothstep(0.1f, 0.3f, half_width / PICTURE * seen_part(from, way, half_width));
}
