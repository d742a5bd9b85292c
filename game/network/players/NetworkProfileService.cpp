/*
 * Changes the local player's name, look and voice, and shows the changes of others. apply_profile
 * signs a request and keeps it in _pending; the host parks an accepted one in _parked; the player
 * saves it and confirms; only then does the host show it and send it to everybody with its proof.
 * Where no host can be asked, the change is saved straight away. Name checks run beside this, and
 * only the answer to the latest one is announced.
 */
#include "game/network/players/NetworkProfileService.h"

#include "engine/crypto/Crypto.h"
#include "game/network/HostRequests.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAppearanceStore.h"

namespace Protocol = NetworkProfileProtocol;

namespace {

constexpr size_t MOST_MESSAGE_LENGTH = 120;
constexpr const char* NO_ANSWER = "The host did not answer. Try in your own game.";

// A host may suggest anything.
std::vector<std::string> sound_names(std::vector<std::string> names) {
    // Unusable names go before the rest is counted, so they take no places: of five names with two
    // bad ones, three remain.
    std::erase_if(names, std::not_fn(&NetworkProfilePreferences::is_valid_display_name));
    if (names.size() > Protocol::MAX_SUGGESTIONS) names.resize(Protocol::MAX_SUGGESTIONS);
    return names;
}

// Whether this is the player's own choice of name and look.
bool is_signed_by(const NetworkSession& session, int peer_id, const Protocol::ProfileChange& change) {
    // The host asks this of a request, and the receivers of a snapshot ask it again. The
    // fingerprint must be the one the session knows for this peer, so a signed change can't be
    // passed off as somebody else's.
    const std::shared_ptr<PeerRecord> record = session.get_peer_record(peer_id);
    return record && change.sender_fingerprint == record->identity_fingerprint &&
           session.verify_peer_action(peer_id, Protocol::SIGNATURE_DOMAIN, change.signed_fields(),
                                      change.sender_signature);
}

} // namespace

NetworkProfileService::NetworkProfileService(NetworkSession& session, NetworkProfilePreferences& profile,
                                             PlayerAppearanceStore& appearance, PlayerSpawnService& avatars)
    : _session(session), _profile(profile), _appearance(appearance), _avatars(avatars) {
    appearance.load_preferences();
    session.game_over.connect(this, &NetworkProfileService::_on_game_over);
    session.peer_authenticated.connect(this, &NetworkProfileService::_on_peer_authenticated);
    session.peer_removed.connect(this, &NetworkProfileService::_on_peer_removed);
    // A new name may take or free the one being checked.
    session.peer_display_name_changed.connect(this, &NetworkProfileService::_repeat_check);
}

const std::string& NetworkProfileService::get_persisted_name() const { return _profile.display_name; }
const Dictionary& NetworkProfileService::get_persisted_appearance() const {
    return _appearance.get_snapshot();
}
const std::string& NetworkProfileService::get_persisted_voice_id() const { return _profile.voice_id; }
const std::string& NetworkProfileService::get_persisted_speech_speed_id() const {
    return _profile.speech_speed_id;
}
std::string NetworkProfileService::get_identity_fingerprint() const {
    return _session.get_local_identity_fingerprint();
}

void NetworkProfileService::_on_game_over() {
    _parked.clear();
    forget_name_check();
    // _pending is emptied before the signal goes out, so a change that a listener starts in
    // response is not lost, and timers still running find nothing to finish. Several waiting
    // changes give one signal.
    if (!std::exchange(_pending, {}).empty()) apply_finished.emit(false, NO_ANSWER);
}

void NetworkProfileService::forget_name_check() {
    _latest_check_id.clear();
    _latest_check_name.clear();
}

bool NetworkProfileService::_can_ask_host() const {
    // Without the capability the game goes on as if there were nobody to ask: names count as free
    // and changes are saved at once.
    return _session.is_gameplay_session_active() &&
           _session.supports_server_capability(NetworkProtocol::PROFILE_CAPABILITY);
}

// ---- Who has which name

