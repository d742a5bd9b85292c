/*
 * Carries chat lines from a speaker through the host to everybody, and keeps the latest. The host
 * refuses a submitted line, answers a repeat with the stored message, or numbers the line and
 * relays it. On each machine, the host included, _keep drops repeats and lines whose signature
 * fails before they reach the history or a signal. A newcomer gets the last lines in one batch.
 * Comings and goings are noted at once but told from on_frame, at most one a frame.
 */
#include "game/network/chat/NetworkChatService.h"

#include <ranges>
#include <set>

#include "engine/core/Instance.h"
#include "engine/crypto/Crypto.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/network/session/NetworkSession.h"

namespace Protocol = NetworkChatProtocol;

namespace {

constexpr size_t MAX_LEDGER = 64, MAX_REJECTION_LENGTH = 80;
constexpr size_t MOST_HEARD = 5000; // of the last so many lines a host can repeat none
constexpr const char *PLAYER_LINE = "chat_send", *SYSTEM_LINE = "chat_system"; // what is signed

} // namespace

NetworkChatService::NetworkChatService(NetworkSession& session, PlayerRelationshipStore& relationships)
    : _session(session), _relationships(relationships) {
    session.peer_authenticated.connect(this, &NetworkChatService::_on_peer_came);
    session.peer_removed.connect(this, &NetworkChatService::_on_peer_left);
    session.game_over.connect(this, &NetworkChatService::_on_game_over);
    // A line keeps the is_hidden it came with, whoever is muted or unmuted later; listeners are
    // only told to read the history again.
    relationships.relationship_changed.connect(this, [this](const std::string&) { history_replaced.emit(); });
    set_frame_enabled(true);
}

bool NetworkChatService::is_sender_filtered(const std::string& fingerprint) const {
    return _relationships.is_muted(fingerprint);
}

std::vector<NetworkChatService::Message> NetworkChatService::get_history() const {
    std::vector<Message> visible;
    for (const Line& line : _history)
        if (!line.is_hidden) visible.push_back(line.message);
    return visible;
}

// ---- Speaking

bool NetworkChatService::send_local_message(const std::string& text) {
    const auto refuse = [this](const char* why) {
        send_rejected.emit(why);
        return false;
    };
    if (!_session.is_gameplay_session_active() || !_session.supports_server_capability(Protocol::CAPABILITY))
        return refuse("Chat is unavailable.");
    Protocol::Request request{.request_id = Crypto::random_id("chat_request"),
                              .session_id = _session.get_session_id(),
                              .body = Protocol::sanitize_body(text),
                              .sender_fingerprint = _session.get_local_identity_fingerprint()};
    if (request.body.empty()) return refuse("Message is empty or too long.");
    // Signed last, since the signature covers the cleaned body and both ids; a change after this
    // would make the check fail on the host.
    request.sender_signature = _session.sign_local_action(PLAYER_LINE, Protocol::signature_fields(request));
    submit_chat_message.ask_host(to_value(request));
    return true;
}

void NetworkChatService::_on_rejected(int, const std::string& why) {
    send_rejected.emit(Text::first(why, MAX_REJECTION_LENGTH));
}

// ---- The host

void NetworkChatService::_on_requested(int sender, const Value& data) {
    if (!_session.is_host() || !_session.is_authenticated_peer(sender)) return;
    Protocol::Request request;
    const bool is_sound = Entries<Protocol::Request>::read_into(request, data);
    // Refused before _guests is touched, so such a request leaves no entry and takes nothing from
    // the speaker's allowance.
    if (const std::string why = _refusal(sender, request, is_sound); !why.empty())
        return receive_chat_rejection.answer(sender, why);

    Guest& guest = _guests[sender];
    // Looked for before _may_speak, so asking again costs no allowance and brings the same message
    // with the same sequence number.
    const auto known = std::ranges::find(guest.said, request.request_id, &Message::request_id);
    if (known != guest.said.end()) return receive_chat_message.answer(sender, Message(*known));
    if (!_may_speak(guest)) return receive_chat_rejection.answer(sender, "Slow down.");

    Message message = _make_message(request);
    message.kind = Protocol::PLAYER;
    message.sender_peer_id = sender;
    // The name comes from the host's own record, which _refusal has found to exist; the signature
    // doesn't cover it.
    message.sender_display_name =
        Text::first(_session.get_peer_record(sender)->display_name, NetworkProtocol::MAX_DISPLAY_NAME_LENGTH);
    guest.said.push_back(message);
    if (guest.said.size() > MAX_LEDGER) guest.said.pop_front();
    _relay(message);
}

