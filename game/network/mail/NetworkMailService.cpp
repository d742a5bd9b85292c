/*
 * Sends signed letters, with or without a gift, between the players of one game and keeps their
 * mailboxes in step with the host. One object holds both halves: the player's side works on
 * _pending and _letters, the host's side on _held and _results, which are filled here only on a
 * host. A letter goes from send_letter through submit_mail to _on_submitted, which checks it,
 * files it in _held and delivers copies that arrive in _on_letter. Later states are set in _held
 * by _set_state and reach the copies the same way. The order of delivery matters, because a
 * mailbox takes in a letter only under the conditions of _is_expected.
 */
#include "game/network/mail/NetworkMailService.h"

#include "engine/crypto/Crypto.h"
#include "game/fish/FishPool.h"
#include "game/items/ItemCatalog.h"
#include "game/network/mail/GiftHandover.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/session/NetworkSession.h"
#include "game/progression/PlayerAssetReservationService.h"

namespace Protocol = NetworkMailProtocol;
using Gift = PlayerAssetReservationService;

namespace {

// MAX_LEDGER bounds the results that a host remembers for each sender, MOST_LETTERS the copies in
// the mailbox of one machine.
constexpr size_t MAX_LEDGER = 256, MOST_LETTERS = 500; // of one player
constexpr const char *GONE = "That player is no longer connected.", *FAILED = "Letter could not be sent.";
// send_letter signs under this name, and _refusal and _is_genuine verify under it, so the three
// have to agree.
constexpr const char* SIGNED_AS = "mail_send";

} // namespace

NetworkMailService::NetworkMailService(const Collaborators& collaborators)
    : _with(collaborators), _gifts(add_new<GiftHandover>("GiftHandover", *this)) {
    NetworkSession& session = _with.session;
    session.peer_authenticated.connect(this, &NetworkMailService::_on_peer_came);
    session.peer_count_changed.connect(this, [this](int, int) { peers_changed.emit(); });
    session.peer_display_name_changed.connect(this,
                                              [this](int, const std::string&) { peers_changed.emit(); });
    session.peer_removed.connect(this, &NetworkMailService::_on_peer_left);
    session.game_over.connect(this, &NetworkMailService::_on_game_over);
    // Where this machine is not the host, _held is empty and the call finds nothing to cancel.
    _with.people.pair_blocked.connect(this, &NetworkMailService::_cancel_between);
    // Blocked people are left out of the mailbox, the unread count and the recipient choices, so
    // all three may differ once the filters change.
    _with.people.relationship_filters_changed.connect(this, [this] {
        _tell_change();
        peers_changed.emit();
    });
}

// ---- Writing

std::vector<NetworkMailService::Recipient> NetworkMailService::get_recipient_choices() const {
    struct Choice {
        int peer_id;
        std::string name, fingerprint;
    };
    std::vector<Choice> choices;
    for (const int peer : _with.session.get_authenticated_peer_ids()) {
        const auto record = _with.session.get_peer_record(peer);
        if (peer != _with.session.get_local_peer_id() &&
            !_with.people.is_locally_blocked(record->identity_fingerprint))
            choices.push_back({peer, record->shown_name(), record->identity_fingerprint});
    }
    std::ranges::stable_sort(choices, &Text::natural_less, &Choice::name);
    std::vector<Recipient> recipients;
    for (const Choice& choice : choices) {
        // The count includes the choice itself, so more than 1 means that somebody else looks the
        // same. Two players called Ann both get a suffix from their fingerprints, while a single
        // Bob keeps his bare name.
        const auto has_this_name = [&](const Choice& other) {
            return Text::look_alike(other.name, choice.name);
        };
        recipients.push_back({choice.peer_id, choice.name, choice.fingerprint});
        if (std::ranges::count_if(choices, has_this_name) > 1)
            recipients.back().label =
                format("%s · %s", choice.name, NetworkIdentityCrypto::compact_suffix(choice.fingerprint));
    }
    return recipients;
}

std::string NetworkMailService::get_local_display_name() const {
    const auto record = _with.session.get_peer_record(_with.session.get_local_peer_id());
    return record ? record->shown_name() : "Player";
}

