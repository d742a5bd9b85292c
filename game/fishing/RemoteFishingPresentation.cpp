/*
 * Draws another player's cast, bite and return with one bobber and one line. show_cast flies the
 * bobber out, on_frame then lets it rest at the latest pending point, and play_return brings it
 * back and may show a fish before return_completed is emitted. The flight, the rest and the return
 * all move the bobber through _place_bobber, which redraws the line too. setup has to come first,
 * because cleanup and play_return use its nodes without checking them.
 */
#include "game/fishing/RemoteFishingPresentation.h"

#include "engine/core/Instance.h"
#include "engine/drawing/LineNode.h"
#include "engine/drawing/MeshNode.h"
#include "game/fishing/CastingRules.h"
#include "game/fishing/FishingRod.h"
#include "game/player/Player.h"
#include "game/world/WaterSurfaceMotion.h"

namespace {

constexpr float BOBBER_RADIUS = 0.12f;
constexpr Color BOBBER_COLOR{0.92f, 0.12f, 0.08f}, LINE_COLOR{0.9f, 0.9f, 0.82f};
constexpr double FLIGHT_SECONDS = 0.65, RETURN_SECONDS = 0.42, RETURN_ARC = 1.3;
constexpr double SHOWCASE_SECONDS = 2.5;
constexpr float LINE_SAG = 0.12f;

// The lift is nothing at either end and the full height at a part of 0.5.
Vec3 on_arc(Vec3 from, Vec3 to, double part, double height) {
    return glm::mix(from, to, float(part)) + UP * float(std::sin(part * PI) * height);
}

// One infinite or NaN coordinate spoils the sum, so a single test covers all three.
bool is_finite(Vec3 point) { return std::isfinite(point.x + point.y + point.z); }

} // namespace

void RemoteFishingPresentation::setup(Player& owning_player) {
    _owner = &owning_player;
    auto material = std::make_shared<Material>();
    material->color = BOBBER_COLOR;
    _bobber = &add_new<MeshNode>("Bobber");
    _bobber->set_mesh(Mesh::make_sphere(BOBBER_RADIUS));
    _bobber->set_override_material(material);
    _bobber->throws_shadow = false;
    _line = &add_new<LineNode>("Line");
    _line->color = LINE_COLOR;
    _line->throws_shadow = false;
    set_frame_enabled(true);
    cleanup();
}

void RemoteFishingPresentation::show_cast(Vec3 origin, Vec3 target) {
    // Bad points are refused before cleanup, so they leave a running presentation as it is.
    if (!_owner || !is_finite(origin) || !is_finite(target)) return;
    // An earlier attempt is dropped here without return_completed.
    cleanup();
    _is_active = true;
    _base_scale = Vec3(float(_owner->get_character_visual_scale()));
    // An update during the flight replaces this point but not the flight's target; the bobber
    // moves there once it rests.
    _pending_point = target;
    // The return shrinks the bobber to nothing, so each cast has to restore its size.
    _bobber->set_scale(_base_scale);
    _bobber->set_visible(true);
    _line->set_visible(true);
    _owner->set_active_item_is_rod(true);
    _place_bobber(origin);
    _flight = animate().progress(
        FLIGHT_SECONDS, [=, this](double part) { _fly(origin, target, part); }, Curve::SINE_IN_OUT);
}

// Comes down on the swell.
void RemoteFishingPresentation::_fly(Vec3 from, Vec3 to, double part) {
    const double swell = WaterSurfaceMotion::get_default_height_offset(instance().clock());
    // The swell is blended in near the end, half of it at a part of 0.86, so that the bobber does
    // not jump when _rest adds it in full.
    _place_bobber(on_arc(from, to, part, CastingRules::ARC_HEIGHT) +
                  UP * float(swell * glm::smoothstep(0.72, 1.0, part)));
}

void RemoteFishingPresentation::update_bobber(Vec3 world_position) {
    if (_is_active && is_finite(world_position)) _pending_point = world_position;
}

// It bobs about the place where it lies.
void RemoteFishingPresentation::_rest(double seconds) {
    constexpr double CYCLES_PER_SECOND = 0.7, HEIGHT = 0.035, TILT = 4 * PI / 180, TILT_RATE = 0.73;
    _idle_seconds += seconds;
    const double phase = _idle_seconds * CYCLES_PER_SECOND * 2 * PI;
    const double swell = WaterSurfaceMotion::get_default_height_offset(instance().clock());
    _bobber->set_rotation(glm::angleAxis(float(TILT * std::sin(phase * TILT_RATE)), Vec3(0, 0, 1)));
    // A fish draws it under, and bends the rod.
    constexpr float DEPTH = 0.1f;
    if (_fight_seconds) *_fight_seconds += seconds;
    // The pull is zero before a bite. It then grows by 4 a second until it meets a value swinging
    // between 0.6 and 0.8: after 0.1 seconds it is 0.4, which draws the bobber 0.04 down.
    const float pull = float(std::min(_fight_seconds.value_or(0) * 4, 0.7 + 0.1 * std::sin(phase * 3)));
    _place_bobber(_pending_point + UP * float(swell + std::sin(phase) * HEIGHT - pull * DEPTH));
    // This comes after placing the bobber, because the rod is pulled toward _current_point.
    _pull(pull);
}

