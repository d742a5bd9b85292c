/*
 * Checks which avatar belongs to which peer, and where newcomers are put. Island builds a scene
 * with the local player and a spawn place at (10, 2, 0) turned by a yaw of 1, and writes down each
 * avatar signal as text. The first test compares that list with its calls, the second the places
 * around the spawn.
 */
#include "game/network/session/PlayerSpawnService.h"

#include "game/GameClasses.h"
#include "game/player/Player.h"
#include "tests/TestGame.h"

namespace {

struct Island : TestGame {
    PlayerSpawnService& service;
    Player* local;
    std::vector<std::string> heard;

    Island() : service(root().add_new<PlayerSpawnService>("PlayerSpawnService")) {
        add_game_classes(instance.classes());
        local = &root().add(instance.make_scene<Player>(PlayerSpawnService::AVATAR_SCENE));
        service.setup(root().add_new<Node3D>("Players"), *local,
                      {.position = {10, 2, 0}, .rotation = yaw_rotation(1)});
        // A listener may look the avatar up by its peer at once, so the service has to know it
        // before it sends the signal.
        service.avatar_spawned.connect([this](int peer, Player* avatar) {
            heard.push_back(format("%s at %d", avatar->name(), int(avatar->world_position().x)));
            EXPECT_EQ(service.get_avatar(peer), avatar);
        });
        service.avatar_removed.connect([this](int peer) { heard.push_back(format("%d gone", peer)); });
    }
};

TEST(PlayerSpawnService, KeepsOneAvatarForEachPlayer) {
    Island island;
    PlayerSpawnService& service = island.service;
    service.register_local_player(5);
    // The second number replaces the first: 5 leads nowhere afterwards, and the avatar is renamed.
    service.register_local_player(1);
    EXPECT_EQ(service.get_avatar(5), nullptr);
    EXPECT_EQ(service.get_avatar(1), island.local);
    EXPECT_EQ(island.local->name(), "Player_1");
    for (const int nobody : {1, 0, -3}) EXPECT_EQ(service.spawn_remote_player(nobody, {}), nullptr) << nobody;

    Player* guest = service.spawn_remote_player(2, {.position = {7, 0, 0}});
    ASSERT_TRUE(guest);
    EXPECT_FALSE(guest->is_local_control_enabled());
    // A known peer gets his old avatar back, still at x 7 and not 9, and no second signal is sent.
    EXPECT_EQ(service.spawn_remote_player(2, {.position = {9, 0, 0}}), guest);
    EXPECT_EQ(guest->world_position().x, 7);
    service.spawn_remote_player(3, {});
    // The local avatar stays and nothing is heard of it, while 9, who never had an avatar, is
    // still reported gone.
    service.remove_peer(1);
    service.remove_peer(9);
    service.remove_peer(2);
    service.clear_remote_players();
    island.step();
    EXPECT_EQ(island.heard,
              (std::vector<std::string>{"Player_2 at 7", "Player_3 at 0", "9 gone", "2 gone", "3 gone"}));
    EXPECT_EQ(service.get_avatar(1), island.local);
    EXPECT_EQ(service.get_avatar(2), nullptr);
}

TEST(PlayerSpawnService, PlacesNewcomersOnRings) {
    Island island;
    struct Case {
        int index;
        double x, z;
    };
    // Eight places make a ring: 1 to 8 lie 1.4 from the spawn, 9 begins the ring at 2.6 and 17 the
    // one at 3.8. A negative index counts as 0, the middle.
    for (const Case& each : std::initializer_list<Case>{{-3, 0, 0},
                                                        {0, 0, 0},
                                                        {1, -1.0323, 0.9457},
                                                        {8, 1.3150, 0.4803},
                                                        {9, -2.4033, 0.9920},
                                                        {17, -3.7968, 0.1570}}) {
        const Transform place = island.service.get_spawn_transform_for_index(each.index);
        EXPECT_NEAR(place.position.x, 10 + each.x, 1e-4) << each.index;
        EXPECT_NEAR(place.position.z, each.z, 1e-4) << each.index;
        EXPECT_EQ(place.position.y, 2) << each.index;
        EXPECT_NEAR(yaw_of(place.rotation), 1, 1e-5) << each.index;
    }

    // Nobody begins where somebody stands, on whatever way he came there.
    const auto place = [&](int index) { return island.service.get_spawn_transform_for_index(index); };
    island.local->set_world_transform(place(2));
    Transform beside = place(1);
    beside.position += Vec3(0.2f, 1, 0);
    island.service.register_local_player(1);
    island.service.spawn_remote_player(2, beside);
    EXPECT_EQ(island.service.find_free_place(0).position, place(0).position);
    // The guest is 0.2 aside and 1 above place 1 and still occupies it, and the local player has
    // place 2, so the search goes on to 3.
    EXPECT_EQ(island.service.find_free_place(1).position, place(3).position);
}

} // namespace
