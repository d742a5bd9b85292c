/*
 * Turns a server entry into stored values and back, and keeps its address fields in agreement.
 * describe() ties the stored keys to the fields, and read() fills an entry by them. set_endpoint()
 * writes the address fields together, while get_endpoint() parses host and port anew.
 */
#include "game/network/session/SavedServerEntry.h"

#include "game/network/session/EndpointParser.h"

void SavedServerEntry::describe(Entries<SavedServerEntry>& entries) {
    using Entry = SavedServerEntry;
    entries.add("entry_id", &Entry::entry_id);
    entries.add("display_name", &Entry::display_name);
    entries.add("route_kind", &Entry::route_kind);
    entries.add("host", &Entry::host);
    entries.add("normalized_host", &Entry::normalized_host);
    entries.add("port", &Entry::port);
    entries.add("normalized_endpoint", &Entry::normalized_endpoint);
    entries.add("favorite", &Entry::favorite);
    entries.add("created_at_unix", &Entry::created_at_unix);
    entries.add("updated_at_unix", &Entry::updated_at_unix);
    entries.add("last_success_at_unix", &Entry::last_success_at_unix);
    entries.add("last_result_code", &Entry::last_result_code);
    entries.add("last_observed_server_name", &Entry::last_observed_server_name);
    entries.add("last_observed_protocol_version", &Entry::last_observed_protocol_version);
    entries.add("last_observed_player_count", &Entry::last_observed_player_count);
    entries.add("last_observed_max_players", &Entry::last_observed_max_players);
    entries.add("entry_kind", &Entry::kind);
}

void SavedServerEntry::read(const Value& stored) {
    // The caller's list decides the kind: an item read for the saved list stays SAVED even if its
    // entry_kind says otherwise.
    const Kind own_kind = kind;
    Entries<SavedServerEntry>::read_into(*this, stored, Integers::LENIENT);
    kind = own_kind;
}

ConnectionEndpoint SavedServerEntry::get_endpoint() const { return EndpointParser::parse_parts(host, port); }

void SavedServerEntry::set_endpoint(const ConnectionEndpoint& endpoint) {
    // The address fields change together, because SavedServerStore compares normalized_endpoint to
    // find duplicates while get_endpoint() goes by host and port.
    host = normalized_host = endpoint.host;
    port = endpoint.port;
    normalized_endpoint = endpoint.normalized_display;
}
