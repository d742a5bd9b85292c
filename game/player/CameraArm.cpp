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
    constexpr float LOOKING_DOWN = 0.95f;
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
    constexpr double OUT = 3, IN = 18; // a part per second, and units per second
    const Camera* camera = first<Camera>();
    if (camera && !camera->is_current()) return; // that of somebody else's animal
    // What isn't a number would stay one for ever.
    if (!std::isfinite(_lost + _height + _tilt + _tilt_speed + _aside + _aside_speed))
        _lost = _height = _tilt = _tilt_speed = _aside = _aside_speed = 0;
    const Transform place = world_transform();
    _rise(is_way_free ? 0 : _wanted_tilt(place), seconds);
    constexpr float TO_SIDE = 9, BACK = 4; // per second; who casts again at once finds it nearly there
    _aside = pulled(_aside, _aside_speed, watched ? ASIDE : 0, watched ? TO_SIDE : BACK, seconds);
    const Vec3 end = _end(place, _tilt, _aside) + UP * _height_behind(seconds);
    // In fast, or it would see a wall from inside. Out with time, or every post would make it leap.
    const float lost = length * (1 - _free_part(place.position, end));
    if (lost < _lost)
        _lost += (lost - _lost) * float(1 - std::exp(-OUT * seconds));
    else
        _lost = float(move_toward(_lost, lost, IN * seconds));
    const float left = std::max(1 - _lost / std::max(length, 0.01f), 0.0f);
    const Vec3 seat = place.to_local(glm::mix(place.position, end, left));
    constexpr float TO_ANIMAL = 0.35f; // or it would stand behind the chat
    const Quat turned =
        glm::angleAxis(_aside * TO_ANIMAL, glm::inverse(place.rotation) * UP) * turned_down(_tilt);
    for (Node* child : children())
        if (auto* held = dynamic_cast<Node3D*>(child)) held->set_transform({seat, turned, held->scale()});
}

bool CameraArm::_sees_watched(const Transform& place, float tilt) const {
    constexpr float LOWEST = -0.18f, HIGHEST = 0.3f; // above the words of the interface, and in the picture
    if (!watched) return true;
    const Vec3 eye = _end(place, tilt, ASIDE);
    const Vec3 way = glm::inverse(place.rotation * turned_down(tilt)) * (*watched - eye);
    if (std::abs(way.x) > -way.z) return true; // its player looks elsewhere
    const float height = way.y / -way.z;
    return height > LOWEST && height < HIGHEST && _free_part(*watched + UP * 0.2f, eye) == 1;
}

void CameraArm::_rise(float wanted, double seconds) {
    constexpr float RISING = 22, CALM = 7, SINKING = 3; // per second
    constexpr float FARTHEST = 0.3f; // that it is pulled from, or it would leap to a steep place
    const float rate = is_way_free ? CALM : wanted < _tilt ? SINKING : watched ? CALM : RISING;
    _tilt = std::max(pulled(_tilt, _tilt_speed, std::min(wanted, _tilt + FARTHEST), rate, seconds), 0.0f);
}

Vec3 CameraArm::_end(const Transform& place, float tilt, float aside) const {
    return place.to_world(Vec3(aside, std::sin(tilt), std::cos(tilt)) * length);
}

std::optional<Physics::Hit> CameraArm::_obstacle(Vec3 from, Vec3 to, float radius,
                                                 Physics::Search& search) const {
    search.mask = Layers::SOLID | Layers::WATER; // which is seen from above
    search.areas = true;
    auto hit = instance().physics().ball(from, to, radius, search);
    while (hit && thins_out(hit->node)) {
        search.except.push_back(hit->node);
        hit = instance().physics().ball(from, to, radius, search);
    }
    return hit;
}

bool CameraArm::is_free(Vec3 from, Vec3 to, float radius) const {
    Physics::Search search;
    return !_obstacle(from, to, radius, search);
}

float CameraArm::_free_part(Vec3 from, Vec3 to) const {
    Physics& physics = instance().physics();
    Physics::Search search;
    const auto hit = _obstacle(from, to, RADIUS, search);
    if (!hit) return 1;
    // A post may stand in the middle of the picture, as long as the animal is seen on both sides.
    constexpr float HALF_AN_ANIMAL = 0.35f, ROOM = 0.5f;
    const Vec3 back = glm::normalize(to - from), aside = glm::cross(back, UP) * HALF_AN_ANIMAL;
    const Vec3 neck = from - UP * 0.4f;
    const bool is_thin = !physics.ray(neck + aside, to, search) && !physics.ray(neck - aside, to, search) &&
                         !physics.ball(to - back * ROOM, to, RADIUS, search);
    return is_thin ? 1 : hit->part;
}

float CameraArm::_wanted_tilt(const Transform& place) const {
    constexpr float FREE = 0.85f, BETTER = 0.1f, STEEPEST = 1.3f, STEP = 0.08f;
    const Vec3 ahead = place.forward();
    // Who looks up wants to see the sky; who hardly does may, as long as there is room behind him and nothing
    // else matters.
    constexpr float SKYWARD = 0.35f;
    const Vec3 level_end = place.position - glm::normalize(level(ahead)) * length;
    const bool may_rest = ahead.y > 0 && !watched && _free_part(place.position, level_end) > FREE;
    if (ahead.y > SKYWARD || may_rest) return 0;
    const Vec3 belly = place.position - UP * 0.85f;
    const float down = std::asin(std::clamp(-ahead.y, -1.0f, 1.0f));
    float best = 0, best_part = 0;
    for (float tilt = 0; tilt == 0 || down + tilt < STEEPEST; tilt += STEP) {
        const Vec3 end = _end(place, tilt, watched ? ASIDE : 0);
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
