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

bool is_signed_by(const std::string& public_pem, std::string_view domain, const List& fields,
                  const Bytes& signature) {
    return Identity::verify_fields(Identity::load_public_key(public_pem), domain, fields, signature);
}

Dictionary handshake_authorization(const Bytes& signature, const std::string& client_nonce) {
    return {{"domain", CLIENT_PROFILE}, {"signature", signature}, {"client_nonce", client_nonce}};
}

// Whether name and look of a spawn entry are what that player has signed.
bool is_entry_authentic(const SpawnEntry& entry) {
    const std::string key = Identity::normalize_public_pem(entry.identity_public_key);
    const Dictionary& proof = entry.profile_authorization;
    if (Identity::fingerprint_public_pem(key) != entry.identity_fingerprint) return false;
    if (proof.empty()) return entry.peer_id == NetworkPeer::HOST;
    if (proof["domain"] == CLIENT_PROFILE) {
        const ClientHello hello{.local_profile_id = entry.profile_id,
                                .display_name = entry.display_name,
                                .client_nonce = proof["client_nonce"].text_or(""),
                                .cosmetic_snapshot = entry.appearance,
                                .identity_fingerprint = entry.identity_fingerprint};
        const Bytes* signature = proof["signature"].to_bytes();
        return signature && is_signed_by(key, CLIENT_PROFILE, hello.signed_fields(), *signature);
    }
    const auto change =
        NetworkProfileProtocol::authorized_change(proof, entry.display_name, entry.appearance);
    return change && is_signed_by(key, NetworkProfileProtocol::SIGNATURE_DOMAIN, change->signed_fields(),
                                  change->sender_signature);
}

} // namespace

SessionHandshake::SessionHandshake(NetworkSession& session) : _session(session) {}

