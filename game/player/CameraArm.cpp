#include "game/player/CameraArm.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/physics/Physics.h"

void CameraArm::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("length", &CameraArm::length);
}

void CameraArm::on_frame(double seconds) {
    constexpr double SPEED = 6, TILT_SPEED = 4; // per second, on the way back out; radians per second
    const Camera* camera = first<Camera>();
    if (camera && !camera->is_current()) return; // that of somebody else's animal
    const Transform place = world_transform();
    const float wanted = _wanted_tilt();
    _tilt = float(move_toward(_tilt, wanted, TILT_SPEED * seconds));
    const Vec3 end = _end(_tilt) + UP * _height_behind(seconds);
    // On its way over an edge it may lose sight of the animal for a moment, as long as it is in the open.
    const bool is_rising = _tilt < wanted && _free_part(end + UP * 2.5f, end) == 1;
    const float free_part = _free_part(place.position, is_rising ? _end(wanted) : end);
    // In at once, else a wall would be seen from inside. Out with time, or every tree would make it leap.
    const float lost = length * (1 - free_part);
    _lost = std::max(lost, _lost + (lost - _lost) * float(1 - std::exp(-SPEED * seconds)));
    const float part = std::max(length - _lost, 0.0f) / std::max(length, 0.01f);
    for (Node* child : children())
        if (auto* held = dynamic_cast<Node3D*>(child))
            held->set_transform({place.to_local(glm::mix(place.position, end, part)),
                                 glm::angleAxis(-_tilt, Vec3(1, 0, 0)), held->scale()});
}

Vec3 CameraArm::_end(float tilt) const {
    return world_transform().to_world(Vec3(0, std::sin(tilt), std::cos(tilt)) * length);
}

float CameraArm::_free_part(Vec3 from, Vec3 to) const {
    constexpr float RADIUS = 0.18f; // keeps the corners of the picture out of the wall too
    const auto hit = instance().physics().ball(from, to, RADIUS);
    return hit ? hit->part : 1;
}

float CameraArm::_wanted_tilt() const {
    constexpr float BLOCKED = 0.5f, FREE = 0.8f, BETTER = 0.2f;
    const Transform place = world_transform();
    const Vec3 lower = place.position - UP * 0.5f; // sees the animal and not just its ears
    if (place.forward().y > 0) return 0;           // who wants to look up from the ground may
    if (_tilt == 0 && _free_part(place.position, _end(0)) > BLOCKED) return 0;
    float best = 0, best_part = 0;
    for (const float tilt : {0.0f, 0.4f, 0.8f}) {
        const float part = std::min(_free_part(place.position, _end(tilt)), _free_part(lower, _end(tilt)));
        if (part > FREE) return tilt;
        if (part > best_part + BETTER) best = tilt, best_part = part;
    }
    return best;
}

float CameraArm::_height_behind(double seconds) {
    constexpr double SPEED = 16; // per second
    constexpr float FARTHEST = 0.5f;
    const float height = drawn_world_transform().position.y;
    _height += (height - _height) * float(1 - std::exp(-SPEED * seconds));
    _height = std::clamp(_height, height - FARTHEST, height + FARTHEST);
    return _height - height;
}
