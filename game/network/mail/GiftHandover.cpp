/*
 * Moves a letter's gift from one player's save to the other's, with the players' side first and
 * the host's side after it. The host puts an accepted letter into _transfers and asks for one step
 * at a time; only the awaited peer's signed answer leads to the next. A step answered with false
 * ends the transfer as ATTACHMENT_RECALLED, the last one answered with true as ACCEPTED. The
 * players settle by that state in follow(), while _fates remembers how far an accepted gift got on
 * this machine.
 */
#include "game/network/mail/GiftHandover.h"

#include "engine/crypto/Crypto.h"
#include "game/collection/CollectionLog.h"
#include "game/fish/FishPool.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/network/session/NetworkSession.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/save/PlayerSaveManager.h"

namespace Protocol = NetworkMailProtocol;
using Gift = PlayerAssetReservationService;

namespace {

constexpr const char* STEP_NAMES[] = {"recipient_prepared", "sender_removed", "recipient_awarded"};
constexpr const char* ACCEPTANCE = "mail_accept";

// Gives each step a signing domain of its own, such as "gift_sender_removed" for step 1, so a
// signature for one step doesn't count for another.
std::string domain_of(int step) { return format("gift_%s", STEP_NAMES[step]); }

} // namespace

void GiftHandover::Acknowledgement::describe(Entries<Acknowledgement>& entries) {
    entries.add("transfer_id", &Acknowledgement::transfer_id, 1, Protocol::MAX_ID_LENGTH);
    // The range keeps the step a valid index into STEP_NAMES, which domain_of() and _fields() read
    // without a check.
    entries.add("step", &Acknowledgement::step, PREPARED, AWARDED);
    entries.add("is_applied", &Acknowledgement::is_applied);
    entries.add("signature", &Acknowledgement::signature, 0, NetworkIdentityCrypto::MAX_SIGNATURE_BYTES);
}

// Signer and host each fill this from their own copy of the letter, so a copy that differs in one
// of these fields fails the check.
List GiftHandover::_fields(const Letter& letter, Step step, bool is_applied) const {
    return {letter.session_id,
            letter.transfer_id,
            letter.mail_id,
            letter.sender_fingerprint,
            letter.recipient_fingerprint,
            STEP_NAMES[step],
            is_applied};
}

// ---- The player of this machine

void GiftHandover::accept(const Letter& letter) {
    if (const std::string obstacle = _find_obstacle(letter.attachment); !obstacle.empty())
        return _mail.operation_finished.emit(false, obstacle);
    // Has to be there before the host answers, as _on_prepare() ignores a letter without a fate. A
    // fate that exists already stays, so a request once REFUSED or TAKEN isn't wanted anew.
    _fates.try_emplace(letter.request_id, WANTED);
    Protocol::Action action = _mail._make_action(letter.mail_id);
    action.recipient_signature = _mail._with.session.sign_local_action(
        ACCEPTANCE, Protocol::acceptance_signature_fields(action, letter));
    submit_accept.ask_host(action);
}

void GiftHandover::decline(const Letter& letter) {
    submit_decline.ask_host(_mail._make_action(letter.mail_id));
}

void GiftHandover::follow(Protocol::State before, const Letter& letter) {
    if (Protocol::is_open(letter.state) || letter.state == Protocol::ACCEPTANCE_PENDING) return;
    // The disk may still be deciding whether the gift has left or arrived.
    const bool is_sent = !_mail.is_local_recipient(letter); // nobody knows once the game is over
    // The letter is captured by value, because _end() may run after the caller's reference is
    // gone.
    _mail._with.saves.after_writing([=, this] { _end(before, letter, is_sent); });
}