// Reserving the gift is the last step that can refuse, so no refusal leaves a gift held back. One
// letter is under way at a time: _pending bars the next until _on_send_result or _on_game_over
// clears it.
bool NetworkMailService::send_letter(SendRequest letter) {
    const auto refuse = [this](const char* why) {
        operation_finished.emit(false, why);
        return false;
    };
    const NetworkSession& session = _with.session;
    const auto recipient = session.get_peer_record(letter.recipient_peer_id);
    if (_pending || !session.is_gameplay_session_active() || !recipient ||
        letter.recipient_peer_id == session.get_local_peer_id() ||
        _with.people.is_locally_blocked(recipient->identity_fingerprint) ||
        !session.supports_server_capability(Protocol::CAPABILITY))
        return refuse(GONE);
    // A new id for each attempt lets the host recognise a repeated submission and lets
    // _on_send_result match the answer with _pending.
    letter.request_id = Crypto::random_id("mail_request");
    letter.session_id = session.get_session_id();
    letter.body = Protocol::sanitize_body(letter.body);
    letter.sender_fingerprint = session.get_local_identity_fingerprint();
    letter.recipient_fingerprint = recipient->identity_fingerprint;
    // An empty reservation_id marks a letter without a gift, for which the reserving below is
    // skipped.
    letter.reservation_id =
        letter.attachment.type == LetterGift::NONE ? "" : Crypto::random_id("reservation");
    if (letter.body.empty() || !SendRequest::is_sound(letter)) return refuse(FAILED);
    if (!letter.reservation_id.empty() &&
        !_with.owned.reservations->reserve(letter.reservation_id, letter.attachment))
        return refuse("That gift is not available.");
    // The signature is made from the finished request, so the body has to be sanitized and the ids
    // filled in before this. Changing a signed field afterwards would make the checks of host and
    // reader fail.
    letter.sender_signature = session.sign_local_action(SIGNED_AS, Protocol::mail_signature_fields(letter));
    // This has to come before the asking. On a host the answers arrive before ask_host returns,
    // and both _is_expected and _on_send_result compare them with _pending.
    _pending = letter;
    submit_mail.ask_host(to_value(letter));
    return true;
}

void NetworkMailService::_on_send_result(int, const SendResult& result) {
    // An answer to another request, or one that comes when nothing is pending, changes nothing.
    if (!_pending || result.request_id != _pending->request_id) return;
    // A silently dropped letter counts as accepted, but it never reaches anybody who could take
    // its gift, so the reservation is released as after a refusal. For a delivered letter it
    // stays.
    if (!result.accepted || result.silent_drop) _with.owned.reservations->release(_pending->reservation_id);
    // Cleared before the signal, so that whoever hears operation_finished can send the next letter
    // at once.
    _pending.reset();
    const std::string message = Text::visible(result.message);
    operation_finished.emit(result.accepted, message.empty() ? FAILED : message);
}

// ---- Reading

const NetworkMailService::Kept* NetworkMailService::_find(const std::string& mail_id) const {
    // A deleted letter counts as absent here although its entry stays in _letters, which
    // _on_letter and _is_expected search directly.
    const auto found = _letters.find(mail_id);
    return found == _letters.end() || found->second.is_deleted ? nullptr : &found->second;
}

std::optional<NetworkMailService::Letter> NetworkMailService::get_letter(const std::string& mail_id) const {
    const Kept* kept = _find(mail_id);
    return kept ? std::optional(kept->letter) : std::nullopt;
}

bool NetworkMailService::is_local_recipient(const Letter& letter) const {
    return letter.recipient_peer_id == _with.session.get_local_peer_id();
}

// Whoever is blocked is neither heard nor spoken to.
bool NetworkMailService::_is_hidden(const Letter& letter) const {
    // The fingerprint tested is that of the other party: the writer of a received letter, the
    // recipient of a sent one.
    return _with.people.is_locally_blocked(is_local_recipient(letter) ? letter.sender_fingerprint
                                                                      : letter.recipient_fingerprint);
}

std::vector<NetworkMailService::Letter> NetworkMailService::get_local_letters(bool archived) const {
    std::vector<Letter> letters;
    for (const auto& [id, kept] : _letters)
        if (!kept.is_deleted && kept.is_archived == archived && !_is_hidden(kept.letter))
            letters.push_back(kept.letter);
    // Sorts downwards by the pair of unread and sequence. Unread 3, read 9 and unread 5 come out
    // as 5, 3, 9. A sent letter counts as unread here until its recipient has read it.
    std::ranges::sort(letters, std::greater(), [](const Letter& letter) {
        return std::pair(letter.state == Protocol::SENT_UNREAD, letter.sequence);
    });
    return letters;
}

