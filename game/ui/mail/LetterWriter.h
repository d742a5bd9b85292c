#pragma once

#include "engine/interface/Control.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/player/Belongings.h"
#include "game/progression/LetterGift.h"

class Button;
class DropDown;
class TextArea;
class TextField;

// Where a letter is written, and a gift put into it.
class LetterWriter : public Control {
public:
    void setup(NetworkMailService& mail, const Belongings& own);

    // With an empty sheet, or where the player left off: only a letter that was sent is gone.
    void begin();
    bool has_draft() const;
    // Something has come to its end. True when it was this letter, and it was sent.
    bool hear_outcome(bool success);

    Signal<> closed;
    Signal<const std::string&> told; // for the player

private:
    void _clear();
    void _refresh_recipients();
    const NetworkMailService::Recipient& _chosen_recipient() const;
    void _choose_kind();
    void _reset_gift();
    // Keeps the amount within what there is.
    void _clamp_amount();
    void _change_amount(int64_t by);
    int64_t _amount() const;
    int64_t _most() const;
    const std::string& _chosen_id() const; // of a fish or an item; empty without one
    // Nothing while there is something to choose.
    LetterGift _make_gift() const;
    bool _is_available(const LetterGift& gift) const;
    void _update_send_state();
    void _send();

    Ref<NetworkMailService> _mail;
    Belongings _own;
    // In the order of the list. The first is nobody.
    std::vector<NetworkMailService::Recipient> _recipients = std::vector<NetworkMailService::Recipient>(1);
    std::vector<std::string> _gifts; // ids, likewise
    bool _is_sent = false;           // and not yet answered
    DropDown *_greeting = nullptr, *_recipient = nullptr, *_salutation = nullptr, *_kind = nullptr,
             *_gift = nullptr;
    TextArea* _body = nullptr;
    TextField* _amount_field = nullptr;
    Button* _send_button = nullptr;
};