void SessionHandshake::clear() {
    _strangers.clear();
    _greeting.clear();
    _attempt_id.clear();
    _server_proof.reset();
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

int SessionHandshake::_find_player(const std::string& fingerprint) const {
    for (const int id : _session.get_authenticated_peer_ids())
        if (_session.get_peer_record(id)->identity_fingerprint == fingerprint) return id;
    return 0;
}

bool SessionHandshake::_seems_gone(int peer_id) const {
    constexpr double SILENCE = 2; // players speak thirty times a second
    return peer_id != NetworkPeer::HOST && instance().network().peer()->seconds_silent(peer_id) > SILENCE;
}

SessionHandshake::Stranger* SessionHandshake::_stranger(int peer_id) {
    const auto found = _strangers.find(peer_id);
    return _session.is_host() && found != _strangers.end() ? &found->second : nullptr;
}

ServerHello SessionHandshake::_make_server_hello(int peer_id, Protocol::RejectionCode code) const {
    return {.accepted = code == Protocol::NONE,
            .rejection_code = code,
            .protocol_version = Protocol::PROTOCOL_VERSION,
            .session_id = _session._session_id,
            .assigned_peer_id = peer_id,
            .server_display_name = std::string(Protocol::SERVER_NAME),
            .player_count = _session.get_player_count(),
            .max_players = _session.session_max_players,
            .capability_flags = Protocol::ids_of(Protocol::SERVER_CAPABILITIES)};
}

void SessionHandshake::_reject(int peer_id, Protocol::RejectionCode code) {
    receive_server_hello.to(peer_id, to_value(_make_server_hello(peer_id, code)));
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
    const auto hello = Entries<IdentityHello>::read(std::exchange(stranger.hello, {}));
    if (!hello || hello->protocol_version != Protocol::PROTOCOL_VERSION)
        return _reject(peer_id, Protocol::PROTOCOL_MISMATCH);
    const std::string key = Identity::normalize_public_pem(hello->public_key);
    const std::string fingerprint = Identity::fingerprint_public_pem(key);
    if (hello->fingerprint != fingerprint || !Identity::load_public_key(key))
        return _reject(peer_id, Protocol::INVALID_IDENTITY_PROOF);
    const int twin = _find_player(fingerprint);
    if (twin && !_seems_gone(twin)) return _reject(peer_id, Protocol::DUPLICATE_IDENTITY);

    const HostIdentityStore& host = *_session._with.host_identity;
    ServerIdentityProof proof{.peer_id = peer_id,
                              .attempt_id = hello->attempt_id,
                              .client_nonce = hello->client_nonce,
                              .client_fingerprint = fingerprint,
                              .client_public_key = key,
                              .server_nonce = Identity::secure_id(NONCE_BYTES),
                              .server_fingerprint = host.fingerprint,
                              .session_id = _session._session_id,
                              .generation = _session._operation_generation,
                              .expires_at_msec = instance().clock().msec() + CHALLENGE_MSEC,
                              .server_public_key = host.public_pem};
    proof.server_signature = host.sign(SERVER_PROOF, proof.signed_fields());
    receive_server_identity_proof.to(peer_id, proof);
    stranger.challenge = std::move(proof);
}

void SessionHandshake::_on_client_proof(int sender, const Value& data) {
    Stranger* stranger = _stranger(sender);
    if (!stranger) return;
    const auto challenge = std::exchange(stranger->challenge, {});
    const auto proof = Entries<ClientIdentityProof>::read(data);
    const bool is_proven = challenge && proof && proof->attempt_id == challenge->attempt_id &&
                           proof->session_id == _session._session_id &&
                           proof->client_fingerprint == challenge->client_fingerprint &&
                           instance().clock().msec() <= challenge->expires_at_msec &&
                           is_signed_by(challenge->client_public_key, CLIENT_PROOF,
                                        challenge->signed_fields(), proof->client_signature);
    if (!is_proven) return _reject(sender, Protocol::INVALID_IDENTITY_PROOF);
    stranger->fingerprint = challenge->client_fingerprint;
    stranger->public_key = challenge->client_public_key;
    if (_is_banned(stranger->fingerprint)) return _reject(sender, Protocol::BANNED);
    // He has crashed and is back, sooner than his old connection is given up.
    if (const int twin = _find_player(stranger->fingerprint); twin && _seems_gone(twin))
        instance().network().peer()->disconnect_peer(twin);
    request_client_profile.to(sender);
}

void SessionHandshake::_on_client_hello(int sender, const Value& data) {
    const Stranger* stranger = _stranger(sender);
    if (!stranger) return;
    const auto hello = Entries<ClientHello>::read(data);
    const auto rejection = [&] {
        if (!hello) return Protocol::MALFORMED_HANDSHAKE;
        if (!Protocol::FISH_QUALITY_CAPABILITY.is_in(hello->capability_flags))
            return Protocol::UNSUPPORTED_CLIENT;
        if (stranger->fingerprint.empty() || hello->identity_fingerprint != stranger->fingerprint ||
            !is_signed_by(stranger->public_key, CLIENT_PROFILE, hello->signed_fields(),
                          hello->identity_signature))
            return Protocol::INVALID_IDENTITY_PROOF;
        if (_session.get_player_count() >= _session.session_max_players) return Protocol::SERVER_FULL;
        if (!NetworkProfilePreferences::is_valid_display_name(hello->display_name) ||
            !_session._roster.add_peer(sender, hello->local_profile_id, hello->display_name,
                                       Protocol::PROTOCOL_VERSION, instance().clock().unix_seconds(),
                                       stranger->fingerprint, stranger->public_key,
                                       Protocol::sanitized_capabilities(hello->capability_flags)))
            return Protocol::MALFORMED_HANDSHAKE;
        return Protocol::NONE;
    }();
    if (rejection != Protocol::NONE) return _reject(sender, rejection);
    _admit(sender, *hello);
}

void SessionHandshake::_admit(int peer_id, const ClientHello& hello) {
    const std::shared_ptr<PeerRecord> record = _session._roster.get_peer(peer_id);
    record->appearance_snapshot = _session.looks().sanitized_snapshot(hello.cosmetic_snapshot);
    record->profile_authorization = handshake_authorization(hello.identity_signature, hello.client_nonce);
    record->authorized_display_name = record->display_name;
    record->authorized_appearance = hello.cosmetic_snapshot;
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

    receive_server_hello.to(peer_id, to_value(_make_server_hello(peer_id, Protocol::NONE)));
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
    const ClientHello hello{.local_profile_id = record.profile_id,
                            .display_name = record.display_name,
                            .client_nonce = Identity::secure_id(NONCE_BYTES),
                            .cosmetic_snapshot = record.appearance_snapshot,
                            .identity_fingerprint = record.identity_fingerprint};
    record.profile_authorization = handshake_authorization(
        _session.sign_local_action(CLIENT_PROFILE, hello.signed_fields()), hello.client_nonce);
    record.authorized_display_name = record.display_name;
    record.authorized_appearance = record.appearance_snapshot;
}

SpawnEntry SessionHandshake::_make_spawn_entry(const PeerRecord& record, const Transform& place) const {
    const Vec3& position = place.position;
    return {.peer_id = record.peer_id,
            .profile_id = record.profile_id,
            .display_name = record.authorized_display_name,
            .position = {position.x, position.y, position.z},
            .yaw = yaw_of(place.rotation),
            .appearance = record.authorized_appearance,
            .identity_fingerprint = record.identity_fingerprint,
            .identity_public_key = record.identity_public_key,
            .profile_authorization = record.profile_authorization,
            .capability_flags = record.capability_flags};
}

List SessionHandshake::_make_spawn_list() const {
    List entries;
    for (const int peer_id : _session.get_authenticated_peer_ids())
        if (const Player* avatar = _session._with.spawn_service->get_avatar(peer_id))
            entries.push_back(
                to_value(_make_spawn_entry(*_session._roster.get_peer(peer_id), avatar->world_transform())));
    return entries;
}

// ---- The client

void SessionHandshake::begin() {
    if (_session.state != NetworkSession::CONNECTING) return;
    _session._set_state(NetworkSession::AUTHENTICATING, "Authenticating...");
    const PlayerIdentityStore& player = *_session._with.player_identity;
    _client_nonce = Identity::secure_id(NONCE_BYTES);
    _attempt_id = Identity::secure_id(ATTEMPT_BYTES);
    submit_identity_hello.ask_host(to_value(IdentityHello{.public_key = player.public_pem,
                                                          .fingerprint = player.fingerprint,
                                                          .client_nonce = _client_nonce,
                                                          .attempt_id = _attempt_id}));
}

void SessionHandshake::_fail(const std::string& message) {
    _session._teardown_peer();
    _session._fail(message);
}

void SessionHandshake::_on_server_proof(int, const ServerIdentityProof& proof) {
    if (_session.state != NetworkSession::AUTHENTICATING || _is_host_proven()) return;
    if (proof.attempt_id != _attempt_id || proof.client_nonce != _client_nonce)
        return _fail("The server identity proof did not match this connection.");
    const std::string key = Identity::normalize_public_pem(proof.server_public_key);
    const std::string fingerprint = Identity::fingerprint_public_pem(key);
    if (proof.server_fingerprint != fingerprint ||
        !is_signed_by(key, SERVER_PROOF, proof.signed_fields(), proof.server_signature))
        return _fail("The server identity proof was invalid.");
    _server_proof = proof;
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
    submit_client_identity_proof.ask_host(to_value(ClientIdentityProof{
        .attempt_id = _server_proof->attempt_id,
        .session_id = _server_proof->session_id,
        .client_fingerprint = _session.get_local_identity_fingerprint(),
        .client_signature = _session.sign_local_action(CLIENT_PROOF, _server_proof->signed_fields())}));
}

void SessionHandshake::_on_profile_requested(int) {
    if (_session.state != NetworkSession::AUTHENTICATING || !_is_host_proven()) return;
    if (_client_nonce.empty()) return; // once: a signature takes time
    const NetworkProfilePreferences& profile = *_session._with.profile;
    ClientHello hello{.local_profile_id = profile.profile_id,
                      .display_name = profile.display_name,
                      .client_nonce = std::exchange(_client_nonce, {}),
                      .cosmetic_snapshot = _session._local_appearance,
                      .identity_fingerprint = _session.get_local_identity_fingerprint()};
    hello.identity_signature = _session.sign_local_action(CLIENT_PROFILE, hello.signed_fields());
    submit_client_hello.ask_host(to_value(hello));
}

void SessionHandshake::_on_server_hello(int, const Value& data) {
    if (_session.state != NetworkSession::AUTHENTICATING) return;
    ServerHello hello;
    Entries<ServerHello>::read_into(hello, data); // what else is unsound in it doesn't matter
    if (!hello.accepted || !hello.protocol_version || !hello.rejection_code ||
        Text::length(hello.session_id) > MOST_SESSION_ID_LENGTH)
        return _fail("The server sent an invalid handshake response.");
    if (!*hello.accepted) return _fail(Protocol::rejection_text(*hello.rejection_code));
    if (hello.protocol_version != Protocol::PROTOCOL_VERSION)
        return _fail(Protocol::rejection_text(Protocol::PROTOCOL_MISMATCH));
    if (!Protocol::FISH_QUALITY_CAPABILITY.is_in(hello.capability_flags))
        return _fail("This server does not support fish quality data.");
    if (!_is_host_proven()) return _fail("The server sent an invalid handshake response.");
    _join(hello);
}

void SessionHandshake::_join(const ServerHello& hello) {
    _session._session_id = hello.session_id;
    _session._server = hello;
    _session._server.server_display_name = Text::first(hello.server_display_name, MOST_SERVER_NAME_LENGTH);
    _session._server.capability_flags = Protocol::sanitized_capabilities(hello.capability_flags);
    _session._roster.clear();
    std::vector<std::string> capabilities = Protocol::ids_of(Protocol::CLIENT_CAPABILITIES);
    std::erase(capabilities, std::string_view(Protocol::JOBS_CAPABILITY));
    _session._enter_own_record(instance().network().id(), capabilities);
    _session._connection_deadline = 0;
    _session._set_state(NetworkSession::JOINED_CLIENT,
                        format("Connected • %d / %d players", hello.player_count, hello.max_players));
    _session.join_authenticated.emit();
}

void SessionHandshake::_on_spawn_list(int sender, const Value& entries) {
    if (!_session.is_joined_client() || !entries.to_list()) return;
    for (const Value& data : *entries.to_list() | std::views::take(NetworkSession::MOST_PLAYERS))
        if (const auto entry = Entries<SpawnEntry>::read(data)) _apply_spawn_entry(*entry);
    _session._emit_peer_count();
    // Everybody is known now. What was said meanwhile may be heard.
    instance().network().admit(sender);
}

void SessionHandshake::_on_peer_spawn(int, const SpawnEntry& entry) {
    if (!_session.is_joined_client()) return;
    _apply_spawn_entry(entry);
    _session._emit_peer_count();
}

void SessionHandshake::_apply_spawn_entry(const SpawnEntry& entry) {
    if (!is_entry_authentic(entry)) return;
    PlayerSpawnService& avatars = *_session._with.spawn_service;
    const bool has_place = entry.position.size() == 3;
    Transform place = avatars.get_spawn_transform_for_index(0);
    if (has_place) place.position = Vec3(entry.position[0], entry.position[1], entry.position[2]);
    place.rotation = yaw_rotation(entry.yaw);

    if (entry.peer_id == _session.get_local_peer_id()) {
        Player* avatar = avatars.get_avatar(entry.peer_id);
        if (!avatar || !has_place) return;
        MovementSnapshot snapshot = avatar->make_network_snapshot(entry.peer_id);
        snapshot.position = place.position;
        snapshot.visual_yaw = entry.yaw;
        return avatar->apply_network_teleport(snapshot);
    }

    PeerRegistry& roster = _session._roster;
    if (!roster.has_peer(entry.peer_id) && roster.size() < NetworkSession::MOST_PLAYERS &&
        roster.add_peer(entry.peer_id, entry.profile_id, entry.display_name, Protocol::PROTOCOL_VERSION,
                        instance().clock().unix_seconds(), entry.identity_fingerprint,
                        Identity::normalize_public_pem(entry.identity_public_key),
                        Protocol::sanitized_capabilities(entry.capability_flags)) &&
        roster.get_peer(entry.peer_id)->identity_authenticated) {
        _session._archive_identity(*roster.get_peer(entry.peer_id));
        _session._observe_identity(*roster.get_peer(entry.peer_id));
    }
    const std::shared_ptr<PeerRecord> record = roster.get_peer(entry.peer_id);
    if (!record) return;
    record->appearance_snapshot = _session.looks().sanitized_snapshot(entry.appearance);
    if (!has_place) return;
    if (Player* avatar = avatars.spawn_remote_player(entry.peer_id, place))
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
