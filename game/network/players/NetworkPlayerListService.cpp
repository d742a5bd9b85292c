/*
 * Builds the player list from the session's records and carries out muting, blocking, removing and
 * banning. Signals from the session and the stores drive it: a change of roster first meets the
 * newcomers, hiding blocked ones and telling the host of them, and then announces the list anew. A
 * player's blocks travel to the host through submit_block_policy, and the host keeps them as pairs
 * of fingerprints for pair_is_blocked. What is remembered of peers and blocks belongs to one game:
 * it is dropped piece by piece as peers leave and altogether when the game is over.
 */
#include "game/network/players/NetworkPlayerListService.h"

#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"

NetworkPlayerListService::NetworkPlayerListService(const Collaborators& collaborators)
    : _with(collaborators) {
    using Self = NetworkPlayerListService;
    NetworkSession& session = _with.session;
    session.peer_identity_observed.connect(this, &Self::_on_peer_observed);
    session.peer_authenticated.connect(this, &Self::_on_roster_changed);
    session.peer_count_changed.connect(this, &Self::_on_roster_changed);
    session.peer_removed.connect(this, &Self::_on_peer_removed);
    session.peer_display_name_changed.connect(this, &Self::_on_name_changed);
    session.game_over.connect(this, &Self::_on_game_over);
    session.state_changed.connect(this, &Self::_announce_change);
    _with.relationships.relationship_changed.connect(this, &Self::_on_relationship_changed);
    _with.host_bans.bans_changed.connect(this, &Self::_announce_change);
    // The connections above only bring later changes, so whoever is already authenticated by now
    // has to be met here.
    _on_roster_changed();
}

void NetworkPlayerListService::set_surface_drawing_service(SessionArtwork& artwork) {
    _artwork = &artwork;
    // The signal's two numbers are dropped; listeners fetch what they need through
    // get_session_artwork_counts.
    artwork.session_artwork_changed.connect(this, [this](int, int) { session_artwork_changed.emit(); });
    // The counts jump from 0 and 0 to those of the artwork just set, so listeners are told at
    // once.
    session_artwork_changed.emit();
}

// ---- The list

std::vector<PlayerListEntry> NetworkPlayerListService::get_entries() {
    const NetworkSession& session = _with.session;
    std::vector<PlayerListEntry> entries;
    for (const int peer_id : session.get_authenticated_peer_ids()) {
        const std::shared_ptr<PeerRecord> record = session.get_peer_record(peer_id);
        const std::string& fingerprint = record->identity_fingerprint;
        const bool is_host = peer_id == NetworkPeer::HOST, is_local = peer_id == session.get_local_peer_id();
        const bool is_blocked = is_locally_blocked(fingerprint);
        // The player himself stays in the list even if the store should hold a block on his own
        // fingerprint.
        if (!record->identity_authenticated || (is_blocked && !is_local)) continue;
        // These only decide what is offered. kick and ban check again for themselves that the
        // local player is the host and the target is not.
        const bool can_remove = is_local_host() && !is_local && !is_host;
        // A peer without a verdict counts as KNOWN, so nothing special is said of him.
        const auto verdict = _verdicts.find(peer_id);
        entries.push_back({.peer_id = peer_id,
                           .full_fingerprint = fingerprint,
                           .compact_fingerprint = NetworkIdentityCrypto::compact_suffix(fingerprint),
                           .display_name = record->shown_name(),
                           .is_host = is_host,
                           .is_local_player = is_local,
                           .continuity_state = verdict != _verdicts.end()
                                                   ? verdict->second.status
                                                   : std::string(KnownPlayerStore::KNOWN),
                           .ping_to_host_ms = session.get_peer_rtt_ms(peer_id),
                           .muted = _with.relationships.is_muted(fingerprint),
                           .blocked = is_blocked,
                           .can_kick = can_remove,
                           .can_ban = can_remove});
    }
    // The least important key is sorted first, and the stable sorts after it keep that order among
    // equals. Fingerprints thus settle the order of equal names, which would otherwise be free to
    // change from call to call. By name we may have Amy, Bob (local), Cid, Zoe (host); the next
    // step gives Bob, Amy, Cid, Zoe, and the last one Zoe, Bob, Amy, Cid. std::greater puts true
    // before false.
    std::ranges::sort(entries, {}, &PlayerListEntry::full_fingerprint);
    std::ranges::stable_sort(entries, &Text::natural_less, &PlayerListEntry::display_name);
    std::ranges::stable_sort(entries, std::greater(), &PlayerListEntry::is_local_player);
    std::ranges::stable_sort(entries, std::greater(), &PlayerListEntry::is_host);
    return entries;
}

int NetworkPlayerListService::get_connected_count() const { return _with.session.get_player_count(); }
int NetworkPlayerListService::get_max_players() const { return _with.session.get_session_max_players(); }
bool NetworkPlayerListService::is_local_host() const { return _with.session.is_host(); }

