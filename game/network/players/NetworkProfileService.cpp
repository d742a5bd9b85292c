#include "game/network/players/NetworkProfileService.h"

#include "engine/crypto/Crypto.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAppearanceStore.h"

using Protocol = NetworkProfileProtocol;

namespace {

constexpr size_t MOST_MESSAGE_LENGTH = 120;

List as_list(const std::vector<std::string>& names) { return List(names.begin(), names.end()); }

std::vector<std::string> read_suggestions(const Value& list) {
    std::vector<std::string> names;
    for (const Value& name : *list.to_list())
        if (names.size() < Protocol::MAX_SUGGESTIONS && name.to_text() &&
            NetworkProfilePreferences::is_valid_display_name(*name.to_text()))
            names.push_back(*name.to_text());
    return names;
}

// Whether this is the player's own choice of name and look.
bool is_signed_by(const NetworkSession& session, int peer_id, const Value& request) {
    const std::shared_ptr<PeerRecord> record = session.get_peer_record(peer_id);
    const Bytes* signature = request["sender_signature"].to_bytes();
    return record && signature && request["sender_fingerprint"] == record->identity_fingerprint &&
           session.verify_peer_action(peer_id, Protocol::SIGNATURE_DOMAIN,
                                      Protocol::signature_fields(request), *signature);
}

} // namespace

void NetworkProfileService::setup(NetworkSession& session, NetworkProfilePreferences& profile,
                                  PlayerAppearanceStore& appearance, PlayerSpawnService& avatars) {
    _session = &session;
    _profile = &profile;
    _appearance = &appearance;
    _avatars = &avatars;
    appearance.load_preferences();
    session.state_changed.connect(this, &NetworkProfileService::_on_state_changed);
    session.peer_authenticated.connect(this, &NetworkProfileService::_on_peer_authenticated);
    session.peer_removed.connect(this, &NetworkProfileService::_on_peer_removed);
    session.peer_display_name_changed.connect(this, &NetworkProfileService::_repeat_check);
}

const std::string& NetworkProfileService::get_persisted_name() const { return _profile->display_name; }
const Dictionary& NetworkProfileService::get_persisted_appearance() const {
    return _appearance->get_snapshot();
}
const std::string& NetworkProfileService::get_persisted_voice_id() const { return _profile->voice_id; }
const std::string& NetworkProfileService::get_persisted_speech_speed_id() const {
    return _profile->speech_speed_id;
}
std::string NetworkProfileService::get_identity_fingerprint() const {
    return _session ? _session->get_local_identity_fingerprint() : std::string();
}

void NetworkProfileService::_on_state_changed() {
    if (_session->state != NetworkSession::INACTIVE) return;
    _pending.clear();
    _parked.clear();
    _forget_check();
}

void NetworkProfileService::_forget_check() {
    _latest_check_id.clear();
    _latest_check_name.clear();
}

bool NetworkProfileService::_can_ask_host() const {
    return _session->is_gameplay_session_active() &&
           _session->supports_server_capability(NetworkProtocol::PROFILE_CAPABILITY);
}

// ---- Who has which name

bool NetworkProfileService::_name_conflicts(int peer_id, const std::string& name) const {
    const std::vector<int> ids = _session->get_authenticated_peer_ids();
    return std::ranges::any_of(ids, [&](int id) {
        return id != peer_id && Text::look_alike(_session->get_peer_record(id)->display_name, name);
    });
}

std::vector<std::string> NetworkProfileService::_make_suggestions(int peer_id,
                                                                  const std::string& name) const {
    std::vector<std::string> suggestions;
    for (int number = 2; suggestions.size() < Protocol::MAX_SUGGESTIONS && number < 1000; ++number) {
        const std::string ending = format(" %d", number);
        const std::string candidate =
            Text::first(name, NetworkProtocol::MAX_DISPLAY_NAME_LENGTH - ending.size()) + ending;
        if (!_name_conflicts(peer_id, candidate)) suggestions.push_back(candidate);
    }
    return suggestions;
}

NetworkProfileService::Verdict NetworkProfileService::_decide(int peer_id, const Value& request) const {
    const std::string name = Text::trim(*request["display_name"].to_text());
    Verdict verdict{.conflict = _name_conflicts(peer_id, name)};
    if (!verdict.conflict) return verdict;
    verdict.suggestions = _make_suggestions(peer_id, name);
    verdict.accepted = request["use_anyway"] == true;
    if (!verdict.accepted) verdict.message = "That name is already in use in this game.";
    return verdict;
}

