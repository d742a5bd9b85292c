#include "game/network/session/SessionHandshake.h"

#include <ranges>

#include "engine/core/VectorValue.h"
#include "engine/crypto/Crypto.h"
#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/players/NetworkProfileProtocol.h"
#include "game/network/session/MovementRelay.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"

using Identity = NetworkIdentityCrypto;
using Protocol = NetworkProtocol;

namespace {

constexpr std::string_view SERVER_PROOF = "handshake_server_proof", CLIENT_PROOF = "handshake_client_proof",
                           CLIENT_PROFILE = "handshake_client_profile";
constexpr int64_t CHALLENGE_MSEC = 60'000;
constexpr int NONCE_BYTES = 32, ATTEMPT_BYTES = 16;
constexpr size_t MOST_SESSION_ID_LENGTH = 96, MOST_SERVER_NAME_LENGTH = 80;

// What both sides sign, so that neither proof is good for another connection.
List proof_fields(const Value& record) {
    const auto text = [&](std::string_view key) { return record[key].text_or(""); };
    const auto number = [&](std::string_view key) { return record[key].to_integer().value_or(0); };
    return {Protocol::PROTOCOL_VERSION, text("attempt_id"),         text("client_fingerprint"),
            text("client_nonce"),       text("server_fingerprint"), text("server_nonce"),
            text("session_id"),         number("peer_id"),          number("generation"),
            number("expires_at_msec")};
}

bool has_length(const Value& value, size_t length) { return Text::has_length(value, length, length); }

bool is_server_proof(const Value& data) {
    const std::string* key = data["server_public_key"].to_text();
    const Bytes* signature = data["server_signature"].to_bytes();
    return has_length(data["attempt_id"], 2 * ATTEMPT_BYTES) &&
           has_length(data["client_nonce"], 2 * NONCE_BYTES) &&
           has_length(data["server_nonce"], 2 * NONCE_BYTES) &&
           Identity::valid_fingerprint(data["client_fingerprint"]) &&
           Identity::valid_fingerprint(data["server_fingerprint"]) && key &&
           key->size() <= Protocol::MAX_PUBLIC_KEY_LENGTH && signature &&
           signature->size() <= Identity::MAX_SIGNATURE_BYTES && data["session_id"].to_text() &&
           data["peer_id"].to_integer() && data["generation"].to_integer() &&
           data["expires_at_msec"].to_integer();
}

bool is_signed_by(const std::string& public_pem, std::string_view domain, const List& fields,
                  const Value& signature) {
    return signature.to_bytes() && Identity::verify_fields(Identity::load_public_key(public_pem), domain,
                                                           fields, *signature.to_bytes());
}

Dictionary handshake_authorization(const Value& signature, const Value& client_nonce) {
    return {{"domain", CLIENT_PROFILE}, {"signature", signature}, {"client_nonce", client_nonce}};
}

// Whether name and look of a spawn entry are what that player has signed.
bool is_entry_authentic(const Value& entry) {
    const std::string fingerprint = entry["identity_fingerprint"].text_or("");
    const std::string key = Identity::normalize_public_pem(entry["identity_public_key"].text_or(""));
    const Value& proof = entry["profile_authorization"];
    if (Identity::fingerprint_public_pem(key) != fingerprint || !proof.to_dictionary()) return false;
    if (proof.to_dictionary()->empty()) return entry["peer_id"] == NetworkPeer::HOST;
    if (proof["domain"] == CLIENT_PROFILE) {
        const Value& look = entry["appearance"];
        if (!look.is_null() && !look.to_dictionary()) return false;
        const Dictionary hello =
            Protocol::make_client_hello(entry["profile_id"].text_or(""), entry["display_name"].text_or(""),
                                        proof["client_nonce"].text_or(""),
                                        look.is_null() ? Dictionary() : *look.to_dictionary(), fingerprint);
        return is_signed_by(key, CLIENT_PROFILE, Protocol::client_profile_fields(hello), proof["signature"]);
    }
    Dictionary update = *proof.to_dictionary();
    update.set("display_name", entry["display_name"]);
    update.set("appearance", entry["appearance"]);
    return is_signed_by(key, NetworkProfileProtocol::SIGNATURE_DOMAIN,
                        NetworkProfileProtocol::signature_fields(update), proof["sender_signature"]);
}

} // namespace

