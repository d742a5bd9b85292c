#include "tests/network/WholeGames.h"

#include "game/world/FishingShopInteraction.h"
#include "game/world/TestWorld.h"
#include "tests/network/TestIdentities.h"

WholeGames::WholeGames(int count) : TestGames(count) {
    for (size_t i = 0; i < size(); ++i) {
        Instance& game = (*this)[i];
        TestIdentities::install(game, "player_identity", i);
        TestIdentities::install(game, "host_identity", TestIdentities::COUNT - 1 - i);
        _mains.push_back(&game.root().add(game.make_scene("main/main")));
        _players.push_back(avatar(i, NetworkPeer::HOST));
        NetworkSession& guest = session(i);
        guest.server_trust_required.connect([&](const auto&...) { guest.resolve_server_trust(true); });
    }
}

bool WholeGames::sees(size_t game, int peer, std::string_view part) const {
    bool is_seen = false;
    if (const Player* found = avatar(game, peer))
        found->for_each<Node3D>(
            [&](const Node3D& node) { is_seen |= node.name() == part && node.is_visible_in_tree(); });
    return is_seen;
}

void WholeGames::meet() {
    ASSERT_TRUE(session(0).set_host_open(true));
    for (size_t i = 1; i < size(); ++i) join(i);
    run(0.5);
}

void WholeGames::join(size_t game) {
    NetworkSession& guest = session(game);
    guest.disconnect_session();
    run(0.3); // so that the host hears of it
    guest.join_direct(address_for(game, session(0).get_host_port()));
    ASSERT_TRUE(run_until([&] { return guest.is_authenticated_peer(NetworkPeer::HOST); }));
}

void WholeGames::lead_to_shop(int peer) {
    const FishingShopInteraction& shop = *get<TestWorld>(0).get_fishing_shop();
    avatar(0, peer)->place_at({.position = shop.world_position()});
    session(0).publish_authoritative_teleport(peer);
    ASSERT_TRUE(run_until([&] { return shop.is_avatar_in_range(avatar(0, peer)); }));
}

void WholeGames::spoil_saves(size_t game, bool spoiled) {
    (*this)[game].files().fails = [spoiled](Files::Step step, const Files::Path& file) {
        return spoiled && step == Files::Step::WRITE &&
               file.string().find("player_save") != std::string::npos;
    };
}
