#pragma once

#include <map>

#include "engine/core/Node3D.h"

class Player;

// Keeps one avatar for each player of the current game. Whoever looks for a player's avatar asks here.
class PlayerSpawnService : public Node {
public:
    static constexpr std::string_view AVATAR_SCENE = "player/player";

    void setup(Node3D& players_root, Player& local_player, const Transform& spawn_transform);

    // A new avatar stands in its place and does its work already.
    Signal<int, Player*> avatar_spawned;
    Signal<int> avatar_removed;

    // The avatar of this machine's player is now known by this id and by no other.
    void register_local_player(int peer_id);
    // The avatar of another player, made anew unless there is one. A host simulates it after what the player
    // sends (authoritative); a client moves it after what the host tells. Nothing for the local player.
    Player* spawn_remote_player(int peer_id, const Transform& transform,
                                bool authoritative_simulation = false);
    void remove_peer(int peer_id);
    void clear_remote_players();
    Player* get_avatar(int peer_id) const;
    void set_peer_presentation_visible(int peer_id, bool visible);

    // Where the so many-th player begins: on rings around the spawn point, 0 being the point itself.
    Transform get_spawn_transform_for_index(int index) const;
    // The first place from there on where nobody stands.
    Transform find_free_place(int index) const;

private:
    Ref<Node3D> _players_root;
    Ref<Player> _local_player;
    Transform _spawn_transform;
    std::map<int, Ref<Player>> _avatars;
    int _local_peer_id = 1;
};