SessionHandshake::SessionHandshake(NetworkSession& session) : _session(session) {}

void SessionHandshake::clear() {
    _strangers.clear();
    _greeting.clear();
    _identity_attempt = {};
    _server_proof = {};
    _server_fingerprint.clear();
    _server_public_key.clear();
}

// ---- The host

void SessionHandshake::expect_peer(int peer_id) {
    if (_session.state == NetworkSession::OPEN_HOST)
        _strangers[peer_id] = {instance().clock().seconds() + NetworkSession::AUTHENTICATION_TIMEOUT_SECONDS};
    else if (_session.is_host())
        instance().network().peer()->disconnect_peer(peer_id);
}

void SessionHandshake::forget_peer(int peer_id) {
    _strangers.erase(peer_id);
    std::erase(_greeting, peer_id);
}

void SessionHandshake::reject_late_peers() {
    std::vector<int> late;
    for (const auto& [peer_id, stranger] : _strangers)
        if (instance().clock().seconds() >= stranger.deadline) late.push_back(peer_id);
    for (const int peer_id : late) _reject(peer_id, Protocol::AUTHENTICATION_TIMEOUT);
}

bool SessionHandshake::_is_banned(const std::string& fingerprint) const {
    HostBanStore* bans = _session._with.host_bans;
    return bans && bans->is_banned(_session._with.host_identity->fingerprint, fingerprint);
}

void SessionHandshake::reject_banned_peers() {
    std::vector<int> banned;
    for (const auto& [peer_id, stranger] : _strangers)
        if (_is_banned(stranger.fingerprint)) banned.push_back(peer_id);
    for (const int peer_id : banned) _reject(peer_id, Protocol::BANNED);
}

SessionHandshake::Stranger* SessionHandshake::_stranger(int peer_id) {
    const auto found = _strangers.find(peer_id);
    return _session.is_host() && found != _strangers.end() ? &found->second : nullptr;
}

void SessionHandshake::_reject(int peer_id, Protocol::RejectionCode code) {
    receive_server_hello.to(peer_id, Protocol::make_server_hello(false, code, _session._session_id, peer_id,
                                                                 _session.get_player_count(),
                                                                 _session.session_max_players));
    forget_peer(peer_id);
    _session._disconnect_later(peer_id);
}

void SessionHandshake::_on_identity_hello(int sender, const Value& data) {
    Stranger* stranger = _stranger(sender);
    if (!stranger) return;
    stranger->hello = data;
    if (std::ranges::find(_greeting, sender) == _greeting.end()) _greeting.push_back(sender);
}

void SessionHandshake::answer_next_hello() {
    if (_greeting.empty()) return;
    const int peer_id = _greeting.front();
    _greeting.pop_front();
    _challenge(peer_id, _strangers.at(peer_id));
}

void SessionHandshake::_challenge(int peer_id, Stranger& stranger) {
    const Value data = std::exchange(stranger.hello, {});
    if (!Protocol::validate_identity_hello(data) || data["protocol_version"] != Protocol::PROTOCOL_VERSION)
        return _reject(peer_id, Protocol::PROTOCOL_MISMATCH);
    const std::string key = Identity::normalize_public_pem(*data["public_key"].to_text());
    const std::string fingerprint = Identity::fingerprint_public_pem(key);
    if (data["fingerprint"] != fingerprint || !Identity::load_public_key(key))
        return _reject(peer_id, Protocol::INVALID_IDENTITY_PROOF);
    if (_session._roster.has_fingerprint(fingerprint)) return _reject(peer_id, Protocol::DUPLICATE_IDENTITY);

    const HostIdentityStore& host = *_session._with.host_identity;
    stranger.challenge = {{"peer_id", peer_id},
                          {"attempt_id", data["attempt_id"]},
                          {"client_nonce", data["client_nonce"]},
                          {"client_fingerprint", fingerprint},
                          {"client_public_key", key},
                          {"server_nonce", Identity::secure_id(NONCE_BYTES)},
                          {"server_fingerprint", host.fingerprint},
                          {"session_id", _session._session_id},
                          {"generation", _session._operation_generation},
                          {"expires_at_msec", instance().clock().msec() + CHALLENGE_MSEC}};
    Dictionary proof = stranger.challenge;
    proof.set("server_public_key", host.public_pem);
    proof.set("server_signature", host.sign(SERVER_PROOF, proof_fields(stranger.challenge)));
    receive_server_identity_proof.to(peer_id, proof);
}

