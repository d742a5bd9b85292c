/*
 * Compares the fingerprint a host shows with the one pinned for its address, and keeps those pins
 * as records under the endpoint's normalized_display. verify() only reads; trust() writes a pin or
 * replaces it, and touch() moves the time of the last meeting. An unknown address is therefore
 * FIRST_SEEN until trust() is called for it.
 */
#include "game/network/identity/ServerTrustStore.h"

#include "engine/core/Text.h"
#include "game/network/identity/NetworkIdentityCrypto.h"

namespace {

constexpr size_t MOST_NAME_LENGTH = 80;

} // namespace

// Must give the same key that trust() files the record under. It is empty when the fingerprint is
// malformed or the endpoint is missing.
std::string ServerTrustStore::key_of(const Value& record) const {
    return NetworkIdentityCrypto::valid_fingerprint(record["fingerprint"])
               ? record["normalized_endpoint"].text_or("")
               : "";
}

ServerTrustStore::Verification ServerTrustStore::verify(const ConnectionEndpoint& endpoint,
                                                        const std::string& fingerprint) {
    // An endpoint that isn't valid counts as CHANGED, not as FIRST_SEEN, so it never looks like a
    // new host.
    if (!endpoint.is_valid()) return Verification::CHANGED;
    const Value* pin = records().find(endpoint.normalized_display);
    if (!pin) return Verification::FIRST_SEEN;
    return (*pin)["fingerprint"] == fingerprint ? Verification::MATCH : Verification::CHANGED;
}

Dictionary ServerTrustStore::get_record(const ConnectionEndpoint& endpoint) {
    const Value* pin = records().find(endpoint.normalized_display);
    return pin ? *pin->to_dictionary() : Dictionary();
}

bool ServerTrustStore::trust(const ConnectionEndpoint& endpoint, const std::string& fingerprint,
                             const std::string& server_name) {
    if (!endpoint.is_valid() || !NetworkIdentityCrypto::valid_fingerprint(fingerprint)) return false;
    // Read before the record is replaced below. An address pinned again, even with another
    // fingerprint, keeps its first date; a new one gets the present time.
    const Value first_seen = records()[endpoint.normalized_display]["first_seen_unix"];
    records().set(endpoint.normalized_display,
                  Dictionary{{"route_kind", "direct"},
                             {"normalized_host", endpoint.host},
                             {"port", endpoint.port},
                             {"normalized_endpoint", endpoint.normalized_display},
                             {"fingerprint", fingerprint},
                             {"first_seen_unix", first_seen.is_null() ? Value(now_unix()) : first_seen},
                             {"last_seen_unix", now_unix()},
                             {"last_observed_server_name", Text::first(server_name, MOST_NAME_LENGTH)},
                             {"trust_state", "pinned"}});
    return save();
}

// Creates no pin for an unknown address, and leaves the fingerprint as it is.
void ServerTrustStore::touch(const ConnectionEndpoint& endpoint) {
    Value* pin = records().find(endpoint.normalized_display);
    if (!pin) return;
    pin->to_dictionary()->set("last_seen_unix", now_unix());
    save_soon();
}