bool NetworkProfileService::_name_conflicts(int peer_id, const std::string& name) const {
    const std::vector<int> ids = _session.get_authenticated_peer_ids();
    // The peer himself is left out, so keeping his own name is no conflict. Names that merely look
    // alike count as the same.
    return std::ranges::any_of(ids, [&](int id) {
        return id != peer_id && Text::look_alike(_session.get_peer_record(id)->display_name, name);
    });
}

std::vector<std::string> NetworkProfileService::_make_suggestions(int peer_id,
                                                                  const std::string& name) const {
    std::vector<std::string> suggestions;
    // Tries 2 to 999 and stops at three free names, so there may be fewer. If only "Ann" and "Ann
    // 2" count as taken, the result is "Ann 3", "Ann 4" and "Ann 5".
    for (int number = 2; suggestions.size() < Protocol::MAX_SUGGESTIONS && number < 1000; ++number) {
        const std::string ending = format(" %d", number);
        // The name is shortened to make room for the number. With a limit of 24, " 2" leaves 22
        // characters of it and " 10" leaves 21.
        const std::string candidate =
            Text::first(name, NetworkProtocol::MAX_DISPLAY_NAME_LENGTH - ending.size()) + ending;
        if (!_name_conflicts(peer_id, candidate)) suggestions.push_back(candidate);
    }
    return suggestions;
}

NetworkProfileService::NameAnswer NetworkProfileService::_answer(int peer_id,
                                                                 const NameQuestion& question) const {
    const std::string name = Text::trim(question.display_name);
    // The remaining fields keep their defaults: no conflict and no suggestions.
    if (!_name_conflicts(peer_id, name)) return {question.request_id};
    return {question.request_id, true, _make_suggestions(peer_id, name)};
}

std::string NetworkProfileService::request_name_check(const std::string& display_name) {
    // A new id makes the answers to earlier checks stale, and _announce drops them.
    const std::string id = _latest_check_id = Crypto::random_id();
    const std::string name = _latest_check_name = Text::trim(display_name);
    // If the name is invalid or there is no host to ask, a result without conflict is announced at
    // once, so conflict_result fires before the caller has the returned id.
    if (NetworkProfilePreferences::is_valid_display_name(name) && _can_ask_host())
        submit_name_check.ask_host({id, _session.get_session_id(), name});
    else
        _announce({id});
    return id;
}

void NetworkProfileService::_on_name_check(int sender, const NameQuestion& question) {
    // A question from another session or from somebody not authenticated gets no answer.
    if (_session.is_host() && _session.is_authenticated_peer(sender) &&
        question.session_id == _session.get_session_id())
        receive_name_check.answer(sender, _answer(sender, question));
}

void NetworkProfileService::_on_name_checked(int, const NameAnswer& answer) {
    _announce({answer.request_id, answer.has_conflict, sound_names(answer.suggestions)});
}

void NetworkProfileService::_announce(const NameAnswer& answer) {
    if (answer.request_id == _latest_check_id) conflict_result.emit(answer);
}

// Once everybody knows of the change that made it necessary.
void NetworkProfileService::_repeat_check() {
    later([this] {
        // Tested when this runs and not when it was planned, since the check may be forgotten or
        // the game over by then. The name is passed as a copy because request_name_check
        // overwrites _latest_check_name.
        if (!_latest_check_name.empty() && _session.is_gameplay_session_active())
            request_name_check(std::string(_latest_check_name));
    });
}

// ---- Changing name and look

