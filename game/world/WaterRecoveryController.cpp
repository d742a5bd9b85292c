/*
 * Leads a sunk player from IDLE through BOBBING, FADING_OUT and FADING_IN back to IDLE. A
 * trigger's signal or _look_for_sunk_player starts a rescue, on_frame bobs him and asks for black,
 * and _fade_completed moves him ashore and later ends it. Nothing happens before setup has been
 * called and recovery enabled. Each fade carries the number in _generation, which goes up when a
 * rescue begins or is broken off, so that late answers to an old fade are ignored.
 */
#include "game/world/WaterRecoveryController.h"

#include "engine/interface/ScreenFade.h"
#include "game/player/Player.h"
#include "game/world/PlayerWaterTrigger.h"

namespace {
// Movement and camera input are held and released under this one name, so both sides must use the
// same.
constexpr std::string_view HOLD = "water_recovery";
}

void WaterRecoveryController::describe(Fields& fields) {
    Node::describe(fields);
    fields.add("water_center_offset", &WaterRecoveryController::water_center_offset);
    fields.add("bob_amplitude", &WaterRecoveryController::bob_amplitude);
    fields.add("bob_speed", &WaterRecoveryController::bob_speed);
    fields.add("pre_fade_bob_duration", &WaterRecoveryController::pre_fade_bob_duration);
    fields.add("respawn_height_offset", &WaterRecoveryController::respawn_height_offset);
}

void WaterRecoveryController::setup(Player& player, std::function<void(bool)> pause_fishing,
                                    ScreenFade& screen_fade,
                                    const std::vector<PlayerWaterTrigger*>& water_triggers,
                                    const std::vector<SafeRespawnPoint*>& safe_points) {
    _player = &player;
    _pause_fishing = std::move(pause_fishing);
    _screen_fade = &screen_fade;
    _water_triggers.assign(water_triggers.begin(), water_triggers.end());
    _safe_points.assign(safe_points.begin(), safe_points.end());
    _fallback = player.world_transform();
    for (const Ref<PlayerWaterTrigger>& trigger : _water_triggers)
        if (trigger) trigger->recovery_requested.connect(this, &WaterRecoveryController::_begin);
    screen_fade.transition_completed.connect(this, &WaterRecoveryController::_fade_completed);
}

void WaterRecoveryController::set_recovery_enabled(bool enabled) {
    _is_enabled = enabled;
    // With no rescue under way there is nothing to undo. When switching off, the search leads
    // nowhere, because _begin refuses while disabled.
    if (enabled || _state == RecoveryState::IDLE) return _look_for_sunk_player();
    // The title would go dark.
    ++_generation;
    // The number has gone up already, so whatever the reset may report counts as out of date.
    _screen_fade->reset_immediately();
    // While fading in he is ashore already, and a second respawn would pull him back from where he
    // stands.
    if (_state != RecoveryState::FADING_IN) _respawn();
    _finish();
}

void WaterRecoveryController::_look_for_sunk_player() {
    // The first trigger that finds him sunk wins, so the order given to setup decides whose
    // surface he bobs on.
    for (const Ref<PlayerWaterTrigger>& trigger : _water_triggers)
        if (_player && trigger && trigger->has_sunk(*_player))
            return _begin(*_player, trigger->get_surface_height());
}

void WaterRecoveryController::_begin(Player& player, float surface_height) {
    // One rescue at a time, and only for the player given to setup: another player's sinking, or a
    // second signal during a rescue, changes nothing.
    if (!_is_enabled || _state != RecoveryState::IDLE || _player != &player) return;
    // Listeners still see is_recovery_active() as false here.
    recovery_starting.emit();
    ++_generation;
    // Taken before he is lifted to the surface: the nearest safe point is sought from here, and
    // his rotation on land comes from here too.
    _entry = player.world_transform();
    if (_pause_fishing) _pause_fishing(true);
    player.prepare_for_water_recovery();
    player.hold_movement(HOLD);
    player.hold_camera_input(HOLD);
    player.set_water_recovery_active(true);
    _bob_base = _entry.position;
    // Puts the middle of his body at the surface plus the offset. With the surface at 2, no offset
    // and a body centre 0.9 up, he stands at 1.1.
    _bob_base.y = surface_height + water_center_offset - player.get_body_center_height();
    player.set_world_position(_bob_base);
    _elapsed = 0;
    _state = RecoveryState::BOBBING;
}

void WaterRecoveryController::on_frame(double seconds) {
    if (_state != RecoveryState::BOBBING || !_player) return;
    _elapsed += seconds;
    // Counted from the fixed base and not from his last place, so errors don't add up. The sine
    // starts at 0, so he doesn't jump at first.
    _player->set_world_position(_bob_base +
                                UP * float(std::sin(_elapsed * bob_speed * 2 * PI)) * bob_amplitude);
    if (_elapsed < pre_fade_bob_duration) return;
    // The state changes before the fade is asked for, so that even an answer given at once finds
    // the state it needs. The same goes for fading back in.
    _state = RecoveryState::FADING_OUT;
    if (_screen_fade) _screen_fade->fade_to_black(_generation);
}

void WaterRecoveryController::_fade_completed(int64_t generation, bool faded_to_black) {
    if (generation != _generation || !_player) return;
    if (faded_to_black && _state == RecoveryState::FADING_OUT) {
        _respawn();
        _state = RecoveryState::FADING_IN;
        _screen_fade->fade_from_black(_generation);
    } else if (!faded_to_black && _state == RecoveryState::FADING_IN) {
        _finish();
    }
}

void WaterRecoveryController::_respawn() {
    Transform place = _entry;
    // Only the position is replaced; the rest of the transform stays as it was on entering the
    // water.
    place.position = SafeRespawnPoint::find_nearest(_safe_points, _entry.position, _fallback.position) +
                     UP * respawn_height_offset;
    _player->rescue_to(place);
    _player->restore_gameplay_orientation_after_recovery();
    local_respawn_completed.emit(_entry.position);
}

void WaterRecoveryController::_give_back_controls() {
    _player->restore_gameplay_orientation_after_recovery();
    _player->set_water_recovery_active(false);
    _player->release_movement(HOLD);
    _player->release_camera_input(HOLD);
}

void WaterRecoveryController::_finish() {
    _give_back_controls();
    if (_pause_fishing) _pause_fishing(false);
    // IDLE has to come before the signal and the search, since _begin accepts nothing else. If he
    // is still in the water, the next rescue starts right here.
    _state = RecoveryState::IDLE;
    _elapsed = 0;
    recovery_finished.emit();
    _look_for_sunk_player();
}

// Leaving breaks off a rescue without moving him ashore or sending signals. He gets his controls
// back only if he is still in the tree himself.
void WaterRecoveryController::on_leave() {
    ++_generation;
    if (_screen_fade) _screen_fade->reset_immediately();
    if (_player && _player->is_in_tree()) _give_back_controls();
    _state = RecoveryState::IDLE;
}