void SessionHandshake::_on_client_proof(int sender, const Value& data) {
    Stranger* stranger = _stranger(sender);
    if (!stranger) return;
    const Dictionary challenge = std::exchange(stranger->challenge, {});
    const bool is_proven =
        data["attempt_id"].to_text() && data["attempt_id"] == challenge["attempt_id"] &&
        data["session_id"] == _session._session_id &&
        data["client_fingerprint"] == challenge["client_fingerprint"] &&
        instance().clock().msec() <= challenge["expires_at_msec"].to_integer().value_or(0) &&
        is_signed_by(challenge["client_public_key"].text_or(""), CLIENT_PROOF, proof_fields(challenge),
                     data["client_signature"]);
    if (!is_proven) return _reject(sender, Protocol::INVALID_IDENTITY_PROOF);
    stranger->fingerprint = *challenge["client_fingerprint"].to_text();
    stranger->public_key = *challenge["client_public_key"].to_text();
    if (_is_banned(stranger->fingerprint)) return _reject(sender, Protocol::BANNED);
    request_client_profile.to(sender);
}

void SessionHandshake::_on_client_hello(int sender, const Value& data) {
    const Stranger* stranger = _stranger(sender);
    if (!stranger) return;
    const std::vector<std::string> capabilities = Protocol::sanitized_capabilities(data["capability_flags"]);
    const auto rejection = [&] {
        if (!Protocol::validate_client_hello(data).empty()) return Protocol::MALFORMED_HANDSHAKE;
        if (!Protocol::FISH_QUALITY_CAPABILITY.is_in(capabilities)) return Protocol::UNSUPPORTED_CLIENT;
        if (stranger->fingerprint.empty() || data["identity_fingerprint"] != stranger->fingerprint ||
            !is_signed_by(stranger->public_key, CLIENT_PROFILE, Protocol::client_profile_fields(data),
                          data["identity_signature"]))
            return Protocol::INVALID_IDENTITY_PROOF;
        if (_session.get_player_count() >= _session.session_max_players) return Protocol::SERVER_FULL;
        if (!NetworkProfilePreferences::is_valid_display_name(*data["display_name"].to_text()) ||
            !_session._roster.add_peer(sender, *data["local_profile_id"].to_text(),
                                       *data["display_name"].to_text(), Protocol::PROTOCOL_VERSION,
                                       instance().clock().unix_seconds(), stranger->fingerprint,
                                       stranger->public_key, capabilities))
            return Protocol::MALFORMED_HANDSHAKE;
        return Protocol::NONE;
    }();
    if (rejection != Protocol::NONE) return _reject(sender, rejection);
    _admit(sender, data);
}

void SessionHandshake::_admit(int peer_id, const Value& hello) {
    const std::shared_ptr<PeerRecord> record = _session._roster.get_peer(peer_id);
    record->appearance_snapshot = _session.looks().sanitized_snapshot(hello["cosmetic_snapshot"]);
    record->profile_authorization =
        handshake_authorization(hello["identity_signature"], hello["client_nonce"]);
    record->authorized_display_name = record->display_name;
    _session._archive_identity(*record);
    _session._observe_identity(*record);
    forget_peer(peer_id);
    instance().network().admit(peer_id);

    const std::vector<int> ids = _session.get_authenticated_peer_ids();
    const int index = int(std::ranges::find(ids, peer_id) - ids.begin());
    PlayerSpawnService& avatars = *_session._with.spawn_service;
    const Transform place = avatars.get_spawn_transform_for_index(index);
    if (Player* avatar = avatars.spawn_remote_player(peer_id, place, true))
        avatar->apply_appearance_snapshot(record->appearance_snapshot);

    receive_server_hello.to(peer_id, Protocol::make_server_hello(true, Protocol::NONE, _session._session_id,
                                                                 peer_id, _session.get_player_count(),
                                                                 _session.session_max_players));
    receive_spawn_list.to(peer_id, _make_spawn_list());
    receive_peer_spawn.to_all(_make_spawn_entry(*record, place));
    // Entries carry the names that were signed. Some have changed since.
    for (const int id : ids) {
        const std::shared_ptr<PeerRecord> other = _session._roster.get_peer(id);
        if (other->display_name != other->authorized_display_name)
            _session.receive_display_name.to(peer_id, id, other->display_name);
    }
    _session.peer_authenticated.emit(peer_id, std::string(record->display_name));
    _session._emit_peer_count();
}

