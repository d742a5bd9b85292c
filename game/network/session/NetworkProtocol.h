#pragma once

#include <array>

#include "engine/core/Entries.h"
#include "engine/network/NetworkPeer.h"
#include "game/network/session/ConnectionFailure.h"

// Something that not every installation can do. NetworkProtocol names them all; nobody else can make one.
class Capability {
public:
    constexpr operator std::string_view() const { return _id; } // as it travels
    bool is_in(const std::vector<std::string>& announced) const {
        return std::ranges::find(announced, _id) != announced.end();
    }
    bool operator==(const Capability&) const = default;

private:
    friend class NetworkProtocol;
    explicit constexpr Capability(std::string_view id) : _id(id) {}

    std::string_view _id;
};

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

    // What is announced when somebody joins, and asked for before anything is sent.
    static constexpr Capability MOVEMENT_CAPABILITY{"movement_v1"}, FISHING_CAPABILITY{"fishing_v1"};
    static constexpr Capability SALE_CAPABILITY{"sale_v1"}, SHOP_CAPABILITY{"shop_v1"};
    static constexpr Capability ART_SHOP_CAPABILITY{"art_shop_v1"}, ITEM_USE_CAPABILITY{"item_use_v1"};
    static constexpr Capability EQUIPMENT_CAPABILITY{"equipment_v1"};
    static constexpr Capability FISH_SHOWCASE_CAPABILITY{"fish_showcase_v1"};
    static constexpr Capability FISH_QUALITY_CAPABILITY{"fish_quality_v1"};
    static constexpr Capability SURFACE_DRAWING_CAPABILITY{"surface_drawing_v2"};
    static constexpr Capability QUICK_STROKES_CAPABILITY{"quick_strokes_v1"};
    static constexpr Capability WORLD_TIME_CAPABILITY{"world_time_v1"};
    static constexpr Capability WORLD_WEATHER_CAPABILITY{"world_weather_v1"};
    static constexpr Capability JOBS_CAPABILITY{"jobs_v1"}, CHAT_CAPABILITY{"chat_v1"};
    static constexpr Capability MAIL_CAPABILITY{"mail_v1"}, PROFILE_CAPABILITY{"profile_v1"};
    static constexpr Capability IDENTITY_CAPABILITY{"identity_v1"};

    static constexpr std::array CLIENT_CAPABILITIES{FISH_QUALITY_CAPABILITY, SURFACE_DRAWING_CAPABILITY,
                                                    WORLD_TIME_CAPABILITY, WORLD_WEATHER_CAPABILITY,
                                                    JOBS_CAPABILITY};
    static constexpr std::array SERVER_CAPABILITIES{MOVEMENT_CAPABILITY,     FISHING_CAPABILITY,
                                                    SALE_CAPABILITY,         SHOP_CAPABILITY,
                                                    ART_SHOP_CAPABILITY,     ITEM_USE_CAPABILITY,
                                                    EQUIPMENT_CAPABILITY,    FISH_SHOWCASE_CAPABILITY,
                                                    FISH_QUALITY_CAPABILITY, SURFACE_DRAWING_CAPABILITY,
                                                    WORLD_TIME_CAPABILITY,   WORLD_WEATHER_CAPABILITY,
                                                    JOBS_CAPABILITY,         CHAT_CAPABILITY,
                                                    MAIL_CAPABILITY,         PROFILE_CAPABILITY,
                                                    IDENTITY_CAPABILITY,     QUICK_STROKES_CAPABILITY};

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
    static std::string rejection_text(int64_t code) { return rejection(code).message; }
    static ConnectionFailure rejection(int64_t code);

    // The part of a signed profile that tells the look.
    static List appearance_fields(const Value& appearance);
    // A look in a record that travels: to the letter, also what only newer games know, but nothing beside
    // what its player signs.
    template <class Record>
    static void add_appearance(Entries<Record>& entries, const char* key, Dictionary Record::*member) {
        entries.add(
            key, [member](const Record& record) { return record.*member; },
            [member](Record& record, const Value& value, Integers) {
                return read_appearance(value, record.*member);
            });
    }

    // The peer that a message speaks of; 0 when it names none.
    static int read_peer_id(const Value& value);
    // The keys that travel as numbers. New ones only at the end; the hellos must never use new ones.
    static std::vector<std::string> known_keys();
    static bool is_capability(const std::string& id);
    // Those that can be capabilities, each once.
    static std::vector<std::string> sanitized_capabilities(const std::vector<std::string>& ids);
    // As they travel.
    template <class Capabilities>
    static constexpr std::vector<std::string> ids_of(const Capabilities& capabilities) {
        return {capabilities.begin(), capabilities.end()};
    }

private:
    static bool read_appearance(const Value& value, Dictionary& appearance);
};