std::string NetworkProfileService::request_name_check(const std::string& display_name) {
    const std::string id = _latest_check_id = Crypto::random_id();
    const std::string name = _latest_check_name = Text::trim(display_name);
    const Dictionary request{
        {"request_id", id}, {"session_id", _session->get_session_id()}, {"display_name", name}};
    if (NetworkProfilePreferences::is_valid_display_name(name) && _can_ask_host())
        submit_name_check.ask_host(request);
    else
        _announce_check(id, {});
    return id;
}

void NetworkProfileService::_on_name_check(int sender, const Value& request) {
    if (!_session->is_host() || !_session->is_authenticated_peer(sender) ||
        !Protocol::valid_check_request(request) || request["session_id"] != _session->get_session_id())
        return;
    const Verdict verdict = _decide(sender, request);
    receive_name_check.answer(sender, Dictionary{{"request_id", request["request_id"]},
                                                 {"has_conflict", verdict.conflict},
                                                 {"suggestions", as_list(verdict.suggestions)}});
}

void NetworkProfileService::_on_name_checked(int, const Value& answer) {
    const std::string* id = answer["request_id"].to_text();
    const std::optional<bool> conflict = answer["has_conflict"].to_boolean();
    if (id && conflict && answer["suggestions"].to_list())
        _announce_check(*id, {.conflict = *conflict, .suggestions = read_suggestions(answer["suggestions"])});
}

void NetworkProfileService::_announce_check(const std::string& request_id, const Verdict& verdict) {
    if (request_id == _latest_check_id)
        conflict_result.emit({request_id, verdict.conflict, verdict.suggestions});
}

// Once everybody knows of the change that made it necessary.
void NetworkProfileService::_repeat_check() {
    later([this] {
        if (!_latest_check_name.empty() && _session->is_gameplay_session_active())
            request_name_check(std::string(_latest_check_name));
    });
}

// ---- Changing name and look

bool NetworkProfileService::apply_profile(const std::string& display_name, const Value& appearance,
                                          bool use_anyway, const std::string& voice_id,
                                          const std::string& speed_id) {
    if (!NetworkProfilePreferences::is_valid_display_name(display_name) ||
        !_session->looks().validate_snapshot(appearance) || !AnimaleseVoiceProfiles::is_valid(voice_id) ||
        !AnimaleseVoiceProfiles::is_valid_speed(speed_id)) {
        apply_finished.emit(false, "Check the player name and appearance choices.");
        return false;
    }
    const std::string id = Crypto::random_id();
    Dictionary request{{"request_id", id},
                       {"session_id", _session->get_session_id()},
                       {"display_name", Text::trim(display_name)},
                       {"appearance", appearance},
                       {"use_anyway", use_anyway},
                       {"sender_fingerprint", get_identity_fingerprint()}};
    request.set("sender_signature",
                _session->sign_local_action(Protocol::SIGNATURE_DOMAIN, Protocol::signature_fields(request)));
    _pending[id] = {request, voice_id, speed_id};
    if (_can_ask_host())
        submit_profile_apply.ask_host(request);
    else
        _finish(id, {});
    return true;
}

void NetworkProfileService::_on_apply(int sender, const Value& request) {
    if (!_session->is_host() || !_session->is_authenticated_peer(sender) ||
        !Protocol::valid_apply_request(_session->looks(), request) ||
        request["session_id"] != _session->get_session_id() || !is_signed_by(*_session, sender, request))
        return;
    const Verdict verdict = _decide(sender, request);
    if (verdict.accepted) _parked[sender] = *request.to_dictionary();
    receive_profile_result.answer(sender, Dictionary{{"request_id", request["request_id"]},
                                                     {"accepted", verdict.accepted},
                                                     {"conflict", verdict.conflict},
                                                     {"suggestions", as_list(verdict.suggestions)},
                                                     {"message", verdict.message}});
}

