#pragma once

#include <array>

#include "engine/core/Value.h"
#include "engine/network/NetworkPeer.h"

// What two installations must agree on before they can play together.
class NetworkProtocol {
public:
    static constexpr int PROTOCOL_VERSION = 3;
    static constexpr std::string_view GAME_BUILD = "prealpha", SERVER_NAME = "Kelpmoor";

    // In characters; that of the key in bytes.
    static constexpr size_t MAX_DISPLAY_NAME_LENGTH = 24, MAX_PROFILE_ID_LENGTH = 96, MAX_NONCE_LENGTH = 96;
    static constexpr size_t MAX_PUBLIC_KEY_LENGTH = 8192;
    static constexpr size_t MAX_CAPABILITIES = 32, MAX_CAPABILITY_LENGTH = 64;

    // Whatever needs no channel of its own goes on the first, which is 0.
    static constexpr Channel MOVEMENT_INPUT_CHANNEL{1, UNRELIABLE}, MOVEMENT_SNAPSHOT_CHANNEL{2, UNRELIABLE};
    static constexpr Channel FISHING_INPUT_CHANNEL{3, UNRELIABLE}, FISHING_SNAPSHOT_CHANNEL{4, UNRELIABLE};
    static constexpr Channel SALE_RELIABLE_CHANNEL{5}, SHOP_RELIABLE_CHANNEL{6}, ITEM_RELIABLE_CHANNEL{7};
    static constexpr Channel CHAT_RELIABLE_CHANNEL{8}, MAIL_RELIABLE_CHANNEL{9};

    // What an installation can do: announced when it joins, and asked for before anything is sent.
    static constexpr std::string_view SURFACE_DRAWING_CAPABILITY = "surface_drawing_v2";
    static constexpr std::string_view ART_SHOP_CAPABILITY = "art_shop_v1";
    static constexpr std::string_view WORLD_TIME_CAPABILITY = "world_time_v1";
    static constexpr std::string_view WORLD_WEATHER_CAPABILITY = "world_weather_v1";
    static constexpr std::string_view FISH_QUALITY_CAPABILITY = "fish_quality_v1";
    static constexpr std::string_view JOBS_CAPABILITY = "jobs_v1";

    static constexpr std::array CLIENT_CAPABILITIES{FISH_QUALITY_CAPABILITY, SURFACE_DRAWING_CAPABILITY,
                                                    WORLD_TIME_CAPABILITY, WORLD_WEATHER_CAPABILITY,
                                                    JOBS_CAPABILITY};
    static constexpr std::array<std::string_view, 17> SERVER_CAPABILITIES{
        "movement_v1",   "fishing_v1",       "sale_v1",          "shop_v1",         "art_shop_v1",
        "item_use_v1",   "equipment_v1",     "fish_showcase_v1", "fish_quality_v1", "surface_drawing_v2",
        "world_time_v1", "world_weather_v1", "jobs_v1",          "chat_v1",         "mail_v1",
        "profile_v1",    "identity_v1"};

    // Why a host turns a client away. Only the number travels.
    enum RejectionCode {
        NONE,
        MALFORMED_HANDSHAKE,
        PROTOCOL_MISMATCH,
        SERVER_FULL,
        DUPLICATE_PROFILE,
        DUPLICATE_IDENTITY,
        INVALID_IDENTITY_PROOF,
        AUTHENTICATION_TIMEOUT,
        SERVER_SHUTTING_DOWN,
        UNSUPPORTED_CLIENT,
        BANNED,
    };
    static std::string rejection_text(int64_t code);

    // ---- The three hellos

    static Dictionary make_identity_hello(const std::string& public_key, const std::string& fingerprint,
                                          const std::string& client_nonce, const std::string& attempt_id);
    static bool validate_identity_hello(const Value& data);

    // The player signs client_profile_fields() of it and sets "identity_signature".
    static Dictionary make_client_hello(const std::string& profile_id, const std::string& display_name,
                                        const std::string& client_nonce,
                                        const Dictionary& cosmetic_snapshot = {},
                                        const std::string& identity_fingerprint = {},
                                        const Bytes& identity_signature = {});
    // Empty when it is valid, else what is wrong with it.
    static std::string validate_client_hello(const Value& data);
    static List client_profile_fields(const Value& data);
    // The part of a signed profile that tells the look.
    static List appearance_fields(const Value& appearance);

    static Dictionary make_server_hello(bool accepted, RejectionCode rejection_code,
                                        const std::string& session_id, int assigned_peer_id, int player_count,
                                        int max_players);

    // The peer that a message speaks of; 0 when it names none.
    static int read_peer_id(const Value& value);
    // The keys that travel as numbers. New ones only at the end; the hellos must never use new ones.
    static std::vector<std::string> known_keys();
    // The texts of a list that can be capabilities, each once.
    static std::vector<std::string> sanitized_capabilities(const Value& list);
    // As they travel.
    template <class Range>
    static List capability_list(const Range& ids) {
        return List(ids.begin(), ids.end());
    }
};