void GiftHandover::_end(Protocol::State before, const Letter& letter, bool is_sent) {
    const bool is_accepted = letter.state == Protocol::ACCEPTED;
    if (is_sent) {
        Gift& reservations = *_mail._with.owned.reservations;
        reservations.release(letter.reservation_id);
        // The hold covers a gift that is still here; the entry under the transfer_id covers one
        // that commit_removal() has taken out. Only ACCEPTED drops that entry for good.
        if (is_accepted)
            reservations.forget_sent_gift(letter.transfer_id);
        else
            reservations.return_sent_gift(letter.transfer_id);
        _mail._with.saves.begin_saving();
    } else if (before == Protocol::ACCEPTANCE_PENDING) {
        // Leaving REFUSED behind makes a second ending of the same letter harmless: it finds no
        // TAKEN and gives nothing up. For example, TAKEN with ATTACHMENT_RECALLED releases the
        // hold, removes the gift, saves and reports "Gift returned to sender."
        const Fate fate = std::exchange(_fates[letter.request_id], REFUSED);
        const bool has_come = fate == TAKEN && is_accepted;
        if (fate == TAKEN) _mail._with.owned.reservations->release(letter.request_id);
        // It arrived just as the sender left, who has it again, whether or not the disk is full now.
        if (fate == TAKEN && !is_accepted) {
            _give_up(letter.attachment);
            _mail._with.saves.begin_saving();
        }
        _mail.operation_finished.emit(has_come, has_come          ? "Gift accepted."
                                                : fate == REFUSED ? "Gift could not be transferred."
                                                                  : "Gift returned to sender.");
    }
}

void GiftHandover::end() {
    // Comes first, since a commit that finished later would set a fate or reserve a gift after
    // both have been cleared below.
    _mail._with.saves.finish_changes();
    _transfers.clear();
    // The entries stay as REFUSED instead of being erased, so an award that names one of these
    // requests again is answered with false.
    for (auto& [request_id, fate] : _fates) fate = REFUSED;
    Gift& reservations = *_mail._with.owned.reservations;
    reservations.release_all();
    if (reservations.get_sent_gifts().empty()) return;
    reservations.return_all_sent_gifts();
    _mail._with.saves.save_if_dirty();
}

bool GiftHandover::is_under_way() const {
    constexpr double NEWS_SECONDS = 0.5; // until both have heard how it ended
    // _last_end starts at -1, so even at clock 0 the difference is 1, more than 0.5, and a host
    // that has ended nothing yet doesn't count as busy.
    return !_transfers.empty() || instance().clock().seconds() - _last_end < NEWS_SECONDS ||
           std::ranges::any_of(_mail._letters, [](const auto& entry) {
               return entry.second.letter.state == Protocol::ACCEPTANCE_PENDING;
           });
}

// Finds only letters in ACCEPTANCE_PENDING, and only on the side asked for: is_sent means that
// this player is not the recipient. It returns a copy, which the save callbacks can keep while the
// letters change.
std::optional<GiftHandover::Letter> GiftHandover::_find(const std::string& transfer_id, bool is_sent) const {
    for (const auto& [id, kept] : _mail._letters)
        if (kept.letter.transfer_id == transfer_id && kept.letter.state == Protocol::ACCEPTANCE_PENDING &&
            _mail.is_local_recipient(kept.letter) != is_sent)
            return kept.letter;
    return std::nullopt;
}

// What the player can do something about. Then the gift stays in its letter.
std::string GiftHandover::_find_obstacle(const LetterGift& gift) const {
    const Belongings& own = _mail._with.owned;
    const ItemData* item = own.item_catalog->get_item_by_id(gift.item_id);
    if (gift.type == LetterGift::FISH && _is_cooler_full())
        return "Your cooler is full. Make room there first.";
    // Coins and unknown items give no text here; _has_room() judges them when the host asks for
    // the first step.
    if (gift.type != LetterGift::CONSUMABLE || !item || own.bag->can_add_item(gift.item_id, gift.quantity))
        return "";
    return format("Your bag has no room for %d more %s. Use some first.", gift.quantity, item->display_name);
}

bool GiftHandover::_is_cooler_full() const {
    const Belongings& own = _mail._with.owned;
    // Full begins at the capacity itself: with room for 20, 20 catches leave no place for another,
    // and more than 20 count as full too.
    return int(own.inventory->get_all_catches().size()) >= own.cooler_capacity->get_capacity();
}

