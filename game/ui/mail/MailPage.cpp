/*
 * Switches between a list of letters, an open letter and the writer, of which _show() makes one
 * visible at a time. No other state tells which view is up: the code asks the controls whether
 * they are visible. The list is filled from the mail service when the mailbox changes, when the
 * archive is switched and on each return to it. Both other views lead back through _go_back(), and
 * the outcome of an operation goes to the writer first, then to an open letter. on_ready() has to
 * run before setup(), which uses the views it finds.
 */
#include "game/ui/mail/MailPage.h"

#include "engine/core/Instance.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/Rows.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/ui/mail/LetterView.h"
#include "game/ui/mail/LetterWriter.h"
#include "game/ui/UIPalette.h"

namespace Protocol = NetworkMailProtocol;
using Letter = Protocol::Letter;

namespace {

// Blank lines are passed over, so a body that begins with two of them still shows its first words;
// one with nothing but blanks gives an empty string.
std::string first_line(const std::string& body) {
    constexpr size_t LONGEST = 72;
    for (const std::string& line : Text::split(body, '\n'))
        if (!Text::trim(line).empty()) return Text::first(Text::trim(line), LONGEST);
    return {};
}

} // namespace

void MailPage::on_ready() {
    LaptopPage::on_ready();
    _list = &require<Control>("MailboxView");
    _letter = &require<LetterView>("LetterView");
    _writer = &require<LetterWriter>("LetterWriter");
}

void MailPage::setup(NetworkMailService& mail, const Belongings& own) {
    _mail = &mail;
    _letter->setup(mail, own);
    _writer->setup(mail, own);
    mail.mailbox_changed.connect(this, &MailPage::_on_mailbox_changed);
    mail.operation_finished.connect(this, &MailPage::_on_operation_finished);
    for (Signal<>* closed : {&_letter->closed, &_writer->closed}) closed->connect(this, &MailPage::_go_back);
    for (Signal<const std::string&>* told : {&_letter->told, &_writer->told})
        told->connect(this, &MailPage::say);

    require<Rows>("LetterRows").pressed.connect(this, [this](const std::string& mail_id, Button&) {
        _open_letter(mail_id);
    });
    when_pressed("ArchiveSwitch", [this] {
        _shows_archive = !_shows_archive;
        _refresh_list();
    });
    when_pressed("SendMailButton", [this] {
        // The old message is wiped before begin(), not after, since begin() may itself report that
        // the chosen player has left.
        say("");
        _show(*_writer);
        _writer->begin();
    });
    _show_list();
}

// ---- For the menu

void MailPage::activate() {
    LaptopPage::activate();
    _show_list();
}

void MailPage::deactivate() {
    LaptopPage::deactivate();
    // Back to the list even when leaving, or is_composing_letter() would stay true for a writer
    // nobody sees.
    _show_list();
}

void MailPage::forget_game() {
    say("");
    _shows_archive = false; // or the first letter would not be seen
    _refresh_list();
}

// False when there is no row to take the focus; _go_back() then gives it to the button for a new
// letter.
bool MailPage::focus_initial() {
    if (!_list->is_visible()) return false;
    auto& rows = require<Control>("LetterRows");
    if (rows.child_count() == 0) return false;
    dynamic_cast<Control&>(*rows.child(0)).grab_focus();
    return true;
}

bool MailPage::consume_escape() {
    // From the list there is nothing to go back to, so the key is left to the caller.
    if (_list->is_visible()) return false;
    _go_back();
    return true;
}

bool MailPage::is_composing_letter() const { return _writer->is_visible(); }

// ---- The three views

void MailPage::_show(Control& view) {
    for (Control* each : {_list, static_cast<Control*>(_letter), static_cast<Control*>(_writer)})
        each->set_visible(each == &view);
}

void MailPage::_show_list() {
    if (!_mail) return;
    // Asked before _show() hides the writer. A letter on its way is not called kept, and one that
    // was sent has been cleared by hear_outcome() and is no draft any more.
    if (_writer->is_visible() && _writer->has_draft() && !_mail->is_sending()) say("Letter kept for later.");
    _letter->close();
    _show(*_list);
    _refresh_list();
}

void MailPage::_go_back() {
    _show_list();
    if (!focus_initial()) require<Control>("SendMailButton").grab_focus();
}

void MailPage::_refresh_list() {
    const std::vector<Letter> letters = _mail->get_local_letters(_shows_archive);
    require<Rows>("LetterRows")
        .show<Button>(letters, &Letter::mail_id, [this](const Letter& letter, Button& row) {
            const bool is_sent = !_mail->is_local_recipient(letter);
            // A sent letter may be unread as well, but by its recipient, so it is not marked as
            // new here.
            const bool is_new = !is_sent && letter.state == Protocol::SENT_UNREAD;
            const bool has_gift = letter.has_gift();
            // Last comes what may be cut off.
            row.set_text(format("%s%s%s%s — %s", is_new ? "new · " : "", is_sent ? "to " : "",
                                Text::embedded(Text::visible(is_sent ? letter.recipient_display_name
                                                                     : letter.sender_display_name)),
                                has_gift ? "  · gift enclosed" : "",
                                Text::embedded(first_line(letter.body))));
            row.set_icon(instance().content().get<Picture>(
                format("ui/icons/pictograms/%s", is_new ? "mail" : "mail_read")));
            ButtonStyles styles = row.styles();
            styles.normal.text = is_new ? UIPalette::OCEAN_TEXT_PRIMARY : UIPalette::OCEAN_TEXT_SECONDARY;
            row.set_styles(styles);
        });
    auto& empty = require<Label>("EmptyMailbox");
    empty.set_visible(letters.empty());
    empty.set_text(_shows_archive ? "No archived letters." : "No letters yet.");
    require<Button>("ArchiveSwitch").set_text(_shows_archive ? "inbox" : "archive");
}

// The sender of an open letter may leave, and his gift with him.
void MailPage::_on_mailbox_changed() {
    _refresh_list();
    // open() gets a copy of the id, because mail_id() refers to the view's own string, which may
    // change while the letter is opened.
    if (_letter->is_visible() && !_letter->open(std::string(_letter->mail_id()))) _go_back();
}

void MailPage::_open_letter(const std::string& mail_id) {
    _mail->mark_read(mail_id);
    if (!_letter->open(mail_id)) return;
    _show(*_letter);
    _letter->focus_initial();
}

void MailPage::_on_operation_finished(bool success, const std::string& message) {
    say(message);
    // The writer has to hear of it even when hidden, or its sheet would stay locked; with
    // is_visible() first, the && would skip the call.
    if (_writer->hear_outcome(success) && _writer->is_visible()) _go_back();
    // The operation may have changed the open letter, so it is opened afresh.
    if (_letter->is_visible()) _open_letter(std::string(_letter->mail_id()));
}
