/*
 * Takes a letter and its gift from the fields of a form and hands them to the mail service. The
 * fields hold the draft; beside them two lists, of recipients and of gift ids, follow the order of
 * their drop-downs, so that a selected index finds its entry. A change of gift runs down to
 * _clamp_amount(), which corrects the amount, shows the gift and ends in _update_send_state(),
 * where it is decided whether the letter may go. setup() has to come first, since it finds the
 * fields; the outcome of a sending comes back through hear_outcome().
 */
#include "game/ui/mail/LetterWriter.h"

#include <charconv>

#include "engine/interface/DropDown.h"
#include "engine/interface/Label.h"
#include "engine/interface/TextField.h"
#include "game/fish/FishPool.h"
#include "game/items/ItemCatalog.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/ui/mail/LetterWords.h"
#include "game/ui/mail/ShownGift.h"

void LetterWriter::setup(NetworkMailService& mail, const Belongings& own) {
    _mail = &mail;
    _own = own;
    _greeting = &require<DropDown>("Greeting");
    _recipient = &require<DropDown>("Recipient");
    _salutation = &require<DropDown>("Salutation");
    _kind = &require<DropDown>("GiftKind");
    _gift = &require<DropDown>("GiftChoice");
    _body = &require<TextArea>("LetterBody");
    _amount_field = &require<TextField>("GiftAmount");
    _send_button = &require<Button>("SendLetterButton");
    // The labels go in by the order of the protocol's ids, because _send() uses the selected index
    // to pick the id.
    for (const std::string_view label : LetterWords::GREETING_LABELS) _greeting->add_item(std::string(label));
    for (const std::string_view label : LetterWords::SALUTATION_LABELS)
        _salutation->add_item(std::string(label));

    mail.peers_changed.connect(this, &LetterWriter::_refresh_recipients);
    // Another recipient starts without a gift, so what was picked for one player does not go to
    // the next.
    _recipient->chosen.connect(this, &LetterWriter::_reset_gift);
    _kind->chosen.connect(this, &LetterWriter::_choose_kind);
    _gift->chosen.connect(this, &LetterWriter::_clamp_amount);
    _body->text_changed.connect(this, &LetterWriter::_update_send_state);
    _amount_field->text_changed.connect(this, &LetterWriter::_clamp_amount);
    when_pressed("LessButton", [this] { _change_amount(-1); });
    when_pressed("MoreButton", [this] { _change_amount(1); });
    when_pressed("CancelLetterButton", [this] { closed.emit(); });
    _send_button->pressed.connect(this, &LetterWriter::_send);
    begin();
}

void LetterWriter::begin() {
    // Taken from the service, so that a sheet opened while something is still on its way stays
    // locked until hear_outcome() frees it.
    _is_sent = _mail->is_sending();
    require<Label>("Signature").set_text(_mail->get_local_display_name());
    _refresh_recipients();
    if (!has_draft()) _clear();
    // Rebuilding the list falls back to its first entry when the old gift is missing. The ids then
    // differ, and the draft goes on without a gift instead of with some other fish.
    const std::string gift = _chosen_id();
    _choose_kind();
    if (_chosen_id() != gift) _reset_gift(); // it has been sold or eaten since
    _greeting->grab_focus();
}

// The text alone makes a draft: a recipient or gift chosen above an empty sheet is cleared by the
// next begin().
bool LetterWriter::has_draft() const { return !Text::trim(_body->text()).empty(); }

void LetterWriter::_clear() {
    for (DropDown* choice : {_greeting, _recipient, _salutation}) choice->select(0);
    _body->clear();
    _reset_gift();
}

// ---- To whom

void LetterWriter::_refresh_recipients() {
    std::vector<NetworkMailService::Recipient> recipients = _mail->get_recipient_choices();
    // Nobody is put first, so that index 0 can be selected even when no one is connected; its peer
    // id of 0 keeps the send button disabled.
    recipients.insert(recipients.begin(), {0, "select a player", ""});
    if (recipients == _recipients) return; // whoever looks at the list may go on
    // Read before the list is replaced, and by fingerprint, since positions shift: with A at 1 and
    // B at 2, B is found at 1 once A has left.
    const std::string before = _chosen_recipient().fingerprint;
    _recipients = std::move(recipients);
    _recipient->clear_items();
    for (const auto& recipient : _recipients) _recipient->add_item(recipient.label);
    const auto found = std::ranges::find(_recipients, before, &NetworkMailService::Recipient::fingerprint);
    _recipient->select(found == _recipients.end() ? 0 : int(found - _recipients.begin()));
    if (found == _recipients.end()) told.emit("That player is no longer connected.");
    _update_send_state();
}

