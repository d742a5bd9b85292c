#include "game/network/session/SavedServerEntry.h"

#include "game/network/session/EndpointParser.h"

template <class Entry, class Visitor>
void SavedServerEntry::_each_field(Entry& entry, Visitor&& visit) {
    visit("entry_id", entry.entry_id);
    visit("display_name", entry.display_name);
    visit("route_kind", entry.route_kind);
    visit("host", entry.host);
    visit("normalized_host", entry.normalized_host);
    visit("port", entry.port);
    visit("normalized_endpoint", entry.normalized_endpoint);
    visit("favorite", entry.favorite);
    visit("created_at_unix", entry.created_at_unix);
    visit("updated_at_unix", entry.updated_at_unix);
    visit("last_success_at_unix", entry.last_success_at_unix);
    visit("last_result_code", entry.last_result_code);
    visit("last_observed_server_name", entry.last_observed_server_name);
    visit("last_observed_protocol_version", entry.last_observed_protocol_version);
    visit("last_observed_player_count", entry.last_observed_player_count);
    visit("last_observed_max_players", entry.last_observed_max_players);
}

void SavedServerEntry::read(const Value& stored) {
    struct Reader {
        const Value& stored;
        void operator()(const char* key, std::string& field) const { field = stored[key].text_or(field); }
        void operator()(const char* key, bool& field) const {
            field = stored[key].to_boolean().value_or(field);
        }
        void operator()(const char* key, int64_t& field) const {
            if (const std::optional<double> number = stored[key].to_number())
                field = stored[key].to_integer().value_or(
                    Value(std::trunc(*number)).to_whole_number().value_or(field));
        }
    };
    _each_field(*this, Reader{stored});
}

SavedServerEntry SavedServerEntry::from_dictionary(const Value& stored, Kind kind) {
    SavedServerEntry entry;
    entry.read(stored);
    if (stored["normalized_host"].is_null()) entry.normalized_host = entry.host;
    entry.kind = kind;
    return entry;
}

Dictionary SavedServerEntry::to_dictionary() const {
    Dictionary stored;
    _each_field(*this, [&](const char* key, const auto& field) { stored.set(key, field); });
    stored.set("entry_kind", int(kind));
    return stored;
}

ConnectionEndpoint SavedServerEntry::get_endpoint() const { return EndpointParser::parse_parts(host, port); }

void SavedServerEntry::set_endpoint(const ConnectionEndpoint& endpoint) {
    host = normalized_host = endpoint.host;
    port = endpoint.port;
    normalized_endpoint = endpoint.normalized_display;
}