// Searches only authenticated peers. 0 stands for nobody, and callers use the result as a
// condition.
int NetworkPlayerListService::_find_peer(const std::string& fingerprint) const {
    for (const int peer_id : _with.session.get_authenticated_peer_ids())
        if (_with.session.get_peer_record(peer_id)->identity_fingerprint == fingerprint) return peer_id;
    return 0;
}

// ---- Who comes and goes

// The store remembers whoever was met, so a moment later nobody would seem new any more.
void NetworkPlayerListService::_on_peer_observed(int peer_id, const std::string& status) {
    // The name is kept with the status because the status was given for that name;
    // _on_name_changed compares against it.
    _verdicts[peer_id] = {_with.session.get_peer_record(peer_id)->display_name, status};
}

// A stranger may take a friend's name later, or give one back. A new look alone says nothing.
void NetworkPlayerListService::_on_name_changed(int peer_id, const std::string& name) {
    // Somebody judged KNOWN keeps that verdict under whatever name, and a peer without a verdict
    // gets none here. For the others the new name is stored together with its new status, so that
    // the next change is compared with the right one.
    const auto found = _verdicts.find(peer_id);
    if (found != _verdicts.end() && found->second.status != KnownPlayerStore::KNOWN &&
        found->second.name != name)
        found->second = {name, _with.known_players.newcomer_status(
                                   _with.session.get_peer_record(peer_id)->identity_fingerprint, name)};
    _announce_change();
}

void NetworkPlayerListService::_on_roster_changed() {
    // Blocked newcomers are hidden and reported before listeners hear of the change.
    _meet_newcomers();
    _announce_change();
}

void NetworkPlayerListService::_meet_newcomers() {
    for (const int peer_id : _with.session.get_authenticated_peer_ids()) {
        const std::string& fingerprint = _with.session.get_peer_record(peer_id)->identity_fingerprint;
        // emplace fails for an id that is already there, so a peer is met once per stay however
        // often the roster changes. The local player is entered too, but is neither hidden nor
        // reported.
        if (!_met.emplace(peer_id, fingerprint).second || peer_id == _with.session.get_local_peer_id())
            continue;
        const bool is_blocked = is_locally_blocked(fingerprint);
        _with.spawn_service.set_peer_presentation_visible(peer_id, !is_blocked);
        // Only blocks are reported, since the host takes a pair it has not heard of as unblocked.
        if (is_blocked) _tell_host(fingerprint, true);
    }
}

void NetworkPlayerListService::_on_peer_removed(int peer_id) {
    // The fingerprint is taken out first, because the blocks below are keyed by it and not by the
    // peer id. For a peer never met, operator[] makes an empty entry, which the next line removes
    // again.
    const std::string fingerprint = std::exchange(_met[peer_id], {});
    _met.erase(peer_id);
    _verdicts.erase(peer_id);
    // The host drops its pairs with this player as well, so the block must count as untold, or it
    // would not be reported when he comes back and the player changes it.
    _told_blocks.erase(fingerprint);
    // Pairs go whichever side he was on. When A leaves, (A, B) and (C, A) go and (B, C) stays.
    std::erase_if(_blocks, [&](const auto& block) {
        return block.first == fingerprint || block.second == fingerprint;
    });
    _announce_change();
}

void NetworkPlayerListService::_on_game_over() {
    // The host has the same peer id in every game. Left in _met, it would make the next host pass
    // for somebody already met, and a block on him would go unreported.
    _met.clear();
    _verdicts.clear();
    _told_blocks.clear();
    _blocks.clear();
}

// ---- Muting and blocking

std::vector<Dictionary> NetworkPlayerListService::get_relationships() {
    return _with.relationships.get_records();
}

bool NetworkPlayerListService::set_muted(const std::string& fingerprint, const std::string& display_name,
                                         bool value) {
    // Nobody can mute himself: the comparison fails first and the store is not touched.
    return fingerprint != _with.session.get_local_identity_fingerprint() &&
           _with.relationships.set_muted(fingerprint, display_name, value);
}

bool NetworkPlayerListService::set_blocked(const std::string& fingerprint, const std::string& display_name,
                                           bool value) {
    // This only changes the store. Hiding the avatar and telling the host follow in
    // _on_relationship_changed, once the store reports the change.
    return fingerprint != _with.session.get_local_identity_fingerprint() &&
           _with.relationships.set_blocked(fingerprint, display_name, value);
}

bool NetworkPlayerListService::is_locally_blocked(const std::string& fingerprint) const {
    return _with.relationships.is_blocked(fingerprint);
}

void NetworkPlayerListService::_on_relationship_changed(const std::string& fingerprint) {
    // The signal says whose relationship changed but not how, so the present state is read from
    // the store and compared with what the host was told.
    const bool is_blocked = is_locally_blocked(fingerprint);
    if (const int peer_id = _find_peer(fingerprint))
        _with.spawn_service.set_peer_presentation_visible(peer_id, !is_blocked);
    // A mute is nobody else's business.
    if (is_blocked != _told_blocks.contains(fingerprint)) _tell_host(fingerprint, is_blocked);
    relationship_filters_changed.emit();
    _announce_change();
}

