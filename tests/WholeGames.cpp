/*
 * Starts whole games side by side in one process and lets them meet over the network. The base
 * class makes the instances; _start() then fills each with identities, input and the main scene,
 * and keeps a WholeGame that refers into it. meet() opens the first game and sends the others
 * through join(), stepping all of them until each knows everybody.
 */
#include "tests/WholeGames.h"

#include <unistd.h>

#include "engine/input/Input.h"
#include "game/main/GameFlow.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/session/EndpointParser.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/TestWorld.h"
#include "tests/FirstStart.h"
#include "tests/network/TestIdentities.h"

WholeGame::WholeGame(Instance& its_instance, Node& its_main)
    : instance(its_instance), main(its_main), session(get<NetworkSession>()), player(get<Player>()) {}

Player* WholeGame::avatar(int peer_id) const { return get<PlayerSpawnService>().get_avatar(peer_id); }

bool WholeGame::sees(int peer_id, std::string_view part) const {
    bool is_seen = false;
    const auto look = [&](const Node3D& node) {
        is_seen |= node.name() == part && node.is_visible_in_tree();
    };
    // A player that this game doesn't show has no visible parts, so the answer stays false.
    if (const Player* found = avatar(peer_id)) found->for_each<Node3D>(look);
    return is_seen;
}

void WholeGame::spoil_saves(bool spoiled) const {
    // Only the writing step of files with "player_save" in their path fails. Calling it with false
    // puts in a hook that lets everything through again.
    instance.files().fails = [spoiled](Files::Step step, const Files::Path& file) {
        return spoiled && step == Files::Step::WRITE &&
               file.string().find("player_save") != std::string::npos;
    };
}

WholeGames::WholeGames(int count, Beginning beginning, size_t first)
    : TestGames(count, first), _games(size()), _beginning(beginning) {
    for (size_t i = 0; i < size(); ++i) _start(i);
}

void WholeGames::begin(size_t index) {
    TestGames::begin(index);
    _start(index);
}

void WholeGames::_start(size_t index) {
    Instance& instance = TestGames::operator[](index);
    TestIdentities::install(instance, "player_identity", first + index);
    // Host identities are taken from the end of the list and player identities from its start, to
    // keep them apart: with first 0, game 1 gets player identity 1 and host identity COUNT - 2.
    TestIdentities::install(instance, "host_identity", TestIdentities::COUNT - 1 - first - index);
    instance.input().load_action_file("input/actions.txt");
    if (_beginning != AT_FIRST_START) choose_data_folder(instance);
    // Kept out of the tree until its port is set. Each process gets a block of 40 ports by its id:
    // 1234 gives 10000 + 234 * 40 = 19360.
    std::unique_ptr<Node> made = instance.make_scene("main/main");
    // Other tests run beside this one, each with games of its own.
    made->require<NetworkSession>().first_host_port = 10000 + getpid() % 500 * 40;
    Node& main = instance.root().add(std::move(made));
    if (_beginning == PLAYING) main.require<GameFlow>().play_at_once();
    _games[index] = std::make_unique<WholeGame>(instance, main);
}

void WholeGames::end(size_t index) {
    // Goes before the instance, into which its references point.
    _games[index].reset();
    TestGames::end(index);
}

// A failed ASSERT leaves only this function; the test that called it goes on.
void WholeGames::meet() {
    ASSERT_TRUE(_games[0]->session.set_host_open(true));
    for (size_t i = 1; i < size(); ++i) join(i);
    // The count includes the game's own player, so with three games each has to reach 3.
    const auto knows_all = [&](const auto& game) { return game->session.get_player_count() == int(size()); };
    ASSERT_TRUE(run_until([&] { return std::ranges::all_of(_games, knows_all); }));
}

void WholeGames::join(size_t index) {
    NetworkSession& guest = _games[index]->session;
    // Lets a game that is already in a session join anew.
    guest.disconnect_session();
    run(0.3); // until the host has heard of it
    const NetworkSession& host = _games[host_index]->session;
    const std::string address = address_for(index, host.get_host_port());
    // So that he isn't asked.
    _games[index]->get<ServerTrustStore>().trust(EndpointParser::parse(address),
                                                 host.get_host_identity_fingerprint());
    ASSERT_TRUE(guest.join_direct(address));
    EXPECT_TRUE(run_until([&] { return guest.is_authenticated_peer(NetworkPeer::HOST); }, 15))
        << "game " << index;
}

void WholeGames::lead_to_shop(int peer_id) {
    const WholeGame& host = *_games[host_index];
    const FishingShopInteraction& shop = *host.get<TestWorld>().get_fishing_shop();
    // The host moves his own copy of the player first and then publishes it; the wait is for the
    // range check on the host's side.
    host.avatar(peer_id)->place_at({.position = shop.world_position()});
    host.session.publish_authoritative_teleport(peer_id);
    ASSERT_TRUE(run_until([&] { return shop.is_avatar_in_range(host.avatar(peer_id)); }));
}
