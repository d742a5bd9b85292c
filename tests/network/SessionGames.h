#pragma once

#include "engine/input/Input.h"
#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/save/PlayerDataRoot.h"
#include "tests/network/TestGames.h"

class Player;

// A store that keeps its file where that owner's file lies in the data folder.
template <class Store>
Store& make_store(Instance& instance, PlayerDataRoot& data_root, const char* owner) {
    Store& store = instance.root().add_new<Store>(owner);
    store.configure_storage(data_root.path_for(owner), data_root);
    return store;
}

// A game with everything that a session needs: an avatar on a flat world, a profile, keys and stores.
struct SessionGame {
    SessionGame(Instance& instance, const TestFolder& folder, size_t number);

    // What the player of this game was told, in order: "state 2", "Private game • UDP 7777", "error: …".
    std::vector<std::string> heard;
    std::vector<std::string> take_heard() { return std::exchange(heard, {}); }
    // Where this game sees somebody's avatar; far away when it sees none.
    Vec3 place_of(int peer_id) const;
    void hold(Key key, bool pressed = true) { instance.input().push(InputEvent::key_press(key, pressed)); }

    Instance& instance;
    PlayerDataRoot& data_root;
    PlayerIdentityStore& player_identity;
    HostIdentityStore& host_identity;
    NetworkProfilePreferences& profile;
    KnownPlayerStore& known_players;
    HostBanStore& host_bans;
    ServerTrustStore& server_trust;
    PlayerSpawnService& spawn_service;
    NetworkSession& session;
    Player* avatar = nullptr;
};

// Several games whose players meet in one session:
//
//     SessionGames games(3);
//     for (size_t i = 0; i < 3; ++i) games[i].instance.root().add_new<NetworkMailService>("mail", ...);
//     games.meet();                     // the first opens its game, the others join: peers 1, 2 and 3
//     EXPECT_EQ(games[2].session.get_player_count(), 3);
class SessionGames : public TestGames {
public:
    explicit SessionGames(int count);

    SessionGame& operator[](size_t index) { return *_games[index]; }
    // Also ends the game itself.
    void end(size_t index);

    // Forgets what everybody was told so far.
    void take_heard_by_all();

    void meet();
    void open_host();
    // Types the first game's address, trusts it, and waits for the outcome. False when it doesn't get in.
    bool join(size_t index) { return join(index, _games[0]->session.get_host_port()); }
    bool join(size_t index, int host_port);

private:
    std::vector<std::unique_ptr<SessionGame>> _games;
};