bool GiftHandover::_has_room(const LetterGift& gift) const {
    if (!_mail._is_valid_gift(gift)) return false;
    const Belongings& own = _mail._with.owned;
    switch (gift.type) {
    case LetterGift::FISH_COIN:
        return own.wallet->can_credit(gift.amount);
    case LetterGift::FISH:
        // A catch whose id is in the inventory already is refused, so the same fish can't lie
        // there twice.
        return own.fish_catalog->take_catch(gift.fish) && !own.inventory->contains_catch_id(gift.catch_id) &&
               !_is_cooler_full();
    case LetterGift::CONSUMABLE:
        return own.bag->can_add_item(gift.item_id, gift.quantity);
    default:
        return false;
    }
}

bool GiftHandover::_take(const LetterGift& gift) const {
    // Checked again although _on_prepare() did so, because the player may have filled his bag or
    // cooler while the sender's step was running.
    if (!_has_room(gift)) return false;
    const Belongings& own = _mail._with.owned;
    if (gift.type == LetterGift::FISH_COIN) return own.wallet->credit(gift.amount);
    if (gift.type == LetterGift::CONSUMABLE) return own.bag->add_item(gift.item_id, gift.quantity);
    const auto fish_catch = own.fish_catalog->take_catch(gift.fish);
    own.inventory->add_catch(fish_catch);
    own.collection_log->mark_quality_discovered(fish_catch->fish_id, fish_catch->quality);
    // Success is read back from the inventory, so a catch that was not added makes the award fail.
    return own.inventory->contains_catch_id(fish_catch->catch_id);
}

// Undoes _take() and tells whether anything was removed, by which _on_taken() decides if another
// save is needed. A fish's entry in the collection log stays.
bool GiftHandover::_give_up(const LetterGift& gift) const {
    const Belongings& own = _mail._with.owned;
    if (gift.type == LetterGift::FISH_COIN) return own.wallet->debit(gift.amount);
    if (gift.type == LetterGift::CONSUMABLE) return own.bag->remove_item(gift.item_id, gift.quantity);
    return !own.inventory->remove_catches_by_ids({gift.catch_id}).empty();
}

void GiftHandover::_on_prepare(int, const std::string& transfer_id) {
    const auto letter = _find(transfer_id, false);
    const auto fate = letter ? _fates.find(letter->request_id) : _fates.end();
    if (fate == _fates.end()) return;
    // The refusal is stored, not just reported, so a later award for this request is turned down
    // even if there is room again by then.
    if (!_has_room(letter->attachment)) fate->second = REFUSED;
    _acknowledge(*letter, PREPARED, fate->second == WANTED);
}

void GiftHandover::_on_commit(int, const std::string& transfer_id) {
    const auto letter = _find(transfer_id, true);
    if (!letter) return;
    // The answer waits for the result of the save. The host thus awards the gift only after the
    // sender's game has reported its removal as saved; a failed save answers false and ends the
    // transfer.
    _mail._with.saves.commit(
        {.make =
             [this, letter] {
                 return _mail._with.owned.reservations->commit_removal(letter->reservation_id,
                                                                       letter->transfer_id);
             },
         .finished = [this, letter](bool is_saved) { _acknowledge(*letter, REMOVED, is_saved); }});
}

void GiftHandover::_on_award(int, const std::string& transfer_id) {
    const auto letter = _find(transfer_id, false);
    const auto fate = letter ? _fates.find(letter->request_id) : _fates.end();
    if (fate == _fates.end()) return;
    // While the save runs, a repeated award gets no answer, as _on_taken() will send it. After
    // that TAKEN is answered with true again, without a second _take(), and REFUSED with false.
    if (fate->second == COMING) return;
    if (fate->second != WANTED) return _acknowledge(*letter, AWARDED, fate->second == TAKEN);
    fate->second = COMING;
    _mail._with.saves.commit({.make = [this, letter] { return _take(letter->attachment); },
                              .finished = [this, letter](bool is_saved) { _on_taken(*letter, is_saved); }});
}

void GiftHandover::_on_taken(const Letter& letter, bool is_saved) {
    // Its giver may have it again by now.
    const bool is_late = !_find(letter.transfer_id, false), has_come = is_saved && !is_late;
    if (is_saved && is_late && _give_up(letter.attachment)) _mail._with.saves.begin_saving();
    // Held under the request_id, the key by which _end() releases it.
    if (has_come) _mail._with.owned.reservations->reserve(letter.request_id, letter.attachment);
    _fates[letter.request_id] = has_come ? TAKEN : REFUSED;
    _acknowledge(letter, AWARDED, has_come);
}

