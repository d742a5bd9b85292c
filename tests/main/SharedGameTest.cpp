#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/world/TestWorld.h"
#include "game/world/WaterRecoveryController.h"
#include "tests/network/TestGames.h"
#include "tests/network/TestIdentities.h"

namespace {

// Whole games, of which the first is open to the others.
struct WholeGames : TestGames {
    std::vector<Node*> mains;

    explicit WholeGames(int count) : TestGames(count) {
        for (size_t i = 0; i < size(); ++i) {
            TestIdentities::install((*this)[i], "player_identity", i);
            TestIdentities::install((*this)[i], "host_identity", TestIdentities::COUNT - 1 - i);
            mains.push_back(&(*this)[i].root().add((*this)[i].make_scene("main/main")));
        }
    }
    NetworkSession& session(size_t game) { return mains[game]->require<NetworkSession>(); }
    Player* avatar(size_t game, int peer) {
        return mains[game]->require<PlayerSpawnService>().get_avatar(peer);
    }
};

TEST(SharedGame, AGuestWhoFallsIntoTheWaterIsPutAshoreForEverybody) {
    WholeGames games(2);
    NetworkSession &host = games.session(0), &guest = games.session(1);
    ASSERT_TRUE(host.set_host_open(true));
    guest.disconnect_session();
    guest.server_trust_required.connect([&](const auto&...) { guest.resolve_server_trust(true); });
    guest.join_direct(games.address_for(1, host.get_host_port()));
    ASSERT_TRUE(games.run_until([&] { return guest.is_authenticated_peer(NetworkPeer::HOST); }));
    games.set_line({.loss = 0.02, .delay = 0.08});
    games.run(1);

    const auto& rescue = games.mains[1]->require<WaterRecoveryController>();
    const Vec3 land = games.avatar(0, 2)->world_position();
    games.avatar(0, 2)->place_at({.position = {0, 1, 60}});
    host.publish_authoritative_teleport(2);
    ASSERT_TRUE(games.run_until([&] { return rescue.is_recovery_active(); }, 5));
    games.run(0.5);
    EXPECT_TRUE(games.avatar(0, 2)->is_water_recovery_active());
    ASSERT_TRUE(games.run_until([&] { return !rescue.is_recovery_active(); }, 10));
    games.run(3);
    EXPECT_FALSE(rescue.is_recovery_active());
    EXPECT_FALSE(games.avatar(0, 2)->is_water_recovery_active());
    const Vec3 seen_there = games.avatar(0, 2)->world_position(),
               seen_here = games.avatar(1, 2)->world_position();
    EXPECT_LT(glm::distance(seen_there, seen_here), 0.1f);
    EXPECT_LT(glm::distance(seen_here, land), 40) << "still out at sea";
}

} // namespace