void RemoteFishingPresentation::_pull(float strength) {
    if (auto* rod = _owner ? dynamic_cast<FishingRod*>(_owner->get_fishing_rod()) : nullptr)
        rod->pull_toward(_current_point, strength);
}

void RemoteFishingPresentation::show_bite() {
    if (!_is_active) return;
    if (_owner) _owner->set_fighting_visual(true);
    // Zero, unlike an empty value, starts the count in _rest.
    _fight_seconds = 0;
    _dip = animate()
               .change(*_bobber, &Node3D::scale, &Node3D::set_scale, _base_scale * 0.7f, 0.08)
               .change(*_bobber, &Node3D::scale, &Node3D::set_scale, _base_scale, 0.12);
}

void RemoteFishingPresentation::play_return(std::shared_ptr<const FishCatch> showcase_catch) {
    if (_owner) _owner->set_fighting_visual(false);
    // Without an active cast the end is still reported, but the given fish is not shown.
    if (!_is_active) {
        cleanup();
        return return_completed.emit();
    }
    // The flight and the dip would otherwise go on changing the bobber that the return moves.
    _stop();
    _caught = std::move(showcase_catch);
    const Node3D* tip = _owner ? _owner->get_fishing_rod_tip() : nullptr;
    // The rod's tip is read once, so the bobber returns to where it was at this moment. Without a
    // tip the bobber rises and falls in place.
    const Vec3 from = _current_point, to = tip ? tip->world_position() : from;
    _bobber->set_rotation({1, 0, 0, 0});
    const auto fly_back = [=, this](double part) {
        // The cube makes the way back fast at first: a part of 0.5 is already 0.875 of the way.
        _place_bobber(on_arc(from, to, 1 - std::pow(1 - part, 3), RETURN_ARC));
    };
    _return = animate()
                  .progress(RETURN_SECONDS, fly_back, Curve::QUADRATIC_IN)
                  .change(*_bobber, &Node3D::scale, &Node3D::set_scale, Vec3(0), 0.1)
                  .finished([this] { _end_return(); });
}

void RemoteFishingPresentation::_end_return() {
    _hide();
    const std::shared_ptr<const FishCatch> caught = std::exchange(_caught, nullptr);
    // Without a fish the end is reported at once, otherwise only after the showcase.
    if (!caught || !_owner) return return_completed.emit();
    _owner->begin_remote_catch_showcase(caught.get());
    _showcase = after(SHOWCASE_SECONDS, [this] {
        // The player may have left while the fish was shown; the end is reported all the same.
        if (_owner) _owner->end_catch_showcase();
        return_completed.emit();
    });
}

void RemoteFishingPresentation::on_frame(double seconds) {
    if (!_owner) {
        // This is read before cleanup, which stops both animations.
        const bool was_ending = _return.is_running() || _showcase.is_running();
        cleanup();
        set_frame_enabled(false);
        return was_ending ? return_completed.emit() : void();
    }
    set_visible(_owner->is_remote_presentation_visible());
    // Flight and return place the bobber themselves, and resting at the same time would pull it
    // away from their path.
    if (_is_active && !_flight.is_running() && !_return.is_running()) _rest(seconds);
}

void RemoteFishingPresentation::_place_bobber(Vec3 point) {
    _current_point = point;
    _bobber->set_world_position(point);
    const Node3D* tip = _owner ? _owner->get_fishing_rod_tip() : nullptr;
    if (!tip) return;
    const Vec3 top = tip->world_position();
    // The middle point hangs a little below the straight line: between heights 2 and 0 it lies at
    // 0.88.
    std::array points{top, glm::mix(top, point, 0.5f) - UP * LINE_SAG, point};
    for (Vec3& each : points) each = _line->world_transform().to_local(each);
    _line->set_points(points);
}

void RemoteFishingPresentation::_stop() {
    _fight_seconds.reset();
    // Lets the rod straighten, since _rest may not run again to do it.
    _pull(0);
    for (Animation* animation : {&_flight, &_dip, &_return, &_showcase}) animation->stop();
}

void RemoteFishingPresentation::_hide() {
    _is_active = false;
    _bobber->set_visible(false);
    _line->set_visible(false);
}

void RemoteFishingPresentation::cleanup() {
    _stop();
    _hide();
    _caught = nullptr;
    _idle_seconds = 0;
    if (!_owner) return;
    _owner->set_fighting_visual(false);
    _owner->end_catch_showcase({}, true);
}