void NetworkProfileService::_on_result(int, const Value& answer) {
    const std::string* id = answer["request_id"].to_text();
    const std::optional<bool> accepted = answer["accepted"].to_boolean(),
                              conflict = answer["conflict"].to_boolean();
    if (id && accepted && conflict && answer["suggestions"].to_list())
        _finish(*id, {*accepted, *conflict, read_suggestions(answer["suggestions"]),
                      Text::first(answer["message"].text_or(""), MOST_MESSAGE_LENGTH)});
}

void NetworkProfileService::_finish(const std::string& request_id, const Verdict& verdict) {
    const auto pending = _pending.extract(request_id);
    if (pending.empty()) return;
    if (!verdict.accepted) {
        conflict_result.emit({request_id, verdict.conflict, verdict.suggestions});
        return apply_finished.emit(false, verdict.message);
    }
    const Change& change = pending.mapped();
    if (!_save(change)) return apply_finished.emit(false, "Profile could not be saved.");

    const Dictionary& request = change.request;
    _forget_check(); // the name is settled
    const int own_id = _session->get_local_peer_id();
    _session->set_local_appearance_snapshot(request["appearance"]);
    if (_can_ask_host())
        confirm_profile_saved.ask_host(request_id);
    else if (_session->is_joined_client())
        _session->update_local_display_name(std::string(_profile->display_name)); // all that this host knows
    _show(own_id, request["appearance"]);
    if (Player* avatar = _avatars->get_avatar(own_id)) avatar->apply_animalese_voice_id(change.voice_id);
    apply_finished.emit(true, "Profile saved.");
}

// All of it or nothing.
bool NetworkProfileService::_save(const Change& change) {
    const std::string name = _profile->display_name, voice_id = _profile->voice_id,
                      speed_id = _profile->speech_speed_id;
    const Dictionary& request = change.request;
    if (!_profile->set_profile_identity(*request["display_name"].to_text(), change.voice_id, change.speed_id))
        return false;
    if (_appearance->save_snapshot(request["appearance"])) return true;
    _profile->set_profile_identity(name, voice_id, speed_id);
    return false;
}

// ---- Telling the others

void NetworkProfileService::_on_saved(int sender, const std::string& request_id) {
    const auto parked = _parked.find(sender);
    if (parked == _parked.end() || parked->second["request_id"] != request_id) return;
    const Dictionary request = std::move(parked->second);
    _parked.erase(parked);
    const std::shared_ptr<PeerRecord> record = _session->get_peer_record(sender);
    const std::string& name = *request["display_name"].to_text(); // to the letter, or its signature is void
    if (!record || !_session->apply_canonical_profile(sender, name, request["appearance"])) return;
    Dictionary authorization;
    for (const char* key :
         {"request_id", "session_id", "sender_fingerprint", "sender_signature", "use_anyway"})
        authorization.set(key, request[key]);
    record->profile_authorization = authorization;
    record->authorized_display_name = name;
    _show(sender, request["appearance"]);
    broadcast_profile_snapshot.to_all(sender, name, request["appearance"], authorization);
}

void NetworkProfileService::_on_peer_authenticated(int peer_id, const std::string&) {
    for (const int id : _session->get_authenticated_peer_ids()) {
        const std::shared_ptr<PeerRecord> record = _session->get_peer_record(id);
        broadcast_profile_snapshot.to(peer_id, id, record->display_name, record->appearance_snapshot,
                                      record->profile_authorization);
    }
}

void NetworkProfileService::_on_peer_removed(int peer_id) {
    _parked.erase(peer_id);
    _repeat_check();
}

void NetworkProfileService::_on_snapshot(int, int peer_id, const std::string& display_name,
                                         const Value& appearance, const Value& authorization) {
    if (!authorization.to_dictionary()) return;
    if (Dictionary update = *authorization.to_dictionary(); !update.empty()) {
        update.set("display_name", display_name);
        update.set("appearance", appearance);
        if (!is_signed_by(*_session, peer_id, update)) return;
    }
    if (!_session->apply_canonical_profile(peer_id, display_name, appearance)) return;
    _show(peer_id, appearance);
    profile_snapshot_changed.emit({peer_id, display_name, *appearance.to_dictionary()});
}

void NetworkProfileService::_show(int peer_id, const Value& appearance) const {
    if (Player* avatar = _avatars->get_avatar(peer_id)) avatar->apply_appearance_snapshot(appearance);
}
