/*
 * Keeps the roster, the avatars and the archive of met identities in step, on a host as on a
 * client. On a host, add() enters a newcomer in the roster, and introduce() then gives him an
 * avatar, sends him the list of players and announces him. On a client, received entries go
 * through _apply_entry(), which checks their proof before it fills the same roster and avatars.
 * begin() starts a game with the local player alone. Later names travel apart from the entries, by
 * way of the host, because an entry carries only what was signed.
 */
#include "game/network/session/RosterRelay.h"

#include <ranges>

#include "engine/core/VectorValue.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/session/MovementRelay.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"

using Crypto = NetworkIdentityCrypto;
using Protocol = NetworkProtocol;

namespace {

constexpr size_t MOST_ARCHIVED = 1000; // before those who have left are forgotten

} // namespace

RosterRelay::RosterRelay(NetworkSession& session, const NetworkSession::Collaborators& with,
                         PeerRegistry& roster, MovementRelay& movement)
    : _session(session), _with(with), _roster(roster), _movement(movement) {}

void RosterRelay::begin(int own_id, const std::vector<std::string>& capabilities) {
    const PlayerIdentityStore& identity = *_with.player_identity;
    _roster.clear();
    _roster.add_peer(own_id, _with.profile->profile_id, _with.profile->display_name,
                     Protocol::PROTOCOL_VERSION, instance().clock().unix_seconds(), identity.fingerprint,
                     identity.public_pem, capabilities);
    _roster.update_appearance(own_id, _session.get_local_appearance_snapshot());
    _archive_identity(*_roster.get_peer(own_id));
    // Remote avatars go before the id is registered. One of them may hold own_id from an earlier
    // game; registering first would overwrite its entry in the map and leave the avatar standing
    // in the scene.
    _with.spawn_service->clear_remote_players();
    _with.spawn_service->register_local_player(own_id);
    if (Player* avatar = _with.spawn_service->get_avatar(own_id)) {
        avatar->apply_appearance_snapshot(_session.get_local_appearance_snapshot());
        avatar->apply_animalese_voice_id(_with.profile->voice_id);
    }
}

void RosterRelay::clear() {
    _roster.clear();
    // _new_faces is left alone, so a host doesn't get a full budget again merely because a new
    // game begins.
    _archived_identities.clear();
    if (_with.spawn_service) _with.spawn_service->clear_remote_players();
}

void RosterRelay::tell_count() {
    _session.peer_count_changed.emit(_session.get_player_count(), _session.get_session_max_players());
}

// ---- Who is met

void RosterRelay::_archive_identity(const PeerRecord& record) {
    // Archived in normalized form, because has_met() normalizes the key it is asked about and
    // compares the two texts.
    const std::string pem = Crypto::normalize_public_pem(record.identity_public_key);
    // A key that doesn't yield the recorded fingerprint is left out, so find_key() can't give it
    // out under that fingerprint.
    if (Crypto::fingerprint_public_pem(pem) != record.identity_fingerprint) return;
    // Only those absent from the roster are dropped. From then on has_met() and find_key() no
    // longer know them, while the keys of present players stay.
    if (_archived_identities.size() >= MOST_ARCHIVED)
        std::erase_if(_archived_identities,
                      [this](const auto& met) { return !_roster.has_fingerprint(met.first); });
    _archived_identities[record.identity_fingerprint] = {pem, Crypto::load_public_key(pem)};
}

// Whoever fills a game with people makes nobody forget his friends: of one host's guests so many are
// remembered.
void RosterRelay::_observe_identity(const PeerRecord& record) {
    constexpr Budget NEW_FACES{.at_once = 100, .per_second = 1.0 / 600};
    KnownPlayerStore& known = *_with.known_players;
    const auto& [fingerprint, name] = std::tie(record.identity_fingerprint, record.display_name);
    // A fingerprint with a record costs nothing, since the purse is touched only for a new one.
    // The budget is 100 at once and one more every 600 seconds. When it is spent, the status is
    // still looked up and emitted, but by identity_status() in place of observe().
    const bool is_remembered =
        !known.get_record(fingerprint).empty() ||
        _new_faces[_session.get_host_identity_fingerprint()].spend(NEW_FACES, instance().clock().seconds());
    _session.peer_identity_observed.emit(record.peer_id, is_remembered
                                                             ? known.observe(fingerprint, name)
                                                             : known.identity_status(fingerprint, name));
}

bool RosterRelay::has_met(const std::string& fingerprint, std::string_view public_pem) const {
    const auto archived = _archived_identities.find(fingerprint);
    return archived != _archived_identities.end() &&
           archived->second.public_pem == Crypto::normalize_public_pem(public_pem);
}

