#include "game/player/CameraArm.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "game/world/Layers.h"
#include "game/world/ThinningModel.h"

namespace {

bool thins_out(const Node* node) {
    while (node && !dynamic_cast<const ThinningModel*>(node)) node = node->parent();
    return node;
}

// On the side of the rod, for each unit of the length.
constexpr float ASIDE = 0.5f;

// From straight above one would see an animal's hair, and not where its line goes.
Quat turned_down(float tilt) {
    constexpr float LOOKING_DOWN = 0.85f;
    return glm::angleAxis(-tilt * LOOKING_DOWN, Vec3(1, 0, 0));
}

// As by a spring that never swings: it neither starts nor stops suddenly.
float pulled(float place, float& speed, float aim, float rate, double seconds) {
    const float time = float(seconds), rest = std::exp(-rate * time);
    const float off = place - aim, push = (speed + rate * off) * time;
    speed = (speed - rate * push) * rest;
    return aim + (off + push) * rest;
}

} // namespace

void CameraArm::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("length", &CameraArm::length);
}

void CameraArm::on_frame(double seconds) {
    constexpr double SPEED = 3;                   // per second, on the way back out
    constexpr double HASTE = 18, MOST_HASTE = 24; // units per second, on the way in
    const Camera* camera = first<Camera>();
    if (camera && !camera->is_current()) return; // that of somebody else's animal
    // What isn't a number would stay one for ever.
    if (!std::isfinite(_lost + _height + _tilt + _tilt_aim + _tilt_speed + _aside + _aside_speed + _turn +
                       glm::length(_speed))) {
        _lost = _height = _tilt = _tilt_aim = _tilt_speed = _aside = _aside_speed = _turn = 0;
        _speed = Vec3(0);
    }
    const Transform place = world_transform();
    const float reach = std::max(length, 0.01f);
    const Transform soon = _soon(seconds);
    float wanted = _wanted_tilt(place);
    if (!_is_open(_end(soon, _tilt))) wanted = std::max(wanted, _wanted_tilt(soon));
    _follow_tilt(wanted, seconds);
    const Vec3 lift = UP * _height_behind(seconds);
    // Out of the ground by the shorter way: whoever jumps down a cliff leaves it lying on the edge.
    const float highest = std::max(wanted, _tilt + 0.3f);
    float above = _tilt;
    while (above < highest && !_is_open(_end(place, above) + lift)) above += 0.02f;
    if (above - _tilt < 1 - _free_part(place.position, _end(place, _tilt) + lift) - _lost / reach)
        _tilt = above;
    const Vec3 end = _end(place, _tilt) + lift;
    // On its way over an edge it may lose sight of the animal for a moment, as long as it is in the open.
    const bool is_open = _is_open(glm::mix(end, place.position, std::min(_lost / reach, 1.0f)));
    const bool is_rising = _tilt < wanted && is_open;
    const float lost = length * (1 - _free_part(place.position, is_rising ? _end(place, wanted) : end));
    // In fastest where it would see a wall from inside. Out with time, or every post would make it leap.
    if (lost < _lost)
        _lost += (lost - _lost) * float(1 - std::exp(-SPEED * seconds));
    else
        _lost = float(move_toward(_lost, lost, (is_open ? HASTE : MOST_HASTE) * seconds));
    const Vec3 seat = _beside(glm::mix(place.position, end, std::max(1 - _lost / reach, 0.0f)), seconds);
    constexpr float TO_ANIMAL = 0.35f; // or it would stand behind the chat
    const Vec3 up = glm::inverse(place.rotation) * UP;
    const Quat turned = glm::angleAxis(_aside * TO_ANIMAL, up) * turned_down(_tilt);
    for (Node* child : children())
        if (auto* held = dynamic_cast<Node3D*>(child))
            held->set_transform({place.to_local(seat), turned, held->scale()});
}

bool CameraArm::_sees_watched(const Transform& place, float tilt) const {
    constexpr float LOWEST = -0.2f, HIGHEST = 0.3f; // above the words of the interface, and in the picture
    if (!watched) return true;
    const Vec3 eye = _end(place, tilt) + place.rotation * Vec3(ASIDE * length, 0, 0);
    const Vec3 way = glm::inverse(place.rotation * turned_down(tilt)) * (*watched - eye);
    if (std::abs(way.x) > -way.z) return true; // its player looks elsewhere
    const float height = way.y / -way.z;
    return height > LOWEST && height < HIGHEST && _free_part(*watched + UP * 0.2f, eye) == 1;
}