void NetworkPlayerListService::_tell_host(const std::string& fingerprint, bool is_blocked) {
    // Without a running game nothing is noted as told either, so _told_blocks holds only what was
    // really sent to the host.
    if (!_with.session.is_gameplay_session_active()) return;
    if (is_blocked)
        _told_blocks.insert(fingerprint);
    else
        _told_blocks.erase(fingerprint);
    submit_block_policy.ask_host(fingerprint, is_blocked);
}

void NetworkPlayerListService::_on_block_policy(int sender, const std::string& target, bool is_blocked) {
    // The blocker is taken from the sender's record and not from the message, so a player can set
    // or lift only blocks of his own.
    const std::shared_ptr<PeerRecord> record = _with.session.get_peer_record(sender);
    if (is_local_host() && record && NetworkIdentityCrypto::valid_fingerprint(target) &&
        target != record->identity_fingerprint)
        _set_block(record->identity_fingerprint, target, is_blocked);
}

void NetworkPlayerListService::_set_block(const std::string& blocker, const std::string& target,
                                          bool is_blocked) {
    if (!is_blocked) {
        // Only this direction is lifted. If both blocked each other, (target, blocker) remains and
        // pair_is_blocked still says true.
        _blocks.erase({blocker, target});
        return;
    }
    // Who isn't here is reported again when he comes.
    if (_find_peer(target)) _blocks.emplace(blocker, target);
    // Emitted for a repeated block too, and for a target who isn't here.
    pair_blocked.emit(blocker, target);
}

bool NetworkPlayerListService::pair_is_blocked(const std::string& first, const std::string& second) const {
    // The pairs are stored by direction but asked for without one, so the order of the two
    // arguments doesn't matter. Anywhere but on the host the answer is false.
    return is_local_host() && (_blocks.contains({first, second}) || _blocks.contains({second, first}));
}

// ---- Removing and banning

bool NetworkPlayerListService::_finish(bool success, const char* message) {
    // Hands the outcome back so that callers can report and return in one statement.
    moderation_finished.emit(success, message);
    return success;
}

// By who he is and not by his place in the list: whoever joins, leaves and changes his name without pause
// must not be able to keep himself or his friends here.
bool NetworkPlayerListService::kick(const std::string& fingerprint) {
    const int peer_id = _find_peer(fingerprint);
    // 0 means that nobody with this fingerprint is here. All these refusals share one message.
    if (!is_local_host() || !peer_id || peer_id == NetworkPeer::HOST)
        return _finish(false, "That player is no longer connected.");
    const bool is_removed = _with.session.kick_authenticated_peer(peer_id, fingerprint);
    return _finish(is_removed, is_removed ? "Player removed." : "Player could not be removed.");
}

bool NetworkPlayerListService::ban(const std::string& fingerprint, const std::string& display_name) {
    const int peer_id = _find_peer(fingerprint);
    // Unlike in kick, a peer id of 0 is no ground for refusal, so that somebody who has just left
    // can still be banned. The conditions run in order: the store is written only on a host and
    // never for the host himself.
    if (!is_local_host() || peer_id == NetworkPeer::HOST ||
        !_with.host_bans.ban(_with.session.get_host_identity_fingerprint(), fingerprint, display_name))
        return _finish(false, "Ban could not be saved.");
    // The ban is saved before the removal; if saving fails, he stays in the game. Once it is saved
    // the call has succeeded, and is_removed only chooses the words.
    const bool is_removed = _with.session.kick_authenticated_peer(peer_id, fingerprint, true);
    _finish(true, is_removed ? "Player banned." : "Ban saved.");
    return true;
}

std::vector<Dictionary> NetworkPlayerListService::get_bans() {
    // Bans are filed under the host's own fingerprint, so it goes along with each call to the
    // store.
    return is_local_host() ? _with.host_bans.get_bans(_with.session.get_host_identity_fingerprint())
                           : std::vector<Dictionary>();
}

bool NetworkPlayerListService::unban(const std::string& fingerprint) {
    // The outcome is only returned; unlike kick and ban, this doesn't emit moderation_finished.
    return is_local_host() &&
           _with.host_bans.unban(_with.session.get_host_identity_fingerprint(), fingerprint);
}

std::pair<int, int> NetworkPlayerListService::get_session_artwork_counts() const {
    return _artwork ? std::pair(_artwork->get_canvas_count(), _artwork->get_painted_cell_count())
                    : std::pair(0, 0);
}

bool NetworkPlayerListService::reset_session_artwork() {
    // Refused without a message: moderation_finished is emitted only when clearing was really
    // tried.
    if (!is_local_host() || !_artwork) return false;
    const bool is_clear = _artwork->clear_session_artwork();
    return _finish(is_clear, is_clear ? "Session artwork cleared." : "Session artwork could not be cleared.");
}