void SessionHandshake::authorize_own_record(PeerRecord& record) const {
    const std::string nonce = Identity::secure_id(NONCE_BYTES);
    const Dictionary hello =
        Protocol::make_client_hello(record.profile_id, record.display_name, nonce, record.appearance_snapshot,
                                    record.identity_fingerprint);
    record.profile_authorization = handshake_authorization(
        _session.sign_local_action(CLIENT_PROFILE, Protocol::client_profile_fields(hello)), nonce);
    record.authorized_display_name = record.display_name;
}

Dictionary SessionHandshake::_make_spawn_entry(const PeerRecord& record, const Transform& place) const {
    return {{"peer_id", record.peer_id},
            {"profile_id", record.profile_id},
            {"display_name", record.authorized_display_name},
            {"position", list_of(place.position)},
            {"yaw", yaw_of(place.rotation)},
            {"appearance", record.appearance_snapshot},
            {"identity_fingerprint", record.identity_fingerprint},
            {"identity_public_key", record.identity_public_key},
            {"profile_authorization", record.profile_authorization},
            {"capability_flags", Protocol::capability_list(record.capability_flags)}};
}

List SessionHandshake::_make_spawn_list() const {
    List entries;
    for (const int peer_id : _session.get_authenticated_peer_ids())
        if (const Player* avatar = _session._with.spawn_service->get_avatar(peer_id))
            entries.push_back(
                _make_spawn_entry(*_session._roster.get_peer(peer_id), avatar->world_transform()));
    return entries;
}

// ---- The client

void SessionHandshake::begin() {
    if (_session.state != NetworkSession::CONNECTING) return;
    _session._set_state(NetworkSession::AUTHENTICATING, "Authenticating...");
    const PlayerIdentityStore& player = *_session._with.player_identity;
    _client_nonce = Identity::secure_id(NONCE_BYTES);
    _identity_attempt = Protocol::make_identity_hello(player.public_pem, player.fingerprint, _client_nonce,
                                                      Identity::secure_id(ATTEMPT_BYTES));
    submit_identity_hello.ask_host(_identity_attempt);
}

void SessionHandshake::_fail(const std::string& message) {
    _session._teardown_peer();
    _session._fail(message);
}

void SessionHandshake::_on_server_proof(int, const Value& data) {
    if (_session.state != NetworkSession::AUTHENTICATING || _is_host_proven() || !is_server_proof(data))
        return;
    if (data["attempt_id"] != _identity_attempt["attempt_id"] || data["client_nonce"] != _client_nonce)
        return _fail("The server identity proof did not match this connection.");
    const std::string key = Identity::normalize_public_pem(*data["server_public_key"].to_text());
    const std::string fingerprint = Identity::fingerprint_public_pem(key);
    if (data["server_fingerprint"] != fingerprint ||
        !is_signed_by(key, SERVER_PROOF, proof_fields(data), data["server_signature"]))
        return _fail("The server identity proof was invalid.");
    _server_proof = data;
    _server_fingerprint = fingerprint;
    _server_public_key = key;

    using Verification = ServerTrustStore::Verification;
    ServerTrustStore& trust = *_session._with.server_trust;
    const ConnectionEndpoint endpoint = *_session.get_current_endpoint();
    const Verification verdict = trust.verify(endpoint, fingerprint);
    if (verdict == Verification::MATCH) {
        trust.touch(endpoint);
        return _prove_identity();
    }
    _session._set_state(NetworkSession::VERIFYING_SERVER_IDENTITY,
                        "Confirm this server identity before continuing.");
    _session._connection_deadline = 0; // the player may take his time
    _session.server_trust_required.emit(
        {.endpoint = endpoint.normalized_display,
         .expected_fingerprint = trust.get_record(endpoint)["fingerprint"].text_or(""),
         .received_fingerprint = fingerprint,
         .is_changed = verdict == Verification::CHANGED});
}

