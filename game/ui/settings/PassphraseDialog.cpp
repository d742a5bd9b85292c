#include "game/ui/settings/PassphraseDialog.h"

#include "engine/interface/Label.h"
#include "engine/interface/Stack.h"
#include "engine/interface/TextField.h"

PassphraseDialog::PassphraseDialog(bool is_new) {
    set_title("Encrypted identity backup");
    set_text(is_new ? "Create a passphrase-encrypted backup." : "Enter the backup passphrase.");
    set_cancel_text("Cancel");
    content().set_visible(true);
    auto& warning = content().add_new<Label>("Warning");
    warning.set_text("Anyone with this backup and passphrase can use your identity.");
    warning.set_wraps(true);
    const auto add_field = [this](const char* name, const char* placeholder) {
        auto& field = content().add_new<TextField>(name);
        field.set_placeholder(placeholder);
        field.set_secret(true);
        return &field;
    };
    _passphrase = add_field("Passphrase", "Passphrase (12 characters minimum)");
    _confirmation = add_field("Confirmation", "Confirm passphrase");
    _confirmation->set_visible(is_new);
    _passphrase->submitted.connect(this,
                                   [this, is_new] { is_new ? _confirmation->grab_focus() : confirm(); });
    _confirmation->submitted.connect(this, &Dialog::confirm);
}

void PassphraseDialog::on_ready() {
    Dialog::on_ready();
    confirmed.connect(this, [this] {
        free();
        given.emit(_passphrase->text(), _confirmation->text());
    });
    cancelled.connect(this, [this] { free(); });
    open({560, 300});
    _passphrase->grab_focus();
}
