#include "game/player/CameraArm.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/physics/Physics.h"

void CameraArm::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("length", &CameraArm::length);
}

void CameraArm::on_frame(double seconds) {
    constexpr float RADIUS = 0.18f; // keeps the corners of the picture out of the wall too
    constexpr double SPEED = 6;     // per second, on the way back out
    const Transform place = world_transform();
    const Vec3 end = place.to_world({0, 0, length}) + UP * _height_behind(seconds);
    const auto hit = instance().physics().ball(place.position, end, RADIUS);
    // In at once, else a wall would be seen from inside. Out with time, or every tree would make it leap.
    const float lost = hit ? length * (1 - hit->part) : 0;
    _lost = std::max(lost, _lost + (lost - _lost) * float(1 - std::exp(-SPEED * seconds)));
    const float part = std::max(length - _lost, 0.0f) / std::max(length, 0.01f);
    for (Node* child : children())
        if (auto* held = dynamic_cast<Node3D*>(child))
            held->set_position(place.to_local(glm::mix(place.position, end, part)));
}

float CameraArm::_height_behind(double seconds) {
    constexpr double SPEED = 16; // per second
    constexpr float FARTHEST = 0.5f;
    const float height = drawn_world_transform().position.y;
    _height += (height - _height) * float(1 - std::exp(-SPEED * seconds));
    _height = std::clamp(_height, height - FARTHEST, height + FARTHEST);
    return _height - height;
}
