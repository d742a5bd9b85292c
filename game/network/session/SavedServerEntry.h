#pragma once

#include "engine/core/Entries.h"
#include "game/network/session/ConnectionEndpoint.h"

// A server that the player has saved or joined lately, with what was last seen of it.
struct SavedServerEntry {
    enum class Kind { SAVED, RECENT };

    Kind kind = Kind::SAVED;
    std::string entry_id;     // 32 hex digits
    std::string display_name; // the player's own name for it, or what the server calls itself
    std::string route_kind = "DIRECT";
    std::string host, normalized_host;
    int64_t port = ConnectionEndpoint::DEFAULT_PORT;
    std::string normalized_endpoint; // two entries of one list never share it
    bool favorite = false;
    int64_t created_at_unix = 0, updated_at_unix = 0;
    int64_t last_success_at_unix = 0; // 0: never
    std::string last_result_code;     // "SUCCESS" or why the last try failed
    std::string last_observed_server_name;
    int64_t last_observed_protocol_version = 0, last_observed_player_count = 0, last_observed_max_players = 0;

    static void describe(Entries<SavedServerEntry>& entries);
    // What is sound in it replaces what stands here, but for the list that it belongs to.
    void read(const Value& stored);

    ConnectionEndpoint get_endpoint() const;
    void set_endpoint(const ConnectionEndpoint& endpoint);
};
