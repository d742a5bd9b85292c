#include "game/network/session/NetworkProtocol.h"

#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/player/CharacterCustomizationCatalog.h"

namespace {

constexpr size_t NONCE_DIGITS = 64, ATTEMPT_DIGITS = 32;

bool is_capability(const Value& value) {
    const std::string* id = value.to_text();
    return id && !id->empty() && Text::length(*id) <= NetworkProtocol::MAX_CAPABILITY_LENGTH;
}

bool are_capabilities(const Value& value) {
    const List* list = value.to_list();
    return list && list->size() <= NetworkProtocol::MAX_CAPABILITIES &&
           std::ranges::all_of(*list, is_capability);
}

std::string text_field(const Value& record, std::string_view key) {
    return record[key].is_null() ? std::string() : Json::text_of(record[key]);
}

} // namespace

std::string NetworkProtocol::rejection_text(int64_t code) {
    switch (code) {
    case PROTOCOL_MISMATCH:
        return "The server uses a different network protocol.";
    case SERVER_FULL:
        return "The server is full.";
    case DUPLICATE_PROFILE:
        return "This legacy local profile is already connected.";
    case DUPLICATE_IDENTITY:
        return "This player identity is already connected.";
    case INVALID_IDENTITY_PROOF:
        return "Player identity authentication failed.";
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

Dictionary NetworkProtocol::make_identity_hello(const std::string& public_key, const std::string& fingerprint,
                                                const std::string& client_nonce,
                                                const std::string& attempt_id) {
    return {{"protocol_version", PROTOCOL_VERSION},
            {"public_key", public_key},
            {"fingerprint", fingerprint},
            {"client_nonce", client_nonce},
            {"attempt_id", attempt_id},
            {"capability_flags", capability_list(std::array{IDENTITY_CAPABILITY})}};
}

bool NetworkProtocol::validate_identity_hello(const Value& data) {
    const std::string* key = data["public_key"].to_text();
    return data["protocol_version"].to_integer() && key && key->size() <= MAX_PUBLIC_KEY_LENGTH &&
           NetworkIdentityCrypto::valid_fingerprint(data["fingerprint"]) &&
           Text::has_length(data["client_nonce"], NONCE_DIGITS, NONCE_DIGITS) &&
           Text::has_length(data["attempt_id"], ATTEMPT_DIGITS, ATTEMPT_DIGITS) &&
           data["capability_flags"].to_list();
}

Dictionary NetworkProtocol::make_client_hello(const std::string& profile_id, const std::string& display_name,
                                              const std::string& client_nonce,
                                              const Dictionary& cosmetic_snapshot,
                                              const std::string& identity_fingerprint,
                                              const Bytes& identity_signature) {
    return {{"protocol_version", PROTOCOL_VERSION},
            {"game_build", GAME_BUILD},
            {"local_profile_id", profile_id},
            {"display_name", display_name},
            {"client_nonce", client_nonce},
            {"capability_flags", capability_list(CLIENT_CAPABILITIES)},
            {"cosmetic_snapshot", cosmetic_snapshot},
            {"identity_fingerprint", identity_fingerprint},
            {"identity_signature", identity_signature}};
}

std::string NetworkProtocol::validate_client_hello(const Value& data) {
    const Dictionary* hello = data.to_dictionary();
    if (!hello) return "Handshake payload is not a dictionary.";
    for (const char* key :
         {"protocol_version", "game_build", "local_profile_id", "display_name", "client_nonce",
          "capability_flags", "cosmetic_snapshot", "identity_fingerprint", "identity_signature"})
        if (!hello->has(key)) return format("Handshake is missing %s.", key);
    if (!data["protocol_version"].to_integer()) return "Protocol version is invalid.";
    if (!data["game_build"].to_text()) return "Game build is invalid.";
    if (!data["local_profile_id"].to_text()) return "Profile ID is invalid.";
    if (!data["display_name"].to_text()) return "Display name is invalid.";
    if (!data["client_nonce"].to_text()) return "Client nonce is invalid.";
    if (!are_capabilities(data["capability_flags"])) return "Capabilities are invalid.";
    if (!data["cosmetic_snapshot"].to_dictionary()) return "Cosmetic snapshot is invalid.";
    if (!NetworkIdentityCrypto::valid_fingerprint(data["identity_fingerprint"]) ||
        !data["identity_signature"].to_bytes())
        return "Profile identity proof is invalid.";
    if (!Text::has_length(data["local_profile_id"], 1, MAX_PROFILE_ID_LENGTH) ||
        !Text::has_length(data["display_name"], 1, MAX_DISPLAY_NAME_LENGTH) ||
        !Text::has_length(data["client_nonce"], 1, MAX_NONCE_LENGTH))
        return "Handshake strings are outside allowed limits.";
    return {};
}

List NetworkProtocol::client_profile_fields(const Value& data) {
    List fields;
    for (const char* key : {"client_nonce", "identity_fingerprint", "local_profile_id", "display_name"})
        fields.push_back(text_field(data, key));
    const List look = appearance_fields(data["cosmetic_snapshot"]);
    fields.insert(fields.end(), look.begin(), look.end());
    return fields;
}

List NetworkProtocol::appearance_fields(const Value& appearance) {
    List fields;
    for (const std::string_view category : CharacterCustomizationCatalog::CATEGORY_IDS) {
        if (category == CharacterCustomizationCatalog::SCALE_CATEGORY_ID)
            fields.push_back(CharacterCustomizationCatalog::character_scale_percent(appearance[category]));
        else
            fields.push_back(text_field(appearance, category));
    }
    return fields;
}

Dictionary NetworkProtocol::make_server_hello(bool accepted, RejectionCode rejection_code,
                                              const std::string& session_id, int assigned_peer_id,
                                              int player_count, int max_players) {
    return {{"accepted", accepted},
            {"rejection_code", int(rejection_code)},
            {"protocol_version", PROTOCOL_VERSION},
            {"session_id", session_id},
            {"assigned_peer_id", assigned_peer_id},
            {"server_display_name", SERVER_NAME},
            {"player_count", player_count},
            {"max_players", max_players},
            {"capability_flags", capability_list(SERVER_CAPABILITIES)}};
}

int NetworkProtocol::read_peer_id(const Value& value) {
    const int64_t id = value.to_integer().value_or(0);
    return id > 0 && id <= INT32_MAX ? int(id) : 0;
}

std::vector<std::string> NetworkProtocol::known_keys() {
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

std::vector<std::string> NetworkProtocol::sanitized_capabilities(const Value& list) {
    std::vector<std::string> ids;
    if (!list.to_list()) return ids;
    for (const Value& value : *list.to_list())
        if (is_capability(value) && std::ranges::find(ids, *value.to_text()) == ids.end())
            ids.push_back(*value.to_text());
    return ids;
}
