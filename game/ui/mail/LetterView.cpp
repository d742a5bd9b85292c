/*
 * Shows one letter with its gift, and passes the player's answers on to the mail service. open
 * writes the whole view from the letter's present state, so it has to be called again for a change
 * of that state to be seen. The buttons act on _mail_id, the letter opened last. Archiving and
 * deleting report back through closed and told, while answers to a gift go to the service alone.
 */
#include "game/ui/mail/LetterView.h"

#include "engine/interface/Button.h"
#include "engine/interface/Rows.h"
#include "engine/interface/ScrollArea.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/ui/mail/LetterWords.h"
#include "game/ui/mail/ShownGift.h"

namespace Protocol = NetworkMailProtocol;
using Letter = Protocol::Letter;

void LetterView::setup(NetworkMailService& mail, const Belongings& own) {
    _mail = &mail;
    _own = own;
    when_pressed("CloseLetterButton", [this] { closed.emit(); });
    when_pressed("ArchiveButton", [this] { _archive(); });
    when_pressed("DeleteButton", [this] { _delete(); });
    when_pressed("AcceptGiftButton", [this] { _mail->accept_gift(_mail_id); });
    when_pressed("DeclineGiftButton", [this] { _mail->decline_gift(_mail_id); });
}

// An id without a letter returns false before anything is touched, so the view keeps the letter it
// had.
bool LetterView::open(const std::string& mail_id) {
    const std::optional<Letter> letter = _mail->get_letter(mail_id);
    if (!letter) return false;
    // Compares with the previous id while replacing it: opening the same letter again keeps the
    // place the player has scrolled to, another one starts at the top.
    const bool is_other = std::exchange(_mail_id, mail_id) != mail_id;

    const std::string recipient = Text::visible(letter->recipient_display_name);
    set_texts(*this,
              {{"LetterText", format("%s %s,\n\n%s\n\n%s,\n%s", LetterWords::greeting(letter->greeting_id),
                                     recipient.empty() ? "you" : recipient, letter->body,
                                     LetterWords::salutation(letter->salutation_id),
                                     Text::visible(letter->sender_display_name))},
               {"GiftText", _gift_text(*letter)},
               {"ArchiveButton", _mail->is_letter_archived(mail_id) ? "restore to inbox" : "archive"}});
    if (is_other) require<ScrollArea>("LetterPaper").set_offset(0);
    const bool has_gift = letter->has_gift();
    require<Control>("GiftPanel").set_visible(has_gift);
    if (has_gift) ShownGift(letter->attachment, _own).show_picture(*this);

    // An answer is wanted only if there is a gift, its state is still open and the local player is
    // the recipient. The same condition blocks deletion, so that a gift is not lost unanswered.
    const bool is_waiting =
        has_gift && Protocol::is_open(letter->state) && _mail->is_local_recipient(*letter);
    for (const char* name : {"AcceptGiftButton", "DeclineGiftButton"}) {
        auto& answer = require<Control>(name);
        // Else what is near takes the focus, and his next press archives the letter.
        if (answer.has_focus() && !is_waiting) require<Control>("CloseLetterButton").grab_focus();
        answer.set_visible(is_waiting);
    }
    auto& remove = require<Button>("DeleteButton");
    remove.set_disabled(is_waiting);
    remove.set_tooltip(is_waiting ? "Resolve this gift before deleting the letter." : "");
    return true;
}

// open has to come first, as it decides whether the accept button is visible.
void LetterView::focus_initial() {
    auto& accept = require<Control>("AcceptGiftButton");
    (accept.is_visible_in_tree() ? accept : require<Control>("CloseLetterButton")).grab_focus();
}

// What the gift is gets named only while it is enclosed or once it is accepted. States without a
// case of their own read as enclosed.
std::string LetterView::_gift_text(const Letter& letter) const {
    const std::string gift = ShownGift(letter.attachment, _own).text;
    switch (letter.state) {
    case Protocol::ACCEPTED:
        return format("Gift accepted.\n\n%s", gift);
    case Protocol::DECLINED:
        return "Gift declined.";
    case Protocol::ATTACHMENT_RECALLED:
    case Protocol::CANCELLED:
        return "Gift returned to sender.";
    case Protocol::ACCEPTANCE_PENDING:
        return "Transferring gift…";
    default:
        return format("Gift enclosed\n\n%s", gift);
    }
}

// One button does both, so the state is read before it is changed, and the message can then name
// what was done. If the service refuses, the letter stays open and nothing is told.
void LetterView::_archive() {
    const bool is_archived = _mail->is_letter_archived(_mail_id);
    if (!_mail->archive_local_letter(_mail_id, !is_archived)) return;
    closed.emit();
    told.emit(is_archived ? "Letter restored." : "Letter archived.");
}

// A refusal leaves the letter open, but unlike in _archive the player is told.
void LetterView::_delete() {
    const bool is_deleted = _mail->delete_local_letter(_mail_id);
    if (is_deleted) closed.emit();
    told.emit(is_deleted ? "Letter deleted locally." : "Resolve the gift before deleting this letter.");
}
