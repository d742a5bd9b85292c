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
    constexpr double SPEED = 6;                 // per second, on the way back out
    constexpr double RISING = 4, SINKING = 1.2; // radians per second
    constexpr double PATIENCE = 0.6;
    const Camera* camera = first<Camera>();
    if (camera && !camera->is_current()) return; // that of somebody else's animal
    const Transform place = world_transform();
    const float wanted = _wanted_tilt();
    // Back down only after a while, or it would nod at an animal that bobs or runs past many things.
    _seconds_too_steep = wanted < _tilt ? _seconds_too_steep + seconds : 0;
    if (wanted > _tilt || _seconds_too_steep > PATIENCE)
        _tilt = float(move_toward(_tilt, wanted, (wanted > _tilt ? RISING : SINKING) * seconds));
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
    const Vec3 ahead = place.forward();
    const Vec3 lower = place.position - UP * 0.5f; // sees the animal and not just its ears
    if (_tilt == 0 && _free_part(place.position, _end(0)) > BLOCKED) return 0;
    // Who wants to look up from the ground may, unless there is no room behind him anyhow.
    const Vec3 level_end = place.position - glm::normalize(Vec3(ahead.x, 0, ahead.z)) * length;
    const float enough = _tilt == 0 ? BLOCKED : FREE; // or it would nod
    if (ahead.y > 0 && _free_part(place.position, level_end) > enough) return 0;
    const float down = std::asin(std::clamp(-ahead.y, -1.0f, 1.0f));
    float best = 0, best_part = 0;
    for (const float steepness : {down, 0.6f, 0.85f, 1.1f, 1.35f}) {
        const float tilt = std::max(steepness - down, 0.0f);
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