int NetworkMailService::get_unread_count() const {
    // The list leaves out archived, deleted and hidden letters, so these do not count, and neither
    // do the player's own letters that others have yet to read.
    return int(std::ranges::count_if(get_local_letters(), [this](const Letter& letter) {
        return letter.state == Protocol::SENT_UNREAD && is_local_recipient(letter);
    }));
}

void NetworkMailService::_tell_change() {
    mailbox_changed.emit();
    unread_count_changed.emit(get_unread_count());
}

NetworkMailProtocol::Action NetworkMailService::_make_action(const std::string& mail_id) const {
    return {.request_id = Crypto::random_id("mail_action"),
            .session_id = _with.session.get_session_id(),
            .mail_id = mail_id};
}

// Only asks the host and leaves the local copy as it is. The state becomes READ when the host's
// letter comes back through _on_letter.
void NetworkMailService::mark_read(const std::string& mail_id) {
    const Kept* kept = _find(mail_id);
    if (kept && kept->letter.state == Protocol::SENT_UNREAD && is_local_recipient(kept->letter))
        submit_read.ask_host(_make_action(mail_id));
}

void NetworkMailService::accept_gift(const std::string& mail_id) {
    if (const auto letter = get_letter(mail_id)) _gifts.accept(*letter);
}

void NetworkMailService::decline_gift(const std::string& mail_id) {
    if (const auto letter = get_letter(mail_id)) _gifts.decline(*letter);
}

bool NetworkMailService::is_handing_over() const { return _gifts.is_under_way(); }

bool NetworkMailService::archive_local_letter(const std::string& mail_id, bool archived) {
    if (!_find(mail_id)) return false;
    // _find has shown that the entry exists, so indexing the map does not create an empty one.
    _letters[mail_id].is_archived = archived;
    _tell_change();
    return true;
}

bool NetworkMailService::is_letter_archived(const std::string& mail_id) const {
    const Kept* kept = _find(mail_id);
    return kept && kept->is_archived;
}

bool NetworkMailService::delete_local_letter(const std::string& mail_id) {
    const Kept* kept = _find(mail_id);
    if (!kept) return false;
    const Letter& letter = kept->letter;
    // A received gift that can still be answered, or whose acceptance is under way, keeps its
    // letter from being deleted. Sent letters and those without a gift can go in any state.
    const bool is_unanswered =
        Protocol::is_open(letter.state) || letter.state == Protocol::ACCEPTANCE_PENDING;
    if (is_local_recipient(letter) && letter.has_gift() && is_unanswered) return false;
    // The entry is marked, not erased. The host delivers open letters again when their reader
    // comes back, and without the entry such a letter would pass _is_expected and reappear.
    _letters[mail_id].is_deleted = true;
    _tell_change();
    return true;
}

void NetworkMailService::_on_letter(int, const Letter& letter) {
    if (letter.session_id != _with.session.get_session_id()) return;
    const auto known = _letters.find(letter.mail_id);
    if (known == _letters.end()) {
        // Both checks apply to the first arrival alone. Later ones don't need them, because body,
        // gift and names are never taken over again from a letter that is already known.
        if (!_is_expected(letter) || !_is_genuine(letter)) return;
        _letters[letter.mail_id].letter = letter;
        if (_letters.size() > MOST_LETTERS) _forget_one();
        return _tell_change();
    }
    // The host says how far it has come, which never goes back, and nothing else.
    Letter& kept = known->second.letter;
    // This relies on the order of the states, in which all those above ACCEPTANCE_PENDING are
    // final. A letter that is READ here ignores a repeated SENT_UNREAD, and one in a final state
    // ignores whatever comes.
    if (letter.state <= kept.state || kept.state > Protocol::ACCEPTANCE_PENDING) return;
    const Protocol::State before = std::exchange(kept.state, letter.state);
    if (letter.state == Protocol::ACCEPTANCE_PENDING) kept.transfer_id = letter.transfer_id;
    // The state before the change goes along, so that follow can tell which step was taken. It
    // gets a copy of the letter and so does not depend on the entry in _letters.
    _gifts.follow(before, Letter(kept));
    _tell_change();
}