void GiftHandover::_acknowledge(const Letter& letter, Step step, bool is_applied) {
    acknowledge_transfer_phase.ask_host({.transfer_id = letter.transfer_id,
                                         .step = step,
                                         .is_applied = is_applied,
                                         .signature = _mail._with.session.sign_local_action(
                                             domain_of(step), _fields(letter, step, is_applied))});
}

// ---- The host

void GiftHandover::_on_accepted(int sender, const Protocol::Action& action) {
    Letter* letter = _mail._find_open(sender, action);
    // The sender has to be present as well, since the next step is his. The signature is checked
    // against the host's own letter, not against anything the recipient says about it.
    if (!letter || !letter->has_gift() ||
        !_mail._with.session.is_authenticated_peer(letter->sender_peer_id) ||
        !_mail._with.session.verify_peer_action(sender, ACCEPTANCE,
                                                Protocol::acceptance_signature_fields(action, *letter),
                                                action.recipient_signature))
        return;
    // The id must be in the letter before it is copied into _transfers, because _fields() signs
    // and checks it at every step.
    letter->transfer_id = Crypto::random_id("mail_transfer");
    const std::string transfer_id = letter->transfer_id;
    _transfers[transfer_id] = {*letter};
    // Set before the recipient is asked, whose _find() accepts only a letter in this state.
    _mail._set_state(action.mail_id, Protocol::ACCEPTANCE_PENDING);
    prepare_recipient.answer(sender, transfer_id);
}

void GiftHandover::_on_declined(int sender, const Protocol::Action& action) {
    if (_mail._find_open(sender, action)) _mail._set_state(action.mail_id, Protocol::DECLINED);
}

void GiftHandover::_on_acknowledged(int sender, const Acknowledgement& done) {
    const auto found = _transfers.find(done.transfer_id);
    // Drops repeated, early and late answers: once PREPARED has been accepted, REMOVED is awaited
    // and another PREPARED has no effect.
    if (found == _transfers.end() || found->second.awaited != done.step) return;
    // A copy, independent of the entry that _finish() erases.
    const Letter letter = found->second.letter;
    const int awaited_peer = done.step == REMOVED ? letter.sender_peer_id : letter.recipient_peer_id;
    if (sender != awaited_peer ||
        !_mail._with.session.verify_peer_action(sender, domain_of(done.step),
                                                _fields(letter, done.step, done.is_applied), done.signature))
        return;
    if (!done.is_applied) return _finish(done.transfer_id, Protocol::ATTACHMENT_RECALLED);
    if (done.step == AWARDED) return _finish(done.transfer_id, Protocol::ACCEPTED);
    // Advances from 0 to 1 after PREPARED, which asks the sender to remove the gift, and from 1 to
    // 2 after REMOVED, which asks the recipient to take it.
    found->second.awaited = Step(done.step + 1);
    if (done.step == PREPARED)
        commit_sender.answer(letter.sender_peer_id, done.transfer_id);
    else
        award_recipient.answer(letter.recipient_peer_id, done.transfer_id);
}

void GiftHandover::_finish(const std::string& transfer_id, Protocol::State state) {
    // Read before the entry is erased. The transfer must exist, as operator[] would otherwise
    // create an empty one with no mail_id.
    const std::string mail_id = _transfers[transfer_id].letter.mail_id;
    _transfers.erase(transfer_id);
    _last_end = instance().clock().seconds();
    _mail._set_state(mail_id, state);
}

void GiftHandover::end_with(int peer) {
    // Walks over a copy, because _finish() erases from _transfers and would invalidate the
    // iterator.
    for (const auto& [transfer_id, transfer] : std::map(_transfers))
        if (transfer.letter.sender_peer_id == peer || transfer.letter.recipient_peer_id == peer)
            _finish(transfer_id, Protocol::ATTACHMENT_RECALLED);
}
