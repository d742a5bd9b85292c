#pragma once

#include "game/player/Belongings.h"
#include "game/ui/LaptopPage.h"

class LetterView;
class LetterWriter;
class NetworkMailService;

// The player's letters: a list, one that is open, or one that is being written.
class MailPage : public LaptopPage {
public:
    void setup(NetworkMailService& mail, const Belongings& own);

    void activate() override;
    void deactivate() override;
    void forget_game() override;
    bool focus_initial() override;
    bool consume_escape() override;
    bool is_composing_letter() const override;

protected:
    void on_ready() override;

private:
    void _show(Control& view);
    void _show_list();
    void _go_back(); // to it, where keys go on
    void _refresh_list();
    void _on_mailbox_changed();
    void _open_letter(const std::string& mail_id);
    void _on_operation_finished(bool success, const std::string& message);

    Ref<NetworkMailService> _mail;
    bool _shows_archive = false;
    Control* _list = nullptr;
    LetterView* _letter = nullptr;
    LetterWriter* _writer = nullptr;
};
