#include "tests/network/SessionGames.h"

#include "engine/physics/CollisionShape.h"
#include "engine/physics/StaticBody.h"
#include "game/player/Player.h"
#include "tests/network/TestIdentities.h"

namespace {

PlayerDataRoot& make_data_root(Instance& instance, const TestFolder& folder) {
    auto& root = instance.root().add_new<PlayerDataRoot>("PlayerDataRoot");
    if (!root.resolve()) root.select_new_root(folder / "data");
    return root;
}

template <class Identity>
Identity& make_identity(Instance& instance, const char* prefix, size_t number) {
    TestIdentities::install(instance, prefix, number);
    return instance.root().add_new<Identity>(prefix);
}

} // namespace

SessionGame::SessionGame(Instance& instance, const TestFolder& folder, size_t number)
    : instance(instance), data_root(make_data_root(instance, folder)),
      player_identity(make_identity<PlayerIdentityStore>(instance, "player_identity", number)),
      host_identity(
          make_identity<HostIdentityStore>(instance, "host_identity", TestIdentities::COUNT - 1 - number)),
      profile(make_store<NetworkProfilePreferences>(instance, data_root, "network_profile")),
      known_players(make_store<KnownPlayerStore>(instance, data_root, "known_players")),
      host_bans(make_store<HostBanStore>(instance, data_root, "host_bans")),
      server_trust(make_store<ServerTrustStore>(instance, data_root, "server_trust")),
      spawn_service(instance.root().add_new<PlayerSpawnService>("PlayerSpawnService")),
      session(instance.root().add_new<NetworkSession>("NetworkSession")) {
    auto& ground = instance.root().add_new<StaticBody>("Ground");
    ground.set_position({0, -1, 0});
    ground.add_new<CollisionShape>("Shape").set_shape(Shape::box({200, 2, 200}));
    instance.input().load_action_file("input/actions.txt");

    auto& players = instance.root().add_new<Node3D>("Players");
    avatar = &instance.root().add(instance.make_scene<Player>(PlayerSpawnService::AVATAR_SCENE));
    avatar->set_movement_enabled(true);
    spawn_service.setup(players, *avatar, {});
    session.setup({.profile = &profile,
                   .spawn_service = &spawn_service,
                   .player_identity = &player_identity,
                   .host_identity = &host_identity,
                   .known_players = &known_players,
                   .server_trust = &server_trust,
                   .host_bans = &host_bans});
    profile.set_display_name(format("Player %d", number + 1));

    session.state_changed.connect(
        [this](NetworkSession::State state) { heard.push_back(format("state %d", int(state))); });
    session.status_message_changed.connect([this](const std::string& message) { heard.push_back(message); });
    session.connection_error.connect(
        [this](const ConnectionFailure& failure) { heard.push_back("error: " + failure.message); });
}

Vec3 SessionGame::place_of(int peer_id) const {
    const Player* found = spawn_service.get_avatar(peer_id);
    return found ? found->world_position() : Vec3(1e9f);
}

SessionGames::SessionGames(int count) : TestGames(count) {
    for (size_t i = 0; i < size(); ++i)
        _games.push_back(std::make_unique<SessionGame>(TestGames::operator[](i), folder(i), i));
}

void SessionGames::end(size_t index) {
    TestGames::end(index);
    _games[index].reset();
}

void SessionGames::take_heard_by_all() {
    for (const auto& game : _games)
        if (game) game->heard.clear();
}

void SessionGames::open_host() {
    constexpr int MOST_TRIES = 1000; // tests run side by side
    ASSERT_TRUE(_games[0]->session.start_private_host(20000, MOST_TRIES));
    ASSERT_TRUE(_games[0]->session.set_host_open(true));
}

bool SessionGames::join(size_t index, int host_port) {
    NetworkSession& session = _games[index]->session;
    const Connection trust =
        session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    session.join_direct(address_for(index, host_port));
    run_until(
        [&] { return session.is_joined_client() || session.state == NetworkSession::CONNECTION_FAILED; }, 15);
    Connection(trust).disconnect();
    // The host's list of players follows at once.
    return session.is_joined_client() &&
           run_until([&] { return session.is_authenticated_peer(NetworkPeer::HOST); });
}

void SessionGames::meet() {
    open_host();
    for (size_t i = 1; i < size(); ++i) ASSERT_TRUE(join(i)) << "game " << i;
    const auto knows_all = [&](const auto& game) { return game->session.get_player_count() == int(size()); };
    ASSERT_TRUE(run_until([&] { return std::ranges::all_of(_games, knows_all); }));
}
