/*
 * Assembles the network session from the stores of profiles, identities and bans, and adds the
 * services that build on it. The avatars are set up before the session, which gets them as its
 * spawn service. set_up_screens, set_up_player_menu and set_up_words look up services added here,
 * so this has to run before them.
 */
#include "engine/core/Instance.h"
#include "game/main/SetUp.h"
#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/IdentityBackupService.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/players/NetworkProfileService.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAppearanceStore.h"
#include "game/save/PlayerDataRoot.h"
#include "game/world/TestWorld.h"

void set_up_session(const GameParts& game) {
    auto& profile = game.get<NetworkProfilePreferences>();
    auto& player_identity = game.get<PlayerIdentityStore>();
    // This store is added here, while the others are looked up and must exist already.
    auto& host_identity = game.add<HostIdentityStore>();
    auto& bans = game.get<HostBanStore>();
    auto& look = game.get<PlayerAppearanceStore>();

    game.avatars.setup(game.scene.require<Node3D>("Players"), game.player,
                       game.world.get_player_spawn_transform());
    game.session.setup({.profile = &profile,
                        .spawn_service = &game.avatars,
                        .player_identity = &player_identity,
                        .host_identity = &host_identity,
                        .known_players = &game.get<KnownPlayerStore>(),
                        .server_trust = &game.get<ServerTrustStore>(),
                        .host_bans = &bans});
    // The backups get the very identity stores the session works with, the player's and the
    // host's.
    game.add<IdentityBackupService>(game.get<PlayerDataRoot>(), player_identity, host_identity);
    game.add<NetworkProfileService>(game.session, profile, look, game.avatars);
    game.add<NetworkPlayerListService>({.session = game.session,
                                        .relationships = game.get<PlayerRelationshipStore>(),
                                        .host_bans = bans,
                                        .known_players = game.get<KnownPlayerStore>(),
                                        .spawn_service = game.avatars});
    // The same stored look goes to the local player and to the session. Changing one of these two
    // lines alone would let them start out with different looks.
    game.player.apply_appearance_snapshot(look.get_snapshot());
    game.session.set_local_appearance_snapshot(look.get_snapshot());
}
