#include "game/player/GuestSteering.h"

#include "engine/core/Instance.h"
#include "engine/physics/Physics.h"
#include "game/player/Player.h"
#include "game/player/PlayerLook.h"

namespace {

// Two for each record that may be missing.
constexpr int MOST_SILENT_TICKS = 2 * MovementInput::MOST_MISSED;

} // namespace

void GuestSteering::wait_for_news() {
    _spare_ticks = std::min(_spare_ticks + 1, float(MovementInput::LONGEST_SILENCE / Instance::TICK_SECONDS));
    // A copy in the water doesn't walk, and he may be ashore before the host hears of it.
    if (_catching_up > 0 && !_player.is_water_recovery_active()) --_catching_up;
    if (++_silent_ticks > MOST_SILENT_TICKS / 2) _catching_up = MOST_SILENT_TICKS;
    if (_silent_ticks > MOST_SILENT_TICKS) _input.axis = {0, 0};
    // A short step turns him a little more or less here than at his own. That is made good without a jerk.
    constexpr float PULL = 0.2f;
    if (_input.yaw) _look.set_yaw(_look.yaw() + PULL * float(angle_between(_look.yaw(), *_input.yaw)));
}

void GuestSteering::hear(const MovementInput& input) {
    constexpr int JUMP_PATIENCE = 15; // ticks
    if (input.sequence <= _input.sequence) return;
    _input = input;
    _catch_up();
    if (input.yaw && _catching_up > 0) _look.set_yaw(float(*input.yaw)); // he may have turned round unheard
    _silent_ticks = 0;
    if (glm::length(input.axis) > 1) _input.axis = glm::normalize(input.axis);
    const int64_t jump = input.jump ? input.jump_sequence.value_or(input.sequence) : 0;
    if (jump > _last_jump) {
        _last_jump = jump;
        _jump_patience = JUMP_PATIENCE;
    }
    _player.set_pose(input.pose);
}

// He has gone on meanwhile, no farther than his feet carry him, and not into the air.
void GuestSteering::_catch_up() {
    const float stride = _player.gait_speed({.sprint = true}) * float(Instance::TICK_SECONDS);
    const auto ticks_to = [&](const Vec3& place) { return glm::length(level(place - _heard_at)) / stride; };
    const Vec3 place = _input.position.value_or(_player.world_position());
    if (_catching_up > 0 && ticks_to(place) <= _spare_ticks &&
        _player.instance().physics().ray(place + UP, place - UP * 2.0f))
        _player.set_world_position(place);
    _spare_ticks = std::max(_spare_ticks - ticks_to(_player.world_position()), 0.0f);
    _heard_at = _player.world_position();
}

void GuestSteering::forget_silence() {
    _silent_ticks = _catching_up = 0;
    _spare_ticks = 0; // or he could go back at once
    _heard_at = _player.world_position();
}

void GuestSteering::rescue(const Transform& place) {
    const float spare_ticks = _spare_ticks;
    _player.place_at(place);
    _spare_ticks = spare_ticks;
    _catching_up = MOST_SILENT_TICKS;
}

bool GuestSteering::take_jump() {
    const bool jumps = _player.is_on_floor() && _jump_patience > 0;
    _jump_patience = jumps ? 0 : std::max(_jump_patience - 1, 0);
    return jumps;
}
