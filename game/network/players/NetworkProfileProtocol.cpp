#include "game/network/players/NetworkProfileProtocol.h"

#include "engine/core/Text.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/session/NetworkProtocol.h"

bool NetworkProfileProtocol::valid_request_id(const Value& value) {
    const std::string* id = value.to_text();
    return id && !id->empty() && Text::length(*id) <= MAX_REQUEST_ID_LENGTH;
}

bool NetworkProfileProtocol::valid_check_request(const Value& value) {
    const std::string* name = value["display_name"].to_text();
    return valid_request_id(value["request_id"]) && value["session_id"].to_text() && name &&
           NetworkProfilePreferences::is_valid_display_name(*name);
}

bool NetworkProfileProtocol::valid_apply_request(const CharacterCustomizationCatalog& looks,
                                                 const Value& value) {
    return valid_check_request(value) && looks.validate_snapshot(value["appearance"]) &&
           value["use_anyway"].to_boolean() &&
           NetworkIdentityCrypto::valid_fingerprint(value["sender_fingerprint"]) &&
           value["sender_signature"].to_bytes();
}

List NetworkProfileProtocol::signature_fields(const Value& request) {
    List fields;
    for (const char* key : {"session_id", "request_id", "sender_fingerprint", "display_name"})
        fields.push_back(request[key].text_or(""));
    const List look = NetworkProtocol::appearance_fields(request["appearance"]);
    fields.insert(fields.end(), look.begin(), look.end());
    fields.push_back(request["use_anyway"].to_boolean().value_or(false));
    return fields;
}
