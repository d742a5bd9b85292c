#pragma once

#include "engine/core/Entries.h"
#include "game/network/session/NetworkProtocol.h"

// What a player who comes in and his host tell each other, in this order. SessionHandshake knows the whole
// way.

struct IdentityHello {
    int64_t protocol_version = NetworkProtocol::PROTOCOL_VERSION;
    std::string public_key, fingerprint, client_nonce, attempt_id;
    std::vector<std::string> capability_flags =
        NetworkProtocol::ids_of(std::array{NetworkProtocol::IDENTITY_CAPABILITY});

    static void describe(Entries<IdentityHello>& entries);
};

struct ServerIdentityProof {
    int64_t peer_id = 0;
    std::string attempt_id, client_nonce, client_fingerprint, client_public_key;
    std::string server_nonce, server_fingerprint, session_id;
    int64_t generation = 0, expires_at_msec = 0;
    std::string server_public_key{};
    Bytes server_signature{};

    static void describe(Entries<ServerIdentityProof>& entries);
    // What both sides sign, so that neither proof is good for another connection.
    List signed_fields() const;
};

struct ClientIdentityProof {
    std::string attempt_id, session_id, client_fingerprint;
    Bytes client_signature;

    static void describe(Entries<ClientIdentityProof>& entries);
};

struct ClientHello {
    int64_t protocol_version = NetworkProtocol::PROTOCOL_VERSION;
    std::string game_build{NetworkProtocol::GAME_BUILD};
    std::string local_profile_id, display_name, client_nonce;
    std::vector<std::string> capability_flags = NetworkProtocol::ids_of(NetworkProtocol::CLIENT_CAPABILITIES);
    Dictionary cosmetic_snapshot{};
    std::string identity_fingerprint{};
    Bytes identity_signature{};

    static void describe(Entries<ClientHello>& entries);
    static constexpr std::string_view SIGNED_AS = "handshake_client_profile";
    List signed_fields() const;
    bool is_signed_by(const std::string& public_pem) const;
    // What proves to others later that name and look are the player's own choice.
    Dictionary authorization() const;
};

// Ends the conversation, for good or for ill.
struct ServerHello {
    // Without these it is no answer.
    std::optional<bool> accepted{};
    std::optional<int64_t> rejection_code{}, protocol_version{};
    std::string session_id{};
    int assigned_peer_id = 0;
    std::string server_display_name{};
    int player_count = 1, max_players = 8; // unless it says otherwise
    std::vector<std::string> capability_flags{};

    static void describe(Entries<ServerHello>& entries);
};

// How a host tells of a player who is there.
struct SpawnEntry {
    int peer_id = 0;
    std::string profile_id, display_name;
    std::vector<double> position; // three numbers, or he is nowhere yet
    float yaw = 0;
    Dictionary appearance{};
    std::string identity_fingerprint{}, identity_public_key{};
    // What proves it: a signed hello, or a signed change of his profile.
    Dictionary profile_authorization{};
    std::vector<std::string> capability_flags{};

    static void describe(Entries<SpawnEntry>& entries);
    // Whether name and look are what that player has signed.
    bool is_authentic() const;
};
