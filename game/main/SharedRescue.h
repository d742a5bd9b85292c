#pragma once

#include "engine/core/Node.h"
#include "game/network/session/NetworkSession.h"
#include "game/world/SafeRespawnPoint.h"

class Player;
class PlayerSpawnService;
class WaterRecoveryController;

// Shows everybody who is being pulled out of the water. The host moves all avatars, so it is the host that
// puts its guests ashore.
class SharedRescue : public Node {
public:
    struct Collaborators {
        NetworkSession& session;
        PlayerSpawnService& avatars;
        WaterRecoveryController& recovery; // of this machine's player
        std::vector<SafeRespawnPoint*> safe_points{};
        Vec3 spawn_place{0, 0, 0}; // when there is no safe point
    };
    explicit SharedRescue(const Collaborators& collaborators);

private:
    void _on_water_recovery_starting();
    void _on_water_recovery_finished();
    void _on_local_respawn_completed(Vec3 entry_position);
    void _on_remote_recovery_requested(int peer_id, const Vec3& entry_position);
    void _on_remote_recovery_presentation_changed(const NetworkSession::RecoveryPresentation& shown);

    Collaborators _with;
    std::vector<Ref<SafeRespawnPoint>> _safe_points;
    std::string _local_recovery_attempt_id; // empty when nobody is rescued here
};
