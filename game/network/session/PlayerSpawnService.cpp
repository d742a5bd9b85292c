/*
 * Keeps a map from peer ids to player avatars and finds places for them to stand. setup() hands
 * over the root node, the local avatar and the spawn point; without it nothing can be registered
 * or spawned. After that register_local_player() files the local avatar under its id, while
 * spawn_remote_player() and remove_peer() add and drop the others and tell listeners by signal.
 * find_free_place() looks at the same map to see who stands where.
 */
#include "game/network/session/PlayerSpawnService.h"

#include "engine/core/Instance.h"
#include "game/player/Player.h"

void PlayerSpawnService::setup(Node3D& players_root, Player& local_player, const Transform& spawn_transform) {
    _players_root = &players_root;
    _local_player = &local_player;
    _spawn_transform = spawn_transform;
}

void PlayerSpawnService::register_local_player(int peer_id) {
    if (!_local_player) return;
    // The avatar may still be filed under an earlier id. Without this it would be found under two.
    std::erase_if(_avatars, [&](const auto& avatar) { return avatar.second == _local_player; });
    _local_peer_id = peer_id;
    _avatars[peer_id] = _local_player;
    _local_player->set_name(format("Player_%d", peer_id));
    _local_player->set_local_control(true);
    _local_player->set_network_peer_id(peer_id);
}

Player* PlayerSpawnService::spawn_remote_player(int peer_id, const Transform& transform,
                                                bool authoritative_simulation) {
    if (peer_id <= 0 || peer_id == _local_peer_id || !_players_root) return nullptr;
    if (Player* known = get_avatar(peer_id)) return known;
    std::unique_ptr<Player> made = instance().make_scene<Player>(AVATAR_SCENE);
    made->set_name(format("Player_%d", peer_id));
    made->set_local_control(false);
    made->set_network_peer_id(peer_id);
    Player& avatar = _players_root->add(std::move(made));
    avatar.set_world_transform(transform);
    avatar.configure_network_remote(authoritative_simulation);
    _avatars[peer_id] = &avatar;
    // Sent last, so that a listener finds the avatar placed, configured and in the map.
    avatar_spawned.emit(peer_id, &avatar);
    return &avatar;
}

void PlayerSpawnService::remove_peer(int peer_id) {
    if (peer_id == _local_peer_id) return;
    if (Player* avatar = get_avatar(peer_id)) avatar->free();
    _avatars.erase(peer_id);
    avatar_removed.emit(peer_id);
}

void PlayerSpawnService::clear_remote_players() {
    // A copy, since remove_peer() erases from _avatars while this loop runs. The local player
    // stays because remove_peer() refuses his id.
    const std::map<int, Ref<Player>> avatars = _avatars;
    for (const auto& [peer_id, avatar] : avatars) remove_peer(peer_id);
}

Player* PlayerSpawnService::get_avatar(int peer_id) const {
    const auto found = _avatars.find(peer_id);
    return found == _avatars.end() ? nullptr : found->second.get();
}

void PlayerSpawnService::set_peer_presentation_visible(int peer_id, bool visible) {
    if (Player* avatar = get_avatar(peer_id)) avatar->set_remote_presentation_visible(visible);
}

Transform PlayerSpawnService::get_spawn_transform_for_index(int index) const {
    constexpr double GOLDEN_ANGLE = 2.3999632297, FIRST_RING = 1.4, RING_DISTANCE = 1.2;
    constexpr int PLACES_ON_RING = 8;
    Transform transform = _spawn_transform;
    if (index <= 0) return transform;
    // The division is one of integers, so eight indices share a ring: 1 to 8 give 0 and a radius
    // of 1.4, 9 to 16 give 1 and 2.6.
    const double angle = index * GOLDEN_ANGLE,
                 radius = FIRST_RING + (index - 1) / PLACES_ON_RING * RING_DISTANCE;
    transform.position += Vec3(std::cos(angle) * radius, 0, std::sin(angle) * radius);
    return transform;
}

Transform PlayerSpawnService::find_free_place(int index) const {
    constexpr float ROOM = 0.7f; // as wide as a player
    for (;; ++index) {
        const Transform place = get_spawn_transform_for_index(index);
        const auto stands_there = [&](const auto& avatar) {
            if (!avatar.second) return false;
            const Vec3 between = avatar.second->world_position() - place.position;
            // Height is left out, so somebody in the air above a place still takes it.
            return glm::length(Vec2(between.x, between.z)) < ROOM;
        };
        if (std::ranges::none_of(_avatars, stands_there)) return place;
    }
}