// Whoever writes without end, under however many names, pushes away at most his own letters.
void NetworkMailService::_forget_one() {
    // Deleted letters count too, since they still take up room in _letters.
    std::map<std::string, int> written;
    for (const auto& [mail_id, kept] : _letters) ++written[kept.letter.sender_fingerprint];
    // The smallest tuple goes: first letters that need not stay, then those of the writer with the
    // most, then his oldest. If one writer has 300 received letters here and another 201, then
    // -300 is below -201 and the lowest sequence of the first is erased. Sent letters and those
    // with an acceptance under way go only when there are no others.
    const auto claim = [&](const auto& entry) {
        const Letter& letter = entry.second.letter;
        const bool must_stay = !is_local_recipient(letter) || letter.state == Protocol::ACCEPTANCE_PENDING;
        return std::tuple(must_stay, -written[letter.sender_fingerprint], letter.sequence);
    };
    _letters.erase(std::ranges::min_element(_letters, {}, claim));
}

// A letter comes once, and only to the two whose names its writer has signed.
bool NetworkMailService::_is_expected(const Letter& letter) const {
    const int local = _with.session.get_local_peer_id();
    const std::string own = _with.session.get_local_identity_fingerprint();
    const auto is_known = [&](const auto& entry) {
        return entry.second.letter.request_id == letter.request_id;
    };
    // The request_id is compared as well as the mail_id, so the same signed request can't enter
    // twice under two mail ids. Deleted letters still count as known.
    if (letter.state != Protocol::SENT_UNREAD || std::ranges::any_of(_letters, is_known)) return false;
    // The writer's own copy is taken only while its request is pending, which is why the host has
    // to deliver it before the result.
    if (letter.sender_peer_id == local)
        return letter.sender_fingerprint == own && _pending && letter.request_id == _pending->request_id;
    return letter.recipient_peer_id == local && letter.recipient_fingerprint == own;
}

bool NetworkMailService::_is_genuine(const Letter& letter) const {
    // The reader verifies the signature himself, with the fingerprint and key that the letter
    // carries, over the same fields that send_letter signed.
    return _with.session.verify_session_identity(letter.sender_fingerprint, letter.sender_public_key,
                                                 SIGNED_AS, Protocol::mail_signature_fields(letter),
                                                 letter.sender_signature);
}

void NetworkMailService::_on_game_over() {
    // Both halves are emptied before the change is told, so listeners find an empty mailbox. The
    // first letter of the next game has sequence 1 again.
    _pending.reset();
    _letters.clear();
    _held.clear();
    _results.clear();
    _last_number = 0;
    _gifts.end();
    _tell_change();
}

// ---- The host

void NetworkMailService::_on_submitted(int sender, const Value& data) {
    if (!_with.session.is_host() || !_with.session.is_authenticated_peer(sender)) return;
    SendRequest request;
    const bool is_sound = Entries<SendRequest>::read_into(request, data);
    // Results are kept for each sender by request_id. A repeated request gets its first answer
    // again and makes no second letter.
    std::deque<SendResult>& results = _results[sender];
    const auto known = std::ranges::find(results, request.request_id, &SendResult::request_id);
    if (known != results.end()) return receive_send_result.answer(sender, SendResult(*known));

    SendResult result{.request_id = request.request_id.empty() ? "invalid" : request.request_id};
    const bool is_ours = is_sound && request.session_id == _with.session.get_session_id();
    // _refusal returns an empty text when nothing stands against the letter, so the empty message
    // is what marks it as accepted.
    result.message = is_ours ? _refusal(sender, request) : FAILED;
    result.accepted = result.message.empty();
    // Only to those two: nobody learns whom others have blocked.
    result.silent_drop = result.accepted && _is_blocked(request);
    if (result.accepted) result.message = "Letter sent.";
    results.push_back(result);
    // With 257 results the oldest is dropped and 256 remain.
    if (results.size() > MAX_LEDGER) results.pop_front();
    if (result.accepted) {
        const Letter letter = _make_letter(sender, request);
        // A dropped letter is neither held nor delivered to its recipient, so it uses up none of
        // the writer's allowance and gets no later state.
        if (!result.silent_drop) _held[letter.mail_id] = letter;
        // The writer's copy has to go out before the result below. The result makes
        // _on_send_result clear _pending, and without that _is_expected would turn the copy away.
        _deliver(sender, letter);
        if (!result.silent_drop) _deliver(letter.recipient_peer_id, letter);
    }
    receive_send_result.answer(sender, result);
}

