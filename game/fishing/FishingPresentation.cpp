/*
 * Animates one fishing attempt by a mode that moves from aiming through the cast to the water and
 * on to an outcome; cleanup() takes it back to none from anywhere. The order of calls matters:
 * begin_cast() needs an aim and begin_fight() a bobber on the water, so begin_aim(), which
 * supplies the rod, has to come first. Timed moves run as animations, while the bobbing, the bend
 * of the rod and the line are worked out anew each frame. Signals announce the end of a cast or an
 * outcome, and the owner goes on from there.
 */
#include "game/fishing/FishingPresentation.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/LineNode.h"
#include "game/fishing/CastingRules.h"
#include "game/fishing/FishingRod.h"
#include "game/world/WaterSurfaceMotion.h"

namespace {

constexpr float FIGHT_DEPTH = 0.06f; // of a bobber that is pulled under; one still sees where the fish is
constexpr Vec3 ASIDE{1, 0, 0}, AHEAD{0, 0, 1};

Quat turned(float degrees, Vec3 axis) { return glm::angleAxis(glm::radians(degrees), axis); }

// A point of an arc between two places.
Vec3 on_arc(Vec3 from, Vec3 to, double part, float height) {
    // The sine is 0 at both ends and 1 halfway, so the arc meets both places and is highest in the
    // middle.
    return glm::mix(from, to, float(part)) + UP * float(std::sin(part * PI)) * height;
}

} // namespace

void FishingPresentation::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("slack_amount", &FishingPresentation::slack_amount);
    fields.add("minimum_slack", &FishingPresentation::minimum_slack);
    fields.add("maximum_slack", &FishingPresentation::maximum_slack);
    fields.add("sag_interpolation_count", &FishingPresentation::sag_interpolation_count);
    fields.add("line_transition_speed", &FishingPresentation::line_transition_speed);
    fields.add("cast_travel_duration", &FishingPresentation::cast_travel_duration);
    fields.add("maximum_rod_cock_degrees", &FishingPresentation::maximum_rod_cock_degrees);
    fields.add("rod_forward_swing_degrees", &FishingPresentation::rod_forward_swing_degrees);
    fields.add("rod_forward_swing_duration", &FishingPresentation::rod_forward_swing_duration);
    fields.add("rod_recovery_duration", &FishingPresentation::rod_recovery_duration);
    fields.add("bobber_bob_amplitude", &FishingPresentation::bobber_bob_amplitude);
    fields.add("bobber_bob_cycles_per_second", &FishingPresentation::bobber_bob_cycles_per_second);
    fields.add("bobber_tilt_degrees", &FishingPresentation::bobber_tilt_degrees);
}

void FishingPresentation::on_ready() {
    _marker = &require<Node3D>("CastTargetMarker");
    _valid_marker = &require<Node3D>("ValidTargetMarker");
    _invalid_marker = &require<Node3D>("InvalidTargetMarker");
    _bobber = &require<Node3D>("Bobber");
    _line = &require<LineNode>("FishingLine");
    cleanup();
}

void FishingPresentation::on_frame(double seconds) {
    if (_mode == VisualMode::FISHING) {
        _idle_seconds += seconds;
        _float_idly();
    }
    // The bobber has moved by now and the rod bends next, so the line is drawn last; otherwise its
    // ends would trail them by a frame.
    _bend_rod(seconds);
    if (_line_mode != LineMode::HIDDEN) _draw_line(seconds);
}

// ---- Aiming

void FishingPresentation::begin_aim(Node3D* rod_tip, Node3D* rod, const Aim& aim, double character_scale) {
    // Has to come before the rotation is read. If the last attempt left this same rod tilted, the
    // tilt is undone here, or it would be taken for the rest pose.
    cleanup();
    if (!rod_tip || !rod) return;
    _mode = VisualMode::AIMING;
    _rod_tip = rod_tip;
    _rod = rod;
    _rod_at_rest = rod->rotation();
    _bobber_scale = Vec3(std::max(float(character_scale), 0.01f));
    _marker->set_visible(true);
    _place_marker(aim);
}