bool NetworkProfileService::apply_profile(const std::string& display_name, const Value& appearance,
                                          bool use_anyway, const std::string& voice_id,
                                          const std::string& speed_id) {
    if (!NetworkProfilePreferences::is_valid_display_name(display_name) ||
        !_session.looks().validate_snapshot(appearance) || !AnimaleseVoiceProfiles::is_valid(voice_id) ||
        !AnimaleseVoiceProfiles::is_valid_speed(speed_id)) {
        // False means refused here and now. True only means that the change is under way; how it
        // ends is told by apply_finished.
        apply_finished.emit(false, "Check the player name and appearance choices.");
        return false;
    }
    const std::string id = Crypto::random_id();
    ProfileChange request{{id, _session.get_session_id(), Text::trim(display_name)}};
    request.appearance = *appearance.to_dictionary();
    request.use_anyway = use_anyway;
    request.sender_fingerprint = get_identity_fingerprint();
    // Signed last, because the signature covers all the fields set above, the sender's fingerprint
    // among them.
    request.sender_signature =
        _session.sign_local_action(Protocol::SIGNATURE_DOMAIN, request.signed_fields());
    // Stored before anybody is asked, since _finish finds the change by its id. Voice and speed
    // are not part of the request and wait here until it is saved.
    _pending[id] = {request, voice_id, speed_id};
    if (!_can_ask_host()) {
        // A result with nothing but an id counts as accepted, so this goes straight on to saving.
        _finish({id});
        return true;
    }
    // The timer below is never cancelled. If the answer comes first, _finish no longer finds the
    // id when the time is up; if the answer comes later, it is ignored in the same way.
    submit_profile_apply.ask_host(request);
    // An older host says nothing to a look that it doesn't know.
    after(HostRequest::MOST_PATIENCE,
          [this, id] { _finish({.request_id = id, .accepted = false, .message = NO_ANSWER}); });
    return true;
}

void NetworkProfileService::_on_apply(int sender, const ProfileChange& change) {
    if (!_session.is_host() || !_session.is_authenticated_peer(sender) ||
        change.session_id != _session.get_session_id() || !is_signed_by(_session, sender, change))
        return;
    // Worked out even if the player wants the name anyway, so that he still hears of the conflict.
    const NameAnswer answer = _answer(sender, change);
    const bool is_accepted = !answer.has_conflict || change.use_anyway;
    // Nothing is shown yet: the change waits until the sender confirms that he has saved it. A
    // newer one from the same sender takes its place.
    if (is_accepted) _parked[sender] = change;
    receive_profile_result.answer(sender,
                                  {change.request_id, is_accepted, answer.has_conflict, answer.suggestions,
                                   is_accepted ? "" : "That name is already in use in this game."});
}

void NetworkProfileService::_on_result(int, const ProfileResult& result) {
    _finish({result.request_id, result.accepted, result.conflict, sound_names(result.suggestions),
             Text::visible(result.message, MOST_MESSAGE_LENGTH)});
}

void NetworkProfileService::_finish(const ProfileResult& result) {
    // Taking the change out lets it finish only once, whether by an answer or by the timer.
    const auto pending = _pending.extract(result.request_id);
    if (pending.empty()) return;
    if (!result.accepted) {
        // Sent for every refusal, also where conflict is false, as when the host did not answer.
        conflict_result.emit({result.request_id, result.conflict, result.suggestions});
        return apply_finished.emit(false, result.message);
    }
    _save(pending.mapped());
}

// All of it or nothing.
void NetworkProfileService::_save(const Change& change) {
    // Copies of the old values, since the members will already hold the new ones if the look can't
    // be saved.
    const std::string name = _profile.display_name, voice_id = _profile.voice_id,
                      speed_id = _profile.speech_speed_id;
    const auto fail = [this] { apply_finished.emit(false, "Profile could not be saved."); };
    const auto finish = [=, this](bool is_saved) {
        if (is_saved) return _on_kept(change);
        // The profile is already saved at this point, so it has to be saved once more with its old
        // values.
        _profile.set_profile_identity(name, voice_id, speed_id);
        fail();
    };
    // Profile and look are saved one after the other. If the first fails, set_profile_identity has
    // restored the profile itself and only the failure is left to tell. It wouldn't call back at
    // all for values it refuses, but apply_profile has checked them by the same rules.
    _profile.set_profile_identity(change.request.display_name, change.voice_id, change.speed_id,
                                  [=, this](bool is_saved) {
                                      if (!is_saved) return fail();
                                      _appearance.save_snapshot(change.request.appearance, finish);
                                  });
}