const NetworkMailService::Recipient& LetterWriter::_chosen_recipient() const {
    // A selection below zero counts as nobody. The list is not empty even before the first
    // refresh, for it is created with one entry.
    return _recipients[size_t(std::max(_recipient->selected(), 0))];
}

// ---- The gift

void LetterWriter::_reset_gift() {
    // The kind's index is used as the gift's type, so the drop-down must list the kinds in the
    // order of the LetterGift constants.
    _kind->select(LetterGift::NONE);
    _amount_field->set_text("0");
    _choose_kind();
}

// Builds the choice of gifts for the selected kind anew and keeps the chosen one if it is still
// offered. offer() adds label and id together, so both lists stay in step.
void LetterWriter::_choose_kind() {
    const int kind = _kind->selected();
    const std::string before = _chosen_id();
    _gift->clear_items();
    _gifts.clear();
    const auto offer = [&](const std::string& label, const std::string& id) {
        _gift->add_item(label);
        _gifts.push_back(id);
    };
    if (kind == LetterGift::NONE) offer("No attachment", "");
    if (kind == LetterGift::FISH_COIN) offer("Fish coin", "");
    // A reserved fish offered here could be chosen but not sent, as _is_available() refuses it.
    if (kind == LetterGift::FISH)
        for (const auto& fish : _own.inventory->get_all_catches())
            if (!fish->is_favorited && !_own.reservations->is_fish_reserved(fish->catch_id))
                offer(format("%s — %.1f lb",
                             FishQuality::qualified_name(fish->fish->display_name, fish->quality),
                             fish->weight_lb),
                      fish->catch_id);
    if (kind == LetterGift::CONSUMABLE)
        for (const ItemData* item : _own.item_catalog->get_valid_items())
            if (const int64_t left = _own.reservations->get_available_item_quantity(item->item_id);
                left > 0 && item->category == ItemData::CONSUMABLE)
                offer(format("%s ×%d", item->display_name, left), item->item_id);
    const auto found = std::ranges::find(_gifts, before);
    _gift->select(found == _gifts.end() ? 0 : int(found - _gifts.begin()));
    // A fish goes as a whole, so amount and buttons are there just for what is counted.
    const bool is_counted = kind == LetterGift::FISH_COIN || kind == LetterGift::CONSUMABLE;
    for (const char* name : {"LessButton", "GiftAmount", "MoreButton"})
        require<Control>(name).set_visible(is_counted);
    auto& coin = require<Label>("AvailableCoin");
    coin.set_visible(kind == LetterGift::FISH_COIN);
    coin.set_text(format("Available: %d fish coin", _own.reservations->get_available_fish_coin()));
    _clamp_amount();
}

const std::string& LetterWriter::_chosen_id() const {
    // The result refers into _gifts and lasts until that list is rebuilt, which is why begin() and
    // _choose_kind() take copies. The empty one is static because a local string would be gone
    // before the caller read it.
    static const std::string NONE;
    const int chosen = _gift->selected();
    return chosen < 0 || chosen >= int(_gifts.size()) ? NONE : _gifts[size_t(chosen)];
}

// For a fish or no gift this is 0, which sets the hidden amount back to 0 as well.
int64_t LetterWriter::_most() const {
    if (_kind->selected() == LetterGift::FISH_COIN) return _own.reservations->get_available_fish_coin();
    return _kind->selected() == LetterGift::CONSUMABLE
               ? _own.reservations->get_available_item_quantity(_chosen_id())
               : 0;
}