std::string NetworkChatService::_refusal(int sender, const Protocol::Request& request, bool is_sound) {
    if (!is_sound || request.session_id != _session.get_session_id()) return "Message could not be sent.";
    const auto record = _session.get_peer_record(sender);
    if (!record || record->identity_fingerprint != request.sender_fingerprint ||
        !_session.verify_peer_action(sender, PLAYER_LINE, Protocol::signature_fields(request),
                                     request.sender_signature))
        return "Message identity could not be verified.";
    return {};
}

// Says whether one more line fits, and notes its time only then, so a refused try doesn't lengthen
// the wait. After lines at 0, 0.2 and 0.4 seconds, one at 0.9 finds three within a second and is
// refused, while one at 1.5 finds none and goes. With five lines noted, the next waits until the
// oldest is more than 10 seconds old.
bool NetworkChatService::_may_speak(Guest& guest) const {
    const double now = instance().clock().seconds();
    std::erase_if(guest.spoken, [&](double time) { return now - time > WINDOW_SECONDS; });
    const size_t lately = std::ranges::count_if(guest.spoken, [&](double time) { return now - time <= 1; });
    if (lately >= BURST_COUNT || guest.spoken.size() >= WINDOW_COUNT) return false;
    guest.spoken.push_back(now);
    return true;
}

// Leaves kind at SYSTEM and sender_peer_id at 0, which suits the host's lines; _on_requested fills
// in both for a player. Both sorts share one count, so sequence gives the order in which the host
// accepted them.
NetworkChatService::Message NetworkChatService::_make_message(const Protocol::Request& words) {
    Message message{words};
    message.message_id = Crypto::random_id("chat");
    message.sequence = ++_last_said;
    return message;
}

bool NetworkChatService::broadcast_system_message(const std::string& text) {
    const std::string body = Protocol::sanitize_body(text);
    if (!_session.is_host() || body.empty()) return false;
    _say_as_host(body);
    return true;
}

void NetworkChatService::_say_as_host(const std::string& body) {
    Protocol::Request words{.request_id = Crypto::random_id("chat_system"),
                            .session_id = _session.get_session_id(),
                            .body = body,
                            .sender_fingerprint = _session.get_host_identity_fingerprint()};
    words.sender_signature = _session.sign_host_action(SYSTEM_LINE, Protocol::signature_fields(words));
    _relay(_make_message(words));
}

// The others first: whoever hears it here may answer at once, and theirs must come in the same order.
void NetworkChatService::_relay(const Message& message) {
    receive_chat_message.to_all(message);
    _on_message(NetworkPeer::HOST, message);
}

// ---- Hearing

void NetworkChatService::_on_message(int, const Message& message) {
    if (!_keep(message)) return;
    message_received.emit(message);
    if (message.kind == Protocol::PLAYER && message.sender_peer_id == _session.get_local_peer_id())
        local_message_confirmed.emit(message);
}

// False when there is nothing new to be heard.
bool NetworkChatService::_keep(const Message& message) {
    // Whoever repeats himself signs a new request, so a host can't do it for him.
    if (message.session_id != _session.get_session_id() ||
        std::ranges::find(_heard, message.request_id) != _heard.end() || !_is_genuine(message))
        return false;
    // Noted only after the signature has passed, so a false line can't use up the request id of a
    // true one. A hidden line is noted too.
    _heard.push_back(message.request_id);
    if (_heard.size() > MOST_HEARD) _heard.pop_front();
    const bool is_hidden = message.kind == Protocol::PLAYER && is_sender_filtered(message.sender_fingerprint);
    _history.push_back({message, is_hidden});
    if (_history.size() > Protocol::MAX_HISTORY) _history.pop_front();
    return !is_hidden;
}

// A speaker is known by his key, also when he has left or is back under another number.
bool NetworkChatService::_is_genuine(const Message& message) const {
    const List fields = Protocol::signature_fields(message);
    if (message.kind == Protocol::SYSTEM)
        return _session.verify_host_action(SYSTEM_LINE, fields, message.sender_signature);
    const auto record = _session.get_peer_record(message.sender_peer_id);
    if (record && record->identity_fingerprint != message.sender_fingerprint) return false;
    auto key = _session.find_session_key(message.sender_fingerprint);
    if (!key && _gone.contains(message.sender_fingerprint)) key = _gone.at(message.sender_fingerprint);
    return NetworkIdentityCrypto::verify_fields(key, PLAYER_LINE, fields, message.sender_signature);
}