void FishingPresentation::update_aim_target(const Aim& aim, double charge) {
    if (_mode != VisualMode::AIMING) return;
    _place_marker(aim);
    // The marker swells only over the last tenth of the charge: 1 up to 0.9, 1.075 at 0.95 and
    // 1.15 when full.
    _marker->set_scale(Vec3(1 + 0.15f * glm::smoothstep(0.9f, 1.0f, float(charge))));
}

void FishingPresentation::_place_marker(const Aim& aim) {
    _marker->set_world_position(aim.target);
    _marker->set_rotation(Quat(UP, aim.normal));
    _valid_marker->set_visible(aim.is_fishable);
    _invalid_marker->set_visible(!aim.is_fishable);
}

void FishingPresentation::update_rod_charge(double charge) {
    if (_mode == VisualMode::AIMING)
        _tilt_rod(maximum_rod_cock_degrees * float(std::clamp(charge, 0.0, 1.0)));
}

void FishingPresentation::_tilt_rod(float degrees) {
    if (_rod) _rod->set_rotation(_rod_at_rest * turned(degrees, ASIDE));
}

// ---- Casting

void FishingPresentation::begin_cast(Vec3 target, std::optional<Vec3> blocked_landing_point) {
    if (_mode != VisualMode::AIMING || !_rod_tip) return;
    _main.stop();
    _mode = VisualMode::CASTING;
    _marker->set_visible(false);
    const Vec3 start = _rod_tip->world_position(), arrival = blocked_landing_point.value_or(target);
    const bool meets_water = !blocked_landing_point;
    _bobber->set_scale(_bobber_scale);
    _bobber->set_world_position(start);
    _bobber->set_visible(true);
    _release_rod();

    _main = animate().progress(
        cast_travel_duration,
        [=, this](double part) {
            // The swell is read anew at each step, as it goes on while the bobber flies. Its share
            // is 0 until 0.72 of the way, a half at 0.86 and 1 at the end, so the bobber meets the
            // moving water only as it comes down.
            const double swell = WaterSurfaceMotion::get_default_height_offset(instance().clock());
            const float share = meets_water ? glm::smoothstep(0.72f, 1.0f, float(part)) : 0;
            _bobber->set_world_position(on_arc(start, arrival, part, CastingRules::ARC_HEIGHT) +
                                        UP * float(swell) * share);
        },
        Curve::SINE_IN_OUT);
    if (blocked_landing_point) _main.wait(0.16);
    _main.finished([=, this] {
        if (_mode != VisualMode::CASTING) return;
        _bobber->set_world_position(arrival);
        _surface_point = arrival;
        _idle_seconds = 0;
        // The mode changes before the signal goes out, since a listener may call play_outcome()
        // right from it, and the mode set there mustn't be overwritten.
        _mode = VisualMode::FISHING;
        cast_completed.emit();
    });
}

void FishingPresentation::_release_rod() {
    _rod_swing.stop();
    // Starts from where the charge has left the rod, so a weak cast swings through a smaller
    // angle: with the defaults, half a charge goes from 25 degrees one way to 22 the other.
    const Quat cocked = _rod->rotation(), forward = _rod_at_rest * turned(-rod_forward_swing_degrees, ASIDE);
    const auto turn = [this](Quat from, Quat to) {
        return [=, this](double part) {
            if (_rod) _rod->set_rotation(glm::slerp(from, to, float(part)));
        };
    };
    _rod_swing = animate()
                     .progress(rod_forward_swing_duration, turn(cocked, forward), Curve::QUADRATIC_OUT)
                     .progress(rod_recovery_duration, turn(forward, _rod_at_rest), Curve::QUADRATIC_IN_OUT);
}

// ---- On the water