// Of whatever was typed only the digits count.
int64_t LetterWriter::_amount() const {
    // "1,500 coins" is read as 1500 and "-5" as 5; without a single digit the amount stays 0.
    std::string digits = _amount_field->text();
    std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
    int64_t amount = 0;
    const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), amount);
    // On overflow from_chars leaves the amount at 0, so the largest number is given instead, and
    // _clamp_amount() brings it down to what there is.
    return read.ec == std::errc::result_out_of_range ? INT64_MAX : amount;
}

void LetterWriter::_change_amount(int64_t by) {
    // Without the lower bound, "less" at 0 would write "-1", which _amount() reads as 1.
    _amount_field->set_text(std::to_string(std::max<int64_t>(_amount() + by, 0)));
    _clamp_amount();
}

void LetterWriter::_clamp_amount() {
    const int64_t most = _most(), amount = std::min(_amount(), most);
    // Written only when it differs: should set_text() raise text_changed, which leads back here,
    // the second run finds nothing to correct. With 5 available "12" becomes "5", and "007"
    // becomes "7".
    if (const std::string text = std::to_string(amount); text != _amount_field->text()) {
        _amount_field->set_text(text);
        _amount_field->set_caret(text.size());
    }
    require<Button>("LessButton").set_disabled(amount <= 0);
    require<Button>("MoreButton").set_disabled(amount >= most);
    const ShownGift shown(_make_gift(), _own);
    require<Label>("GiftSummary").set_text(shown.text);
    shown.show_picture(*this);
    _update_send_state();
}

// None when nothing is there to be chosen.
LetterGift LetterWriter::_make_gift() const {
    const int kind = _kind->selected();
    const std::string& id = _chosen_id();
    if (kind == LetterGift::FISH_COIN) return LetterGift::coins(_amount());
    if (kind == LetterGift::CONSUMABLE && !id.empty()) return LetterGift::items(id, _amount());
    // No gift and an empty list of consumables end up here too; where no catch is found, the
    // default gift is returned. A fish takes its record along, from which ShownGift reads kind,
    // weight and quality.
    const auto fish = _own.inventory->get_catch_by_id(id);
    return fish ? LetterGift::caught(id, fish->to_network_dict()) : LetterGift();
}

bool LetterWriter::_is_available(const LetterGift& gift) const {
    const PlayerAssetReservationService& reservations = *_own.reservations;
    // The type differs when _make_gift() could not build what was selected, as with fish when none
    // is left; the letter then waits instead of going without its gift.
    return gift.type == _kind->selected() && reservations.validate_attachment(gift) &&
           (gift.type == LetterGift::FISH ? !reservations.is_fish_reserved(gift.catch_id)
                                          : _amount() <= _most());
}

// ---- Sending

void LetterWriter::_update_send_state() {
    const auto& [peer_id, name, fingerprint] = _chosen_recipient();
    _recipient->set_tooltip(peer_id ? NetworkIdentityCrypto::format_fingerprint(fingerprint) : "");
    _body->set_editable(!_is_sent);
    // _is_sent stands for this letter, is_sending() for whatever the service is busy with. The
    // text is judged as sanitize_body() leaves it, so one of which nothing remains cannot be sent.
    _send_button->set_disabled(_is_sent || _mail->is_sending() || peer_id == 0 ||
                               NetworkMailProtocol::sanitize_body(_body->text()).empty() ||
                               !_is_available(_make_gift()));
}

void LetterWriter::_send() {
    // What is available may have changed since the last keystroke, so amount and button are
    // brought up to date before the button is asked.
    _clamp_amount();
    if (_send_button->is_disabled()) return;
    _is_sent = true; // a host hears the outcome before send_letter() returns
    _update_send_state();
    told.emit("Sending letter…");
    _mail->send_letter(
        {.recipient_peer_id = _chosen_recipient().peer_id,
         .greeting_id = std::string(NetworkMailProtocol::GREETINGS[size_t(_greeting->selected())]),
         .body = _body->text(),
         .salutation_id = std::string(NetworkMailProtocol::SALUTATIONS[size_t(_salutation->selected())]),
         .attachment = _make_gift()});
}

bool LetterWriter::hear_outcome(bool success) {
    // It may have been that of a gift.
    const bool is_its_own = _is_sent && !_mail->is_sending();
    if (is_its_own) _is_sent = false;
    if (is_its_own && success) _clear();
    _update_send_state();
    return is_its_own && success;
}
