/*
 * Tells the session when the local player's rescue begins and ends, and shows the rescues of
 * others on their avatars. When the local respawn is done, a host publishes its own teleport,
 * while a client sends its entry position to the host. For a guest, the host picks the place,
 * moves the avatar and publishes the teleport. One id ties the beginning and the end of a local
 * rescue together.
 */
#include "game/main/SharedRescue.h"

#include "engine/crypto/Crypto.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/world/WaterRecoveryController.h"

SharedRescue::SharedRescue(const Collaborators& collaborators) : _with(collaborators) {
    _safe_points.assign(_with.safe_points.begin(), _with.safe_points.end());
    _with.recovery.recovery_starting.connect(this, &SharedRescue::_on_water_recovery_starting);
    _with.recovery.recovery_finished.connect(this, &SharedRescue::_on_water_recovery_finished);
    _with.recovery.local_respawn_completed.connect(this, &SharedRescue::_on_local_respawn_completed);
    _with.session.remote_recovery_requested.connect(this, &SharedRescue::_on_remote_recovery_requested);
    _with.session.remote_recovery_presentation_changed.connect(
        this, &SharedRescue::_on_remote_recovery_presentation_changed);
}

void SharedRescue::_on_water_recovery_starting() {
    _local_recovery_attempt_id = Crypto::random_id("recovery");
    _with.session.request_recovery_presentation(true, _local_recovery_attempt_id);
}

void SharedRescue::_on_water_recovery_finished() {
    // With an empty id there is no rescue to end. The exchange clears the id while passing on the
    // old one, so a second finish sends nothing.
    if (_local_recovery_attempt_id.empty()) return;
    _with.session.request_recovery_presentation(false, std::exchange(_local_recovery_attempt_id, {}));
}

void SharedRescue::_on_local_respawn_completed(Vec3 entry_position) {
    if (_with.session.is_host())
        _with.session.publish_authoritative_teleport(_with.session.get_local_peer_id());
    else
        _with.session.request_safe_respawn(entry_position);
}

void SharedRescue::_on_remote_recovery_requested(int peer_id, const Vec3& entry_position) {
    Player* avatar = _with.avatars.get_avatar(peer_id);
    if (!avatar || !_with.session.is_host()) return;
    // Only the position is replaced, so the avatar keeps its facing. With the nearest point at
    // height 2 and an offset of 0.5, it is set down at height 2.5.
    Transform place = avatar->world_transform();
    place.position = SafeRespawnPoint::find_nearest(_safe_points, entry_position, _with.spawn_place) +
                     UP * _with.recovery.respawn_height_offset;
    avatar->rescue_to(place);
    // Only the peer id is passed, so the avatar must already stand at its new place.
    _with.session.publish_authoritative_teleport(peer_id);
}

void SharedRescue::_on_remote_recovery_presentation_changed(
    const NetworkSession::RecoveryPresentation& shown) {
    Player* avatar = _with.avatars.get_avatar(shown.peer_id);
    // This machine's own player is left out, as his rescue is run by WaterRecoveryController.
    if (!avatar || shown.peer_id == _with.session.get_local_peer_id()) return;
    avatar->set_water_recovery_active(shown.active);
    avatar->set_remote_recovery_presentation(shown.active);
}