void FishingPresentation::_float_idly() {
    const double phase = _idle_seconds * bobber_bob_cycles_per_second * 2 * PI;
    const double swell = WaterSurfaceMotion::get_default_height_offset(instance().clock());
    // Only a fight draws the bobber under; a pull during the wait just bends the rod. At full pull
    // and a scale of 1 it sinks by 0.06.
    const float depth = _is_fighting ? _pull * FIGHT_DEPTH * _bobber_scale.y : 0;
    const float height = float(std::sin(phase)) * bobber_bob_amplitude + float(swell) - depth;
    _bobber->set_world_position(_surface_point + UP * height);
    // The tilt runs at 0.73 of the bob's rate, so the two drift apart and the motion doesn't look
    // like a short loop.
    _bobber->set_rotation(turned(bobber_tilt_degrees * float(std::sin(phase * 0.73)), AHEAD));
}

void FishingPresentation::show_withdrawal_position(Vec3 point) {
    if (_mode != VisualMode::FISHING) return;
    _surface_point = point;
    _float_idly();
}

void FishingPresentation::begin_fight() {
    if (_mode != VisualMode::FISHING) return;
    _main.stop();
    _is_fighting = true;
}

// A fish never pulls evenly.
void FishingPresentation::_bend_rod(double seconds) {
    constexpr double RATE = 9;
    constexpr float UNREST = 0.16f;
    // Closes a share of the gap that depends on the time passed, so the pull grows alike at any
    // frame rate: about 59 percent in 0.1 seconds, whether in one step or in ten.
    _pull += (_wanted_pull - _pull) * float(1 - std::exp(-RATE * seconds));
    const double time = _idle_seconds * 2 * PI;
    const float unrest = _is_fighting ? float(std::sin(time * 2.3) * std::sin(time * 0.9)) * UNREST : 0;
    if (auto* rod = dynamic_cast<FishingRod*>(_rod.get()))
        rod->pull_toward(_bobber->world_position(), _pull * (1 + unrest));
}

void FishingPresentation::show_bite() {
    if (_mode != VisualMode::FISHING) return;
    _stop_bite();
    _bite = animate();
    const auto grow = [this](float scale, double seconds) {
        _bite.change(*_bobber, &Node3D::scale, &Node3D::set_scale, _bobber_scale * scale, seconds,
                     Curve::QUADRATIC_IN_OUT);
    };
    grow(0.68f, 0.08);
    grow(1.2f, 0.1);
    grow(1, 0.1);
}

void FishingPresentation::_stop_bite() {
    _bite.stop();
    _bobber->set_scale(_bobber_scale);
}

// ---- The line

void FishingPresentation::set_line_mode(LineMode mode) {
    _line_mode = mode;
    _line->set_visible(mode != LineMode::HIDDEN);
    if (mode != LineMode::HIDDEN) return;
    // The next line to appear starts out straight instead of with the sag of the last one.
    _sag = 0;
    _line->clear();
}

void FishingPresentation::_draw_line(double seconds) {
    constexpr float STRAIGHT = 0.001f;
    if (!_rod_tip) {
        // Has to be read first, as cleanup() sets the mode to NONE. cleanup() also hides the line,
        // so the loss of the rod is announced once.
        const bool was_shown = _mode != VisualMode::NONE;
        cleanup();
        if (was_shown) presentation_interrupted.emit();
        return;
    }
    const Transform here = world_transform();
    const Vec3 tip = here.to_local(_rod_tip->world_position()),
               bobber = here.to_local(_bobber->world_position());
    const float slack = std::clamp(glm::distance(tip, bobber) * slack_amount, minimum_slack, maximum_slack);
    const float wanted = _line_mode == LineMode::SLACK ? slack : 0;
    _sag += (wanted - _sag) * float(1 - std::exp(-line_transition_speed * seconds));

    const int pieces = _sag > STRAIGHT ? std::max(sag_interpolation_count, 2) : 1;
    std::vector<Vec3> points;
    for (int i = 0; i <= pieces; ++i) {
        const float part = float(i) / float(pieces);
        // A parabola that is 0 at both ends and deepest in the middle. With a sag of 0.4, the
        // point a quarter of the way along hangs 0.3 lower and the middle 0.4.
        points.push_back(glm::mix(tip, bobber, part) - UP * (4 * part * (1 - part) * _sag));
        points.back().y = std::max(points.back().y, std::min(tip.y, bobber.y)); // it floats
    }
    _line->set_points(points);
}