void SessionHandshake::resolve_trust(bool accepted) {
    if (_session.state != NetworkSession::VERIFYING_SERVER_IDENTITY) return;
    if (!accepted) return _session.cancel_connection();
    if (!_session._with.server_trust->trust(*_session.get_current_endpoint(), _server_fingerprint,
                                            std::string(Protocol::SERVER_NAME)))
        return _fail("The server identity could not be pinned.");
    _session._set_state(NetworkSession::AUTHENTICATING, "Authenticating identity...");
    _session._arm_deadline();
    _prove_identity();
}

void SessionHandshake::_prove_identity() {
    submit_client_identity_proof.ask_host(Dictionary{
        {"attempt_id", _server_proof["attempt_id"]},
        {"session_id", _server_proof["session_id"]},
        {"client_fingerprint", _session.get_local_identity_fingerprint()},
        {"client_signature", _session.sign_local_action(CLIENT_PROOF, proof_fields(_server_proof))}});
}

void SessionHandshake::_on_profile_requested(int) {
    if (_session.state != NetworkSession::AUTHENTICATING || !_is_host_proven()) return;
    if (_client_nonce.empty()) return; // once: a signature takes time
    const NetworkProfilePreferences& profile = *_session._with.profile;
    Dictionary hello = Protocol::make_client_hello(
        profile.profile_id, profile.display_name, std::exchange(_client_nonce, {}),
        _session._local_appearance, _session.get_local_identity_fingerprint());
    hello.set("identity_signature",
              _session.sign_local_action(CLIENT_PROFILE, Protocol::client_profile_fields(hello)));
    submit_client_hello.ask_host(hello);
}

void SessionHandshake::_on_server_hello(int, const Value& hello) {
    if (_session.state != NetworkSession::AUTHENTICATING) return;
    const std::optional<bool> accepted = hello["accepted"].to_boolean();
    const std::optional<int64_t> version = hello["protocol_version"].to_integer(),
                                 code = hello["rejection_code"].to_integer();
    if (!accepted || !version || !code ||
        Text::length(hello["session_id"].text_or("")) > MOST_SESSION_ID_LENGTH)
        return _fail("The server sent an invalid handshake response.");
    if (!*accepted) return _fail(Protocol::rejection_text(*code));
    if (*version != Protocol::PROTOCOL_VERSION)
        return _fail(Protocol::rejection_text(Protocol::PROTOCOL_MISMATCH));
    const std::vector<std::string> capabilities = Protocol::sanitized_capabilities(hello["capability_flags"]);
    if (!Protocol::FISH_QUALITY_CAPABILITY.is_in(capabilities))
        return _fail("This server does not support fish quality data.");
    if (!_is_host_proven()) return _fail("The server sent an invalid handshake response.");
    _session._server_capabilities = capabilities;
    _join(hello);
}

void SessionHandshake::_join(const Value& hello) {
    const auto count = [&](std::string_view key, int otherwise) {
        const int64_t number = hello[key].to_integer().value_or(-1);
        return number >= 0 && number <= INT32_MAX ? int(number) : otherwise;
    };
    const int max_players = count("max_players", NetworkSession::DEFAULT_SESSION_MAX_PLAYERS),
              player_count = count("player_count", 1);
    _session._session_id = hello["session_id"].text_or("");
    _session._server_metadata = {{"server_display_name", Text::first(hello["server_display_name"].text_or(""),
                                                                     MOST_SERVER_NAME_LENGTH)},
                                 {"protocol_version", hello["protocol_version"]},
                                 {"player_count", player_count},
                                 {"max_players", max_players}};
    _session._roster.clear();
    std::vector<std::string> capabilities;
    for (const Capability capability : Protocol::CLIENT_CAPABILITIES)
        if (capability != Protocol::JOBS_CAPABILITY) capabilities.emplace_back(capability);
    _session._enter_own_record(instance().network().id(), capabilities);
    _session._connection_deadline = 0;
    _session._set_state(NetworkSession::JOINED_CLIENT,
                        format("Connected • %d / %d players", player_count, max_players));
    _session.join_authenticated.emit();
}