void NetworkChatService::_on_history(int, const List& messages) {
    // Ids in _heard mean that lines of this game are already here, and older ones would be
    // appended behind them.
    if (messages.size() > Protocol::LATE_JOIN_HISTORY || !_heard.empty()) return; // it comes first
    for (const Value& data : messages) {
        const auto message = Entries<Message>::read(data);
        if (!message) continue;
        const std::string key = message->sender_public_key.value_or("");
        // The key counts only when its own fingerprint is the one that the line names. It stays in
        // _gone, because the speaker's later lines come without it.
        if (!key.empty() && NetworkIdentityCrypto::fingerprint_public_pem(key) == message->sender_fingerprint)
            _gone.try_emplace(message->sender_fingerprint, NetworkIdentityCrypto::load_public_key(key));
        _keep(*message); // nobody says it now
    }
    _gone.clear(); // they say no more
    history_replaced.emit();
}

// ---- Who comes and goes

void NetworkChatService::_on_peer_came(int peer, const std::string&) {
    constexpr size_t MOST_KNOWN = 1000;
    // Past 1000, everyone who has left is forgotten, and with him his key for later newcomers and
    // any leaving not yet told.
    if (_visitors.size() > MOST_KNOWN)
        std::erase_if(_visitors, [](const auto& known) { return !known.second.is_here; });
    const auto record = _session.get_peer_record(peer);
    // Found by identity, so whoever comes back under a new number keeps his told_here and his
    // purse, as long as he wasn't forgotten above.
    Visitor& visitor = _visitors[record->identity_fingerprint];
    visitor.record = record;
    visitor.is_here = true;

    List last;
    std::set<std::string> gone; // whose keys go along with their first lines
    // Two reversals round the take give the newest 50, oldest first: of 60 lines, the 11th to the
    // 60th. Lines hidden on this machine go along, since the newcomer's own muting decides what he
    // sees.
    for (const Line& line : _history | std::views::reverse | std::views::take(Protocol::LATE_JOIN_HISTORY) |
                                std::views::reverse) {
        Message message = line.message;
        const auto speaker = _visitors.find(message.sender_fingerprint);
        if (speaker != _visitors.end() && !speaker->second.is_here && gone.insert(speaker->first).second)
            message.sender_public_key = speaker->second.record->identity_public_key;
        last.push_back(to_value(message));
    }
    receive_chat_history.to(peer, last);
}

void NetworkChatService::_on_peer_left(int peer) {
    _guests.erase(peer);
    for (auto& [identity, visitor] : _visitors)
        if (visitor.record->peer_id == peer) visitor.is_here = false;
}

// Whoever comes and goes all the time would push away what others say. So it may be told later that he has
// left, and never when he is back by then. But whose leaving was told, his coming is told too. Whoever stays
// comes before those who have left.
void NetworkChatService::on_frame(double) {
    constexpr Budget OF_ONE{.at_once = 2, .per_second = 1.0 / 60}, OF_ALL{.at_once = 16, .per_second = 0.1};
    const double now = instance().clock().seconds();
    // Asks whether told_here has a value, not which. Once the loop below has skipped those with no
    // change, a player who is here and has one was last told as gone.
    const auto is_back = [](const Visitor& visitor) { return visitor.is_here && visitor.told_here; };
    const auto turn = [](const Visitor& visitor) {
        return std::pair(!visitor.is_here, visitor.record->peer_id);
    };
    Visitor* next = nullptr;
    for (auto& [identity, visitor] : _visitors) {
        // Nothing told counts as not here, so whoever comes and leaves before his turn isn't
        // mentioned at all.
        if (visitor.is_here == visitor.told_here.value_or(false)) continue;
        if (!is_back(visitor) &&
            !(_tellings.can_spend(OF_ALL, now) && visitor.tellings.can_spend(OF_ONE, now)))
            continue;
        if (!next || turn(visitor) < turn(*next)) next = &visitor;
    }
    if (!next) return;
    // A return is told without payment, even when both purses are empty, or the others would go on
    // believing that he had left.
    if (!is_back(*next)) _tellings.spend(OF_ALL, now), next->tellings.spend(OF_ONE, now);
    next->told_here = next->is_here;
    _say_as_host(format(next->is_here ? "%s joined." : "%s left.", next->record->shown_name()));
}

void NetworkChatService::_on_game_over() {
    _history.clear();
    // _on_history takes its lines only while this is empty, so ids left here would shut out the
    // history of the next game.
    _heard.clear();
    _guests.clear();
    _visitors.clear();
    _tellings = {};
    _last_said = 0;
    history_replaced.emit();
}
