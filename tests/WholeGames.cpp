#include "tests/WholeGames.h"

#include "engine/input/Input.h"
#include "game/network/session/PlayerSpawnService.h"
#include "tests/network/TestIdentities.h"

Player* WholeGame::avatar(int peer_id) const { return get<PlayerSpawnService>().get_avatar(peer_id); }

WholeGames::WholeGames(int count) : TestGames(count), _games(size()) {
    for (size_t i = 0; i < size(); ++i) _start(i);
}

void WholeGames::begin(size_t index) {
    TestGames::begin(index);
    _start(index);
}

void WholeGames::_start(size_t index) {
    Instance& instance = TestGames::operator[](index);
    TestIdentities::install(instance, "player_identity", index);
    TestIdentities::install(instance, "host_identity", TestIdentities::COUNT - 1 - index);
    instance.input().load_action_file("input/actions.txt");
    Node& main = instance.root().add(instance.make_scene("main/main"));
    _games[index].reset(new WholeGame{instance, main});
}

void WholeGames::end(size_t index) {
    _games[index].reset();
    TestGames::end(index);
}

void WholeGames::meet() {
    NetworkSession& host = _games[0]->session;
    ASSERT_TRUE(host.set_host_open(true));
    for (size_t i = 1; i < size(); ++i) {
        NetworkSession& guest = _games[i]->session;
        guest.disconnect_session();
        guest.server_trust_required.connect([&guest](const auto&) { guest.resolve_server_trust(true); });
        ASSERT_TRUE(guest.join_direct(address_for(i, host.get_host_port())));
        ASSERT_TRUE(run_until([&] { return guest.is_authenticated_peer(NetworkPeer::HOST); }, 15))
            << "game " << i;
    }
    const auto knows_all = [&](const auto& game) { return game->session.get_player_count() == int(size()); };
    ASSERT_TRUE(run_until([&] { return std::ranges::all_of(_games, knows_all); }));
}
