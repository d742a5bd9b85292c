#pragma once

#include <cstdint>
#include <string>

// One row of the list of players.
struct PlayerListEntry {
    int peer_id = 0;
    std::string full_fingerprint, compact_fingerprint, display_name;
    bool is_host = false, is_local_player = false;
    std::string continuity_state; // whether this player has met the other before
    int ping_to_host_ms = -1;     // -1: not measured here
    bool muted = false, blocked = false;
    bool can_kick = false, can_ban = false;
};