// Empty both for a fingerprint that isn't archived and for one whose archived key holds no value,
// so an empty result doesn't mean that has_met() is false.
std::optional<PublicKey> RosterRelay::find_key(const std::string& fingerprint) const {
    const auto archived = _archived_identities.find(fingerprint);
    return archived == _archived_identities.end() ? std::nullopt : archived->second.key;
}

// Roster and avatar are gone before peer_removed goes out, so a listener can't look him up there
// any more. His archived identity stays, which is how has_met() still knows him afterwards.
void RosterRelay::remove(int peer_id) {
    _movement.forget_peer(peer_id);
    _roster.remove_peer(peer_id);
    _with.spawn_service->remove_peer(peer_id);
    receive_peer_despawn.to_all(peer_id);
    _session.peer_removed.emit(peer_id);
    tell_count();
}

// ---- The host tells

bool RosterRelay::add(int peer_id, const ClientHello& hello, const std::string& public_key) {
    if (!_roster.add_peer(peer_id, hello.local_profile_id, hello.display_name, Protocol::PROTOCOL_VERSION,
                          instance().clock().unix_seconds(), hello.identity_fingerprint, public_key,
                          Protocol::sanitized_capabilities(hello.capability_flags)))
        return false;
    PeerRecord& record = *_roster.get_peer(peer_id);
    record.appearance_snapshot = _session.looks().sanitized_snapshot(hello.cosmetic_snapshot);
    // The signed name and look are kept exactly as they came, beside the sanitized look that is
    // shown here. The proof covers the original, so passing on the sanitized one could make it
    // fail for the others.
    record.authorize(hello.authorization(), hello.display_name, hello.cosmetic_snapshot);
    _archive_identity(record);
    _observe_identity(record);
    return true;
}

// Call it only after add() has taken this id: the record is used without a check.
void RosterRelay::introduce(int peer_id) {
    const std::shared_ptr<PeerRecord> record = _roster.get_peer(peer_id);
    const std::vector<int> ids = _roster.get_peer_ids();
    // His rank among the ascending ids. With ids 1, 4 and 9, peer 9 gets index 2, and the search
    // for a free place starts there.
    const int index = int(std::ranges::find(ids, peer_id) - ids.begin());
    PlayerSpawnService& avatars = *_with.spawn_service;
    const Transform place = avatars.find_free_place(index);
    if (Player* avatar = avatars.spawn_remote_player(peer_id, place, true))
        avatar->apply_appearance_snapshot(record->appearance_snapshot);

    List entries;
    // The newcomer is in this list himself, which tells his machine where he begins. Somebody in
    // the roster who has no avatar yet is left out; his own introduce() announces him.
    for (const int id : ids)
        if (const Player* avatar = avatars.get_avatar(id))
            entries.push_back(to_value(_make_entry(*_roster.get_peer(id), avatar->world_transform())));
    receive_spawn_list.to(peer_id, entries);
    receive_peer_spawn.to_all(_make_entry(*record, place));
    // Entries carry the names that were signed. Some have changed since.
    for (const int id : ids) {
        const std::shared_ptr<PeerRecord> other = _roster.get_peer(id);
        // This has to follow the spawn list, because a client drops a name for an id that isn't in
        // its roster.
        if (other->display_name != other->authorized_display_name)
            receive_display_name.to(peer_id, id, other->display_name);
    }
    _session.peer_authenticated.emit(peer_id, std::string(record->display_name));
    tell_count();
}

