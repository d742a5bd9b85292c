#include "game/player/CameraArm.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "game/world/Tree.h"

namespace {

bool belongs_to_tree(const Node* node) {
    while (node && !dynamic_cast<const Tree*>(node)) node = node->parent();
    return node;
}

} // namespace

void CameraArm::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("length", &CameraArm::length);
}

void CameraArm::on_frame(double seconds) {
    constexpr double SPEED = 6;               // per second, on the way back out
    constexpr double RISING = 4, SINKING = 2; // radians per second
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
    Physics& physics = instance().physics();
    Physics::Search search;
    auto hit = physics.ball(from, to, RADIUS, search);
    while (hit && belongs_to_tree(hit->node)) { // it thins out by itself
        search.except.push_back(hit->node);
        hit = physics.ball(from, to, RADIUS, search);
    }
    if (!hit) return 1;
    // A post may stand in the middle of the picture, as long as the animal is seen on both sides.
    constexpr float HALF_AN_ANIMAL = 0.35f, ROOM = 0.5f;
    const Vec3 back = glm::normalize(to - from), aside = glm::cross(back, UP) * HALF_AN_ANIMAL;
    const Vec3 neck = from - UP * 0.4f;
    const bool is_thin = !physics.ray(neck + aside, to, search) && !physics.ray(neck - aside, to, search) &&
                         !physics.ball(to - back * ROOM, to, RADIUS, search);
    return is_thin ? 1 : hit->part;
}

float CameraArm::_wanted_tilt() const {
    constexpr float FREE = 0.8f, BETTER = 0.2f;
    const float blocked = std::min(1.8f / length, 0.5f); // closer the animal would fill the picture
    const Transform place = world_transform();
    const Vec3 ahead = place.forward();
    const Vec3 lower = place.position - UP * 0.5f; // sees the animal and not just its ears
    if (_tilt == 0 && _free_part(place.position, _end(0)) > blocked) return 0;
    // Who looks up wants to see the sky; who hardly does may, as long as there is room behind him.
    constexpr float SKYWARD = 0.35f;
    const Vec3 level_end = place.position - glm::normalize(Vec3(ahead.x, 0, ahead.z)) * length;
    const float enough = _tilt == 0 ? blocked : FREE; // or it would nod
    if (ahead.y > SKYWARD || (ahead.y > 0 && _free_part(place.position, level_end) > enough)) return 0;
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
