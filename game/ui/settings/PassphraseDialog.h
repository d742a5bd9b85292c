#pragma once

#include "engine/interface/Dialog.h"

class TextField;

// Asks for the words that lock a backup of an identity, or unlock it. It goes with its answer.
class PassphraseDialog : public Dialog {
public:
    // A new passphrase is typed twice.
    explicit PassphraseDialog(bool is_new);

    Signal<const std::string&, const std::string&> given; // and what was typed the second time

protected:
    void on_ready() override;

private:
    TextField *_passphrase, *_confirmation;
};
