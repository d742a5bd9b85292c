/*
 * Prepares the rescue from the water, for the local player through WaterRecoveryController and for
 * the others through SharedRescue. Both get the same safe points.
 */
#include "game/fishing/FishingSpot.h"
#include "game/main/SetUp.h"
#include "game/main/SharedRescue.h"
#include "game/network/fishing/NetworkFishingService.h"
#include "game/ui/hud/GameUI.h"
#include "game/world/TestWorld.h"
#include "game/world/WaterRecoveryController.h"

void set_up_rescue(const GameParts& game) {
    auto& recovery = game.get<WaterRecoveryController>();
    auto& fishing = game.get<NetworkFishingService>();
    // One callback serves both ends of a rescue: true begins the pause at the fishing spot, false
    // ends it.
    const auto pause_fishing = [&spot = game.fishing_spot](bool is_rescued) {
        is_rescued ? spot.begin_water_recovery() : spot.end_water_recovery();
    };
    recovery.setup(game.player, pause_fishing, game.ui.get_screen_fade(),
                   game.world.get_player_water_triggers(), game.world.get_safe_respawn_points());
    recovery.recovery_starting.connect(&game.ui, &GameUI::close_screens);
    // Connected before SharedRescue is added, whose constructor listens to the same signal, so the
    // guest's fishing is cancelled before he is moved ashore.
    game.session.remote_recovery_requested.connect(&fishing, [&fishing](int peer, const Vec3&) {
        fishing.cancel_peer_attempt(peer, NetworkFishingProtocol::ENDED);
    });
    game.add<SharedRescue>({.session = game.session,
                            .avatars = game.avatars,
                            .recovery = recovery,
                            .safe_points = game.world.get_safe_respawn_points(),
                            .spawn_place = game.world.get_player_spawn_transform().position});
}