Vec3 CameraArm::_beside(Vec3 place, double seconds) {
    constexpr float OUT = 9, BACK = 4; // per second; who casts again at once finds it nearly there
    _aside = pulled(_aside, _aside_speed, watched ? ASIDE : 0, watched ? OUT : BACK, seconds);
    const Transform here = world_transform();
    const Vec3 way = here.rotation * Vec3(_aside * glm::distance(here.position, place), 0, 0);
    if (glm::length(way) < 0.01f) return place;
    const float room = _free_part(place, place + way);
    _aside *= room;
    return place + way * room;
}

void CameraArm::_follow_tilt(float wanted, double seconds) {
    constexpr float RISING = 22, CALM = 7, SINKING = 3; // per second
    constexpr float FARTHEST = 0.3f; // that it is pulled from, or it would leap to a steep place
    constexpr double PATIENCE = 0.7;
    // Back down only after a while, or it would nod at an animal that bobs or runs past many things.
    _seconds_too_steep = wanted < _tilt_aim ? _seconds_too_steep + seconds : 0;
    if (wanted > _tilt_aim || _seconds_too_steep > PATIENCE) _tilt_aim = wanted;
    const float rate = _tilt_aim <= _tilt ? SINKING : watched ? CALM : RISING;
    _tilt = std::max(pulled(_tilt, _tilt_speed, std::min(_tilt_aim, _tilt + FARTHEST), rate, seconds), 0.0f);
}

bool CameraArm::_is_open(Vec3 place) const {
    constexpr float HIGHEST = 12; // more than any wall
    return _free_part(place + UP * HIGHEST, place) == 1;
}

Vec3 CameraArm::_end(const Transform& place, float tilt) const {
    return place.to_world(Vec3(0, std::sin(tilt), std::cos(tilt)) * length);
}

float CameraArm::_free_part(Vec3 from, Vec3 to) const {
    constexpr float RADIUS = 0.18f; // keeps the corners of the picture out of the wall too
    Physics& physics = instance().physics();
    Physics::Search search{.mask = Layers::SOLID | Layers::WATER, .areas = true}; // water is seen from above
    auto hit = physics.ball(from, to, RADIUS, search);
    while (hit && thins_out(hit->node)) {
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

Transform CameraArm::_soon(double seconds) {
    constexpr float AHEAD = 0.3f, CALM = 20; // seconds, and per second
    constexpr float FASTEST = 15, FASTEST_TURN = 4;
    const Transform here = drawn_world_transform(), before = std::exchange(_before, here);
    Transform soon = world_transform();
    if (seconds <= 0) return soon;
    const float time = float(seconds), heed = 1 - std::exp(-CALM * time);
    Vec3 speed = (here.position - before.position) / time;
    if (glm::length(speed) > FASTEST) speed = Vec3(0); // put elsewhere
    const float turn = float(angle_between(yaw_of(before.rotation), yaw_of(here.rotation))) / time;
    _speed += (speed - _speed) * heed;
    _turn += (std::clamp(turn, -FASTEST_TURN, FASTEST_TURN) - _turn) * heed;
    const Vec3 way = _speed * AHEAD;
    if (glm::length(way) > 0.01f) soon.position += way * _free_part(soon.position, soon.position + way);
    soon.rotation = yaw_rotation(_turn * AHEAD) * soon.rotation;
    return soon;
}

float CameraArm::_wanted_tilt(const Transform& place) const {
    constexpr float FREE = 0.85f, BETTER = 0.1f, STEEPEST = 1.3f, STEP = 0.08f;
    const Vec3 ahead = place.forward();
    // Who looks up wants to see the sky; who hardly does may, as long as there is room behind him.
    constexpr float SKYWARD = 0.35f;
    const Vec3 level_end = place.position - glm::normalize(level(ahead)) * length;
    if (ahead.y > SKYWARD || (ahead.y > 0 && _free_part(place.position, level_end) > FREE)) return 0;
    const Vec3 belly = place.position - UP * 0.85f;
    const float down = std::asin(std::clamp(-ahead.y, -1.0f, 1.0f));
    float best = 0, best_part = 0;
    for (float tilt = 0; tilt == 0 || down + tilt < STEEPEST; tilt += STEP) {
        const Vec3 end = _end(place, tilt);
        const float part = std::min(_free_part(place.position, end), _free_part(belly, end));
        if (part > FREE && _sees_watched(place, tilt)) return tilt;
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