// ---- The end of an attempt

void FishingPresentation::play_outcome(Ending ending) {
    if (_mode == VisualMode::NONE) {
        // Nothing is left to play, but the caller still waits for the signal, so it comes at once.
        cleanup();
        return outcome_completed.emit(ending);
    }
    // The cast, the bite and the swing would go on moving what the outcome now moves.
    _main.stop();
    _stop_bite();
    _rod_swing.stop();
    _tilt_rod(0);
    _mode = VisualMode::OUTCOME;
    _bobber->set_rotation(Quat(1, 0, 0, 0));
    if (ending == Ending::WITHDRAWAL) _bobber->set_visible(true);

    _main = animate();
    const auto shrink = [this](Node3D& node, double seconds) {
        _main.change(node, &Node3D::scale, &Node3D::set_scale, Vec3(0), seconds, Curve::QUADRATIC_IN);
    };
    // An attempt that ends while aiming has only its marker to put away.
    if (_marker->is_visible() && !_bobber->is_visible()) {
        shrink(*_marker, 0.18);
    } else if (ending == Ending::CANCEL) {
        shrink(*_bobber, 0.18);
    } else {
        // Both places are worked out from where the bobber is now, so it jerks 0.18 to one side
        // and then as far to the other.
        if (ending == Ending::ESCAPE)
            for (const float jerk : {-0.18f, 0.18f})
                _main.change(*_bobber, &Node3D::position, &Node3D::set_position,
                             _bobber->position() + ASIDE * jerk, 0.08, Curve::QUADRATIC_IN);
        _add_return(ending == Ending::CATCH ? 0.35 : 0.42, ending == Ending::CATCH ? 0.45f : 0.65f);
        shrink(*_bobber, 0.1);
    }
    _main.finished([this, ending] {
        // Tidied up first, because a listener may start the next attempt from the signal, which a
        // later cleanup() would wipe out.
        cleanup();
        outcome_completed.emit(ending);
    });
}

void FishingPresentation::_add_return(double seconds, float arc) {
    const Vec3 start = _bobber->world_position(), end = _rod_tip ? _rod_tip->world_position() : start;
    const float height = std::max(CastingRules::ARC_HEIGHT * arc, 0.75f);
    _main.progress(
        seconds,
        [=, this](double part) {
            _bobber->set_world_position(on_arc(start, end, ease(Curve::CUBIC_OUT, part), height));
        },
        Curve::QUADRATIC_IN);
}

void FishingPresentation::cleanup() {
    _main.stop();
    _bite.stop();
    _rod_swing.stop();
    // The rod is straightened while it is still known; the references are dropped only after that.
    _tilt_rod(0);
    if (auto* rod = dynamic_cast<FishingRod*>(_rod.get())) rod->pull_toward({}, 0);
    _mode = VisualMode::NONE;
    _is_fighting = false;
    _pull = _wanted_pull = 0;
    _rod = _rod_tip = nullptr;
    _marker->set_visible(false);
    _marker->set_scale(Vec3(1));
    _valid_marker->set_visible(true);
    _invalid_marker->set_visible(false);
    _bobber->set_visible(false);
    _bobber->set_scale(Vec3(1));
    _bobber->set_rotation(Quat(1, 0, 0, 0));
    set_line_mode(LineMode::HIDDEN);
}
