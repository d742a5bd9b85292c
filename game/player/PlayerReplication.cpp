#include "game/player/PlayerReplication.h"

#include <algorithm>

#include "engine/core/Instance.h"
#include "engine/core/Node3D.h"
#include "game/player/Player.h"
#include "game/player/PlayerLook.h"

namespace {

// Then nothing is left to correct, unless something stands in the way.
constexpr int MOST_PULLS = 18;

} // namespace

// ---- In the game of its player

MovementInput PlayerReplication::capture(MovementInput now, bool may_jump) {
    _path.add(now.sequence, _player.world_position());
    // A late word from the water would take him back into it, and one after a leap both would change places.
    if (_has_leapt || (_player.is_water_recovery_active() && _ashore.empty())) now.position.reset();
    // Records get lost. So the next ones tell of the jump again, by the number of the first.
    constexpr int64_t TIMES_TOLD = 8;
    if (std::exchange(_has_jumped, false)) _last_jump = now.sequence;
    now.jump = may_jump && _last_jump > 0 && now.sequence < _last_jump + TIMES_TOLD;
    if (now.jump) now.jump_sequence = _last_jump;
    return now;
}

void PlayerReplication::compare(const MovementSnapshot& seen) {
    // The host's view is older than a rescue that runs here or has just put the avatar ashore.
    if (_player.is_water_recovery_active() || _player.instance().clock().seconds() < _rescue_expected_until)
        return;
    _correction = _path.error(seen.acknowledged_input, seen.position, _player.world_position());
    if (_correction) _has_leapt = false;
    // His path counts the pulls as if they had moved him.
    if (_correction && _pulls >= MOST_PULLS) _correction = seen.position - _player.world_position();
}

void PlayerReplication::correct() {
    constexpr float TOO_FAR = 2, CLOSE_ENOUGH = 0.05f, PULL = 0.18f;
    if (!_correction) return;
    const Vec3 way = *std::exchange(_correction, std::nullopt);
    const float distance = glm::length(way);
    const bool is_close = distance <= CLOSE_ENOUGH;
    _pulls = is_close || level(_player.velocity) != Vec3(0) ? 0 : _pulls + 1;
    if (is_close) return;
    const bool leaps = distance > TOO_FAR || _pulls > MOST_PULLS;
    const Vec3 step = way * (leaps ? 1 : PULL);
    _player.set_world_position(_player.world_position() + step);
    if (!leaps) return _path.shift(step);
    _has_leapt = true;
    _path.leap(_player.world_position());
    _player.end_interpolation();
}

void PlayerReplication::expect_rescue() {
    const double now = _player.instance().clock().seconds();
    if (now > _rescue_expected_until) _ashore.clear();
    _ashore.push_back(_player.world_position());
    _rescue_expected_until = now + MovementInput::LONGEST_SILENCE;
    _correction.reset();
}

// Of several that the host has yet to answer the older ones are then over.
bool PlayerReplication::_is_rescue(const MovementSnapshot& snapshot) {
    constexpr float SAME_PLACE = 0.5f;
    const auto answered = std::ranges::find_if(
        _ashore, [&](const Vec3& ashore) { return glm::distance(ashore, snapshot.position) < SAME_PLACE; });
    if (answered == _ashore.end()) return _ashore.clear(), false;
    _ashore.erase(_ashore.begin(), answered + 1);
    return true;
}

// ---- On all other machines

void PlayerReplication::aim(const MovementSnapshot& snapshot) {
    if (!_aim) _take_place(snapshot);
    _aim = snapshot;
    _player.set_pose(snapshot.pose);
}

void PlayerReplication::follow(double seconds) {
    constexpr double POSITION_RATE = 12, YAW_RATE = 14; // per second
    if (!_aim) return;
    const auto weight = [seconds](double rate) { return float(1 - std::exp(-rate * seconds)); };
    _player.set_world_position(glm::mix(_player.world_position(), _aim->position, weight(POSITION_RATE)));
    _player.velocity = _aim->velocity;
    const float yaw = _look.yaw();
    _look.set_yaw(yaw + float(angle_between(yaw, _aim->visual_yaw)) * weight(YAW_RATE));
}

void PlayerReplication::teleport(const MovementSnapshot& snapshot) {
    if (!_is_rescue(snapshot)) {
        _take_place(snapshot);
        _aim = snapshot;
    }
    _correction.reset();
    _path.leap(_player.world_position());
    if (_ashore.empty()) _rescue_expected_until = 0;
}

void PlayerReplication::_take_place(const MovementSnapshot& snapshot) {
    Transform place = _player.world_transform();
    place.position = snapshot.position;
    _player.place_at(place);
    _player.velocity = snapshot.velocity;
    _look.set_yaw(snapshot.visual_yaw);
    if (_look.visuals()) _look.visuals()->end_interpolation();
}
