#pragma once

#include "engine/network/NetworkPeer.h"
#include "game/player/CharacterCustomizationCatalog.h"

// The messages by which a player changes name and look in a running game, and what of them is signed.
class NetworkProfileProtocol {
public:
    static constexpr Channel RELIABLE_CHANNEL{0};
    static constexpr size_t MAX_SUGGESTIONS = 3;
    static constexpr size_t MAX_REQUEST_ID_LENGTH = 64;
    static constexpr std::string_view SIGNATURE_DOMAIN = "profile_update";

    static bool valid_request_id(const Value& value);
    static bool valid_check_request(const Value& value);
    static bool valid_apply_request(const CharacterCustomizationCatalog& looks, const Value& value);

    static List signature_fields(const Value& request);
};
