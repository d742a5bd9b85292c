/*
 * Keeps the rules by which both sides read what travels: the words for a refusal, looks, peer ids,
 * capabilities and the list of known keys. The readers take values from the other side and answer
 * bad ones with false, 0 or a shorter list. The order of the look's fields and of the keys is part
 * of the agreement, so a change there parts old and new installations.
 */
#include "game/network/session/NetworkProtocol.h"

#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "game/player/CharacterCustomizationCatalog.h"

ConnectionFailure NetworkProtocol::rejection(int64_t code) {
    // The number comes from the other side. One without a case here, such as MALFORMED_HANDSHAKE
    // or one from a newer host, gets the general text at the end.
    switch (code) {
    case PROTOCOL_MISMATCH:
        return {"The server uses a different network protocol.", ConnectionFailure::PROTOCOL_MISMATCH};
    case SERVER_FULL:
        return {"The server is full.", ConnectionFailure::SERVER_FULL};
    case DUPLICATE_PROFILE:
        return "This legacy local profile is already connected.";
    case DUPLICATE_IDENTITY:
        return "This player identity is already connected.";
    case INVALID_IDENTITY_PROOF:
        return {"Player identity authentication failed.", ConnectionFailure::UNREACHABLE};
    case AUTHENTICATION_TIMEOUT:
        return "The server did not finish authentication.";
    case SERVER_SHUTTING_DOWN:
        return "The server is shutting down.";
    case UNSUPPORTED_CLIENT:
        return "This game build is not supported by the server.";
    case BANNED:
        return "You are not permitted to join this server.";
    default:
        return "The server rejected the connection.";
    }
}

List NetworkProtocol::appearance_fields(const Value& appearance) {
    // Each category gives one field, in the order of CATEGORY_IDS, and a missing part gives an
    // empty text. Were it left out, the later fields would move up and the signature would no
    // longer fit.
    List fields;
    for (const std::string_view category : CharacterCustomizationCatalog::CATEGORY_IDS) {
        if (category == CharacterCustomizationCatalog::SCALE_CATEGORY_ID)
            fields.push_back(CharacterCustomizationCatalog::character_scale_percent(appearance[category]));
        else
            fields.push_back(appearance[category].is_null() ? "" : Json::text_of(appearance[category]));
    }
    return fields;
}

bool NetworkProtocol::read_appearance(const Value& value, Dictionary& appearance) {
    constexpr size_t MOST_LENGTH = 64;
    // Emptied first and filled part by part, so after a false it may hold half a look and mustn't
    // be used.
    appearance = {};
    for (const std::string_view category : CharacterCustomizationCatalog::CATEGORY_IDS) {
        const Value& part = value[category];
        // A text may have up to 64 characters and may be empty; anything else must be a number or
        // missing. A list as a part refuses the whole look.
        if (part.to_text() ? !Text::has_length(part, 0, MOST_LENGTH) : !part.is_null() && !part.to_number())
            return false;
        if (!part.is_null()) appearance.set(category, part);
    }
    // A value that is no dictionary is refused here, even if none of its parts was.
    return value.to_dictionary();
}

int NetworkProtocol::read_peer_id(const Value& value) {
    // The range is checked before the cast: 4294967297 would otherwise be cut to 1 and name
    // another peer.
    const int64_t id = value.to_integer().value_or(0);
    return id > 0 && id <= INT32_MAX ? int(id) : 0;
}

std::vector<std::string> NetworkProtocol::known_keys() {
    // A new key goes after "cells" even when it belongs to an earlier group, as one put in between
    // would shift the numbers of all that follow.
    return {// What travels all the time
            "peer_id", "acknowledged_input", "position", "velocity", "visual_yaw", "grounded", "sitting",
            "sequence", "axis", "camera_yaw", "jump", "sprint", "sneak", "slow_walk",
            // Joining
            "protocol_version", "public_key", "fingerprint", "client_nonce", "attempt_id", "capability_flags",
            "client_fingerprint", "client_public_key", "server_nonce", "server_fingerprint", "session_id",
            "generation", "expires_at_msec", "server_public_key", "server_signature", "client_signature",
            "game_build", "local_profile_id", "display_name", "cosmetic_snapshot", "identity_fingerprint",
            "identity_signature", "accepted", "rejection_code", "assigned_peer_id", "server_display_name",
            "player_count", "max_players", "profile_id", "yaw", "appearance", "identity_public_key",
            "profile_authorization", "domain", "signature",
            // Looks
            "species", "scale", "fur_pattern", "ears", "eyes", "nose", "mouth", "tail",
            // Requests and their answers
            "request_id", "message", "active", "jump_sequence",
            // Fishing
            "owner_peer_id", "phase", "progress", "chase_progress", "barrier_positions", "barrier_health",
            "barrier_max_health", "active_barrier_index", "visible", "acknowledged_input_sequence",
            "bobber_position", "held", "pressed",
            // Drawing
            "canvas_id", "stroke_id", "brush_size", "edits", "x", "y", "color_id", "revision", "authors",
            "cells"};
}

bool NetworkProtocol::is_capability(const std::string& id) {
    // Ids that this build doesn't know count as well, so a newer one can announce more.
    return Text::has_length(id, 1, MAX_CAPABILITY_LENGTH);
}

std::vector<std::string> NetworkProtocol::sanitized_capabilities(const std::vector<std::string>& ids) {
    // Keeps the first of equal ids and the order: "chat_v1", "", "chat_v1", "mail_v1" becomes
    // "chat_v1", "mail_v1".
    std::vector<std::string> sound;
    for (const std::string& id : ids)
        if (is_capability(id) && std::ranges::find(sound, id) == sound.end()) sound.push_back(id);
    return sound;
}