bool NetworkMailService::_is_blocked(const SendRequest& request) const {
    return _with.people.pair_is_blocked(request.sender_fingerprint, request.recipient_fingerprint);
}

// Reasons are tried in turn and the first that applies is returned; an empty text means that none
// does.
std::string NetworkMailService::_refusal(int sender, const SendRequest& request) const {
    const NetworkSession& session = _with.session;
    const int recipient = request.recipient_peer_id;
    const auto from = session.get_peer_record(sender), to = session.get_peer_record(recipient);
    if (recipient == sender || !to) return GONE;
    // Both fingerprints must match the host's own records of the two peers. A peer id that belongs
    // to somebody other than the person the letter was written for is thus refused.
    if (from->identity_fingerprint != request.sender_fingerprint ||
        to->identity_fingerprint != request.recipient_fingerprint ||
        !session.verify_peer_action(sender, SIGNED_AS, Protocol::mail_signature_fields(request),
                                    request.sender_signature))
        return "Letter identity could not be verified.";
    const bool is_dropped = _is_blocked(request);
    size_t sent = 0, sent_there = 0;
    // Letters of every state count, because answered ones stay in _held too. They leave it when
    // the writer goes, some time after the recipient goes, or when the game ends.
    for (const auto& [mail_id, letter] : _held) {
        sent += letter.sender_peer_id == sender;
        sent_there += letter.sender_peer_id == sender && letter.recipient_peer_id == recipient;
    }
    // The new letter is not yet among those counted, so a count equal to the limit already refuses
    // it. Dropped letters are exempt, as they are never put into _held.
    if (!is_dropped && sent >= Protocol::MAX_SESSION_LETTERS) return "The session mailbox is full.";
    if (!is_dropped && sent_there >= Protocol::MAX_RECIPIENT_LETTERS) return "That inbox is full.";
    return _is_valid_gift(request.attachment) ? "" : "That gift is not valid.";
}

bool NetworkMailService::_is_valid_gift(const LetterGift& gift) const {
    if (!_with.owned.reservations->validate_attachment(gift)) return false;
    // The fish travels as a whole record beside its catch_id, so the two have to name the same
    // catch. A favourite can't be given away.
    if (gift.type == LetterGift::FISH)
        return _with.owned.fish_catalog->read_catch(gift.fish) && gift.fish["catch_id"] == gift.catch_id &&
               gift.fish["is_favorited"] != true;
    // A consumable has to fit into one stack: with a max_stack of 10, ten pass and eleven do not.
    // Other types are done once validate_attachment has passed.
    return gift.type != LetterGift::CONSUMABLE ||
           gift.quantity <= _with.owned.item_catalog->get_item_by_id(gift.item_id)->max_stack;
}

NetworkMailService::Letter NetworkMailService::_make_letter(int sender, const SendRequest& request) {
    const auto from = _with.session.get_peer_record(sender);
    // Starts as a copy of the signed request, to which the host adds what only it decides: id,
    // sequence and sender. The state is not set here, and _is_expected takes a new letter only as
    // SENT_UNREAD.
    Letter letter{request};
    letter.mail_id = Crypto::random_id("mail");
    letter.sequence = ++_last_number;
    letter.sender_peer_id = sender;
    // Names and key come from the host's records of the two peers, not from the request.
    letter.sender_display_name = from->display_name;
    letter.recipient_display_name = _with.session.get_peer_record(request.recipient_peer_id)->display_name;
    letter.sender_public_key = from->identity_public_key;
    return letter;
}

NetworkMailService::Letter* NetworkMailService::_find_open(int sender, const Action& action) {
    const auto found = _held.find(action.mail_id);
    // An action counts only on the host, in the running game, from the letter's present recipient
    // and while the letter is open. The pointer leads into _held and holds only as long as the
    // entry does.
    const bool may_answer = _with.session.is_host() && found != _held.end() &&
                            action.session_id == _with.session.get_session_id() &&
                            found->second.recipient_peer_id == sender &&
                            Protocol::is_open(found->second.state);
    return may_answer ? &found->second : nullptr;
}