// Name and look are the authorized ones, not the current ones, because the proof sent along with
// them covers just those.
SpawnEntry RosterRelay::_make_entry(const PeerRecord& record, const Transform& place) const {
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

// ---- The others listen

void RosterRelay::_on_spawn_list(int sender, const Value& entries) {
    if (!_session.is_joined_client() || !entries.to_list()) return;
    // Whatever exceeds MOST_PLAYERS is ignored, and an entry that can't be read is skipped without
    // losing the rest.
    for (const Value& data : *entries.to_list() | std::views::take(NetworkSession::MOST_PLAYERS))
        if (const auto entry = Entries<SpawnEntry>::read(data)) _apply_entry(*entry);
    tell_count();
    // Everybody is known now. What was said meanwhile may be heard.
    instance().network().admit(sender);
}

void RosterRelay::_on_peer_spawn(int, const SpawnEntry& entry) {
    if (!_session.is_joined_client()) return;
    _apply_entry(entry);
    tell_count();
}

// Taken by value, since the identity may be blanked here. The same peer may come more than once:
// his look is then applied again, but he isn't added twice.
void RosterRelay::_apply_entry(SpawnEntry entry) {
    if (!entry.is_authentic()) return;
    // An older host may prove nothing. Then nobody knows who he is.
    if (entry.profile_authorization.empty()) entry.identity_fingerprint = entry.identity_public_key = {};
    PlayerSpawnService& avatars = *_with.spawn_service;
    // Without exactly three numbers there is no place. Such a player still enters the roster but
    // gets no avatar, and an entry for the local player then does nothing.
    const bool has_place = entry.position.size() == 3;
    Transform place = avatars.get_spawn_transform_for_index(0);
    if (has_place) place.position = Vec3(entry.position[0], entry.position[1], entry.position[2]);
    place.rotation = yaw_rotation(entry.yaw);

    // For the local player the host only decides where he stands. The snapshot is taken from the
    // avatar as it is and just position and yaw are replaced; name and look are already known from
    // begin().
    if (entry.peer_id == _session.get_local_peer_id()) {
        Player* avatar = avatars.get_avatar(entry.peer_id);
        if (!avatar || !has_place) return;
        MovementSnapshot snapshot = avatar->make_network_snapshot(entry.peer_id);
        snapshot.position = place.position;
        snapshot.visual_yaw = entry.yaw;
        return avatar->apply_network_teleport(snapshot);
    }

    // Nobody could mute or block a host without a name.
    const bool has_name = NetworkProfilePreferences::is_valid_display_name(entry.display_name);
    const std::string name = has_name ? entry.display_name : NetworkProfilePreferences::UNCHOSEN_NAME;
    // The order matters: add_peer() runs only for an unknown peer while there is room, and its
    // effect stays even when the last test fails. Somebody without an authenticated identity is
    // thus in the roster, but is neither archived nor observed.
    if (!_roster.has_peer(entry.peer_id) && _roster.size() < NetworkSession::MOST_PLAYERS &&
        _roster.add_peer(entry.peer_id, entry.profile_id, name, Protocol::PROTOCOL_VERSION,
                         instance().clock().unix_seconds(), entry.identity_fingerprint,
                         Crypto::normalize_public_pem(entry.identity_public_key),
                         Protocol::sanitized_capabilities(entry.capability_flags)) &&
        _roster.get_peer(entry.peer_id)->identity_authenticated) {
        _archive_identity(*_roster.get_peer(entry.peer_id));
        _observe_identity(*_roster.get_peer(entry.peer_id));
    }
    const std::shared_ptr<PeerRecord> record = _roster.get_peer(entry.peer_id);
    // There is no record when the roster was full or add_peer() refused him. Then he gets no
    // avatar either.
    if (!record) return;
    record->appearance_snapshot = _session.looks().sanitized_snapshot(entry.appearance);
    if (!has_place) return;
    // An avatar that exists already is returned where it stands, so a repeated entry changes its
    // look but doesn't move it.
    if (Player* avatar = avatars.spawn_remote_player(entry.peer_id, place))
        avatar->apply_appearance_snapshot(record->appearance_snapshot);
}

void RosterRelay::_on_peer_despawn(int, int peer_id) {
    // The local player's own id is refused, so a host's message can't take him out of his own
    // roster.
    if (_session.is_joined_client() && peer_id > 0 && peer_id != _session.get_local_peer_id())
        remove(peer_id);
}

// ---- Names

void RosterRelay::_rename(int peer_id, const std::string& name) {
    if (_roster.update_display_name(peer_id, name)) _session.peer_display_name_changed.emit(peer_id, name);
}

void RosterRelay::rename_own(const std::string& name) {
    const int own_id = _session.get_local_peer_id();
    // The host's own name takes the path of a submitted one, so it meets the same check and is
    // sent to everybody. A client changes its own roster at once and asks the host only if that
    // offers the chat capability.
    if (_session.is_host()) return _on_display_name_submitted(own_id, name);
    _rename(own_id, name);
    if (_session.supports_server_capability(Protocol::CHAT_CAPABILITY)) submit_display_name.ask_host(name);
}

void RosterRelay::_on_display_name_submitted(int sender, const std::string& value) {
    if (!_session.is_host() || !_roster.has_peer(sender) ||
        !NetworkProfilePreferences::is_valid_display_name(value))
        return;
    const std::string name = Text::trim(value);
    _rename(sender, name);
    receive_display_name.to_all(sender, name);
}

// Only of those who can't sign it, or a host could call anybody by a friend's name.
void RosterRelay::_on_display_name_received(int, int peer_id, const std::string& value) {
    const std::shared_ptr<PeerRecord> record = _roster.get_peer(peer_id);
    if (record && !record->identity_authenticated && NetworkProfilePreferences::is_valid_display_name(value))
        _rename(peer_id, Text::trim(value));
}
