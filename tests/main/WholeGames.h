/*
 * Starts whole games from their main scene on one test network and joins them into a shared
 * session. The constructor gives each game its identities before its scene is added; meet() then
 * opens the first game and lets the others join one after another. The lookups below go through
 * mains, so they need the scenes to be there.
 */
#pragma once

#include "engine/input/Input.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "tests/network/TestGames.h"
#include "tests/network/TestIdentities.h"

// Whole games as players start them, unseen. Each is alone until the others join the first.
struct WholeGames : TestGames {
    std::vector<Node*> mains;

    explicit WholeGames(int count) : TestGames(count) {
        for (size_t i = 0; i < size(); ++i) {
            TestIdentities::install((*this)[i], "player_identity", i);
            // Counted from the far end, so that players and hosts share no identity as long as
            // COUNT is at least twice the number of games.
            TestIdentities::install((*this)[i], "host_identity", TestIdentities::COUNT - 1 - i);
            (*this)[i].input().load_action_file("input/actions.txt");
            mains.push_back(&(*this)[i].root().add((*this)[i].make_scene("main/main")));
        }
    }
    bool meet() {
        NetworkSession& host = session(0);
        if (!host.set_host_open(true)) return false;
        for (size_t i = 1; i < size(); ++i) {
            NetworkSession& guest = session(i);
            guest.disconnect_session();
            // Connected before joining, since nobody is there to answer the question about trust.
            guest.server_trust_required.connect(
                [&guest](const auto&...) { guest.resolve_server_trust(true); });
            guest.join_direct(address_for(i, host.get_host_port()));
            if (!run_until([&] { return guest.is_authenticated_peer(NetworkPeer::HOST); })) return false;
        }
        return true;
    }

    NetworkSession& session(size_t game) { return mains[game]->require<NetworkSession>(); }
    // How a game sees a player; his own avatar without a number.
    Player* avatar(size_t game, int peer) {
        return mains[game]->require<PlayerSpawnService>().get_avatar(peer);
    }
    // avatar() may give null, and this doesn't ask, so the player must have been spawned.
    Player& player(size_t game) { return *avatar(game, session(game).get_local_peer_id()); }
};