void NetworkMailService::_on_read(int sender, const Action& action) {
    const Letter* letter = _find_open(sender, action);
    // A second reading changes nothing, and a letter in another open state is not set back to
    // READ.
    if (letter && letter->state == Protocol::SENT_UNREAD) _set_state(action.mail_id, Protocol::READ);
}

// Both learn of it, if they are still there.
void NetworkMailService::_set_state(const std::string& mail_id, Protocol::State state) {
    const auto held = _held.find(mail_id);
    if (held == _held.end()) return; // the game ended meanwhile
    held->second.state = state;
    // A copy is sent out, because delivery to the host's own player can run _on_letter at once,
    // and what follows from that may change _held.
    const Letter letter = held->second;
    _deliver(letter.sender_peer_id, letter);
    _deliver(letter.recipient_peer_id, letter);
}

void NetworkMailService::_deliver(int peer, const Letter& letter) {
    // Somebody who is away is passed over. If he was the recipient and the letter is still open,
    // _on_peer_came delivers it when he returns.
    if (_with.session.is_authenticated_peer(peer)) receive_private_letter.answer(peer, letter);
}

void NetworkMailService::_end_letters(const std::function<bool(const Letter&)>& is_over,
                                      Protocol::State state) {
    std::vector<std::string> over; // whoever hears of one may change the others
    for (const auto& [mail_id, letter] : _held)
        if (Protocol::is_open(letter.state) && is_over(letter)) over.push_back(mail_id);
    // Ids are gathered instead of pointers, so an entry that has vanished meanwhile is simply not
    // found by _set_state.
    for (const std::string& mail_id : over) _set_state(mail_id, state);
}

void NetworkMailService::_cancel_between(const std::string& first, const std::string& second) {
    _end_letters(
        [&](const Letter& letter) {
            return (letter.sender_fingerprint == first && letter.recipient_fingerprint == second) ||
                   (letter.sender_fingerprint == second && letter.recipient_fingerprint == first);
        },
        Protocol::CANCELLED);
}

// He is known by his key, and finds what he has yet to answer.
void NetworkMailService::_on_peer_came(int peer, const std::string&) {
    const std::string& reader = _with.session.get_peer_record(peer)->identity_fingerprint;
    for (auto& [mail_id, letter] : _held) {
        if (letter.recipient_fingerprint != reader || !Protocol::is_open(letter.state)) continue;
        // The new id lets _find_open accept his answers and _deliver reach him. It also takes the
        // letter out of the delayed clearing in _on_peer_left, which looks for the old id.
        letter.recipient_peer_id = peer;
        // _is_expected takes an unknown letter only as SENT_UNREAD. One that was already READ is
        // therefore sent first as unread, to be stored, and then in its real state. A mailbox that
        // still has it ignores the first, as the state is no higher than its own.
        Letter unread = letter; // as every letter comes
        unread.state = Protocol::SENT_UNREAD;
        _deliver(peer, unread);
        _deliver(peer, letter);
    }
    peers_changed.emit();
}

void NetworkMailService::_on_peer_left(int peer) {
    constexpr double MOST_AWAY = 120; // seconds until nobody waits for his answers any more
    if (_with.session.is_host()) {
        // Runs while _held still has the letters, which are erased just below.
        _gifts.end_with(peer);
        // His own letters are recalled and dropped at once, while those written to him stay for a
        // time in case he returns.
        _forget_letters([peer](const Letter& letter) { return letter.sender_peer_id == peer; },
                        Protocol::ATTACHMENT_RECALLED);
        _results.erase(peer);
        // The session id is remembered, so letters of a new game begun within the 120 seconds are
        // left alone. If he came back under another peer id, his open letters carry that one and
        // no longer match.
        after(MOST_AWAY, [this, peer, game = _with.session.get_session_id()] {
            _forget_letters(
                [&](const Letter& letter) {
                    return letter.recipient_peer_id == peer && letter.session_id == game;
                },
                Protocol::CANCELLED);
        });
    }
    peers_changed.emit();
}

void NetworkMailService::_forget_letters(const std::function<bool(const Letter&)>& is_over,
                                         Protocol::State state) {
    // Ending comes first, since _set_state needs the entries in _held to tell both sides. The
    // erasing then takes all that match, including those no longer open, which also frees their
    // places in the counts of _refusal.
    _end_letters(is_over, state);
    std::erase_if(_held, [&](const auto& held) { return is_over(held.second); });
}
