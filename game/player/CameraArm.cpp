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
    const Vec3 end = place.to_world({0, 0, length});
    const auto hit = instance().physics().ball(place.position, end, RADIUS);
    // In at once, else a wall would be seen from inside. Out with time, or every tree would make it leap.
    const float lost = hit ? length * (1 - hit->part) : 0;
    _lost = std::max(lost, _lost + (lost - _lost) * float(1 - std::exp(-SPEED * seconds)));
    for (Node* child : children())
        if (auto* held = dynamic_cast<Node3D*>(child))
            held->set_position({0, 0, std::max(length - _lost, 0.0f)});
}