void SessionHandshake::_on_spawn_list(int sender, const Value& entries) {
    if (!_session.is_joined_client() || !entries.to_list()) return;
    for (const Value& entry : *entries.to_list() | std::views::take(NetworkSession::MOST_PLAYERS))
        _apply_spawn_entry(entry);
    _session._emit_peer_count();
    // Everybody is known now. What was said meanwhile may be heard.
    instance().network().admit(sender);
}

void SessionHandshake::_on_peer_spawn(int, const Value& entry) {
    if (!_session.is_joined_client()) return;
    _apply_spawn_entry(entry);
    _session._emit_peer_count();
}

void SessionHandshake::_apply_spawn_entry(const Value& entry) {
    const int peer_id = Protocol::read_peer_id(entry["peer_id"]);
    const std::string *profile_id = entry["profile_id"].to_text(), *name = entry["display_name"].to_text();
    const List* numbers = entry["position"].to_list();
    const std::optional<Vec3> position = to_vector(entry["position"], MovementSnapshot::FARTHEST);
    const float yaw = float(entry["yaw"].to_number().value_or(NAN));
    if (peer_id == 0 || !profile_id || !name || !numbers || (numbers->size() == 3 && !position) ||
        !std::isfinite(yaw) || Text::length(*name) > Protocol::MAX_DISPLAY_NAME_LENGTH ||
        Text::length(*profile_id) > Protocol::MAX_PROFILE_ID_LENGTH || !is_entry_authentic(entry))
        return;

    PlayerSpawnService& avatars = *_session._with.spawn_service;
    if (peer_id == _session.get_local_peer_id()) {
        Player* avatar = avatars.get_avatar(peer_id);
        if (!avatar || !position) return;
        Dictionary snapshot = avatar->make_network_snapshot(peer_id);
        snapshot.set("position", list_of(*position));
        snapshot.set("visual_yaw", yaw);
        return avatar->apply_network_teleport(snapshot);
    }

    PeerRegistry& roster = _session._roster;
    if (!roster.has_peer(peer_id) && roster.size() < NetworkSession::MOST_PLAYERS &&
        roster.add_peer(peer_id, *profile_id, *name, Protocol::PROTOCOL_VERSION,
                        instance().clock().unix_seconds(), entry["identity_fingerprint"].text_or(""),
                        Identity::normalize_public_pem(entry["identity_public_key"].text_or("")),
                        Protocol::sanitized_capabilities(entry["capability_flags"])) &&
        roster.get_peer(peer_id)->identity_authenticated) {
        _session._archive_identity(*roster.get_peer(peer_id));
        _session._observe_identity(*roster.get_peer(peer_id));
    }
    const std::shared_ptr<PeerRecord> record = roster.get_peer(peer_id);
    if (!record) return;
    if (entry["appearance"].to_dictionary())
        record->appearance_snapshot = _session.looks().sanitized_snapshot(entry["appearance"]);
    if (!position) return;
    Transform place = avatars.get_spawn_transform_for_index(0);
    place.position = *position;
    place.rotation = yaw_rotation(yaw);
    if (Player* avatar = avatars.spawn_remote_player(peer_id, place))
        avatar->apply_appearance_snapshot(record->appearance_snapshot);
}

void SessionHandshake::_on_peer_despawn(int, int peer_id) {
    if (!_session.is_joined_client() || peer_id <= 0 || peer_id == _session.get_local_peer_id()) return;
    _session._movement.forget_peer(peer_id);
    _session._roster.remove_peer(peer_id);
    _session._with.spawn_service->remove_peer(peer_id);
    _session.peer_removed.emit(peer_id);
    _session._emit_peer_count();
}