void NetworkProfileService::_on_kept(const Change& change) {
    const Dictionary& appearance = change.request.appearance;
    forget_name_check(); // the name is settled
    const int own_id = _session.get_local_peer_id();
    _session.set_local_appearance_snapshot(appearance);
    // The host published nothing when it accepted; this confirmation makes it do so. Outside a
    // joined game neither branch may apply, and the change stays local.
    if (_can_ask_host())
        confirm_profile_saved.ask_host(change.request.request_id);
    else if (_session.is_joined_client())
        _session.update_local_display_name(std::string(_profile.display_name)); // all that this host knows
    if (Player* avatar = _avatars.get_avatar(own_id)) {
        avatar->apply_appearance_snapshot(appearance);
        avatar->apply_animalese_voice_id(change.voice_id);
    }
    apply_finished.emit(true, "Profile saved.");
}

// ---- Telling the others

void NetworkProfileService::_on_saved(int sender, const std::string& request_id) {
    const auto parked = _parked.find(sender);
    // The ids must match, or a late confirmation of an earlier change would publish a newer one
    // that isn't saved yet.
    if (parked == _parked.end() || parked->second.request_id != request_id) return;
    // Moved out first, since erasing the entry destroys it.
    const ProfileChange change = std::move(parked->second);
    _parked.erase(parked);
    const std::shared_ptr<PeerRecord> record = _session.get_peer_record(sender);
    const std::string& name = change.display_name; // to the letter, or its signature is void
    if (!record || !_show(sender, name, change.appearance)) return;
    // The proof is kept in the record so that _on_peer_authenticated can hand it to those who join
    // later.
    record->authorize(Protocol::authorization_of(change), name, change.appearance);
    broadcast_profile_snapshot.to_all(sender, name, change.appearance, record->profile_authorization);
}

void NetworkProfileService::_on_peer_authenticated(int peer_id, const std::string&) {
    // Whoever joins missed the earlier broadcasts, so he is sent the present name, look and proof
    // of each authenticated peer.
    for (const int id : _session.get_authenticated_peer_ids()) {
        const std::shared_ptr<PeerRecord> record = _session.get_peer_record(id);
        broadcast_profile_snapshot.to(peer_id, id, record->display_name, record->authorized_appearance,
                                      record->profile_authorization);
    }
}

void NetworkProfileService::_on_peer_removed(int peer_id) {
    // A change that was never confirmed goes with its sender, and his name may now be free for the
    // one being checked.
    _parked.erase(peer_id);
    _repeat_check();
}

void NetworkProfileService::_on_snapshot(int, int peer_id, const std::string& display_name,
                                         const Value& appearance, const Value& authorization) {
    const Dictionary* proof = authorization.to_dictionary();
    if (!proof) return;
    // Name and look arrive beside the proof and are put back into it, so the signature is checked
    // against just what would be shown.
    const auto change = Protocol::authorized_change(*proof, display_name, appearance);
    if (!change || !is_signed_by(_session, peer_id, *change)) return;
    // Listeners get the look from the record, as it was applied, and not the one received.
    if (_show(peer_id, display_name, appearance))
        profile_snapshot_changed.emit(
            {peer_id, display_name, _session.get_peer_record(peer_id)->appearance_snapshot});
}

// What this game doesn't know of a look is replaced by what it knows.
bool NetworkProfileService::_show(int peer_id, const std::string& display_name,
                                  const Value& appearance) const {
    // Only what is shown here is adapted. _on_saved passes on the look as it came, because the
    // signature covers that one.
    const Dictionary look = _session.looks().sanitized_snapshot(appearance);
    // If the session refuses the profile, the avatar keeps its old look and the callers announce
    // nothing.
    if (!_session.apply_canonical_profile(peer_id, display_name, look)) return false;
    if (Player* avatar = _avatars.get_avatar(peer_id)) avatar->apply_appearance_snapshot(look);
    return true;
}
