/*
 * Wires a page with a message and two answers. on_ready finds the bubbles by their paths, links
 * the two buttons and turns their presses into the page's signals, while configure fills the
 * labels and remembers which answer gets the focus when the page comes.
 */
#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"

#include "engine/core/Fields.h"
#include "engine/interface/Label.h"

void BubbleConfirmationPage::describe(Fields& fields) {
    BubblePage::describe(fields);
    fields.add("message_path", &BubbleConfirmationPage::_message_path);
    fields.add("message_label_path", &BubbleConfirmationPage::_message_label_path);
    fields.add("confirm_path", &BubbleConfirmationPage::_confirm_path);
    fields.add("confirm_label_path", &BubbleConfirmationPage::_confirm_label_path);
    fields.add("cancel_path", &BubbleConfirmationPage::_cancel_path);
    fields.add("cancel_label_path", &BubbleConfirmationPage::_cancel_label_path);
}

void BubbleConfirmationPage::on_ready() {
    // Has to run first, as it finds the cluster that is used below.
    BubblePage::on_ready();
    BubbleButton& message = require_at<BubbleButton>(_message_path);
    _confirm = &require_at<BubbleButton>(_confirm_path);
    _cancel = &require_at<BubbleButton>(_cancel_path);
    cluster().configure({&message, _confirm, _cancel});
    // The message is in the cluster only to float with the others; neither keys nor pointer may
    // stop at it.
    message.set_can_focus(false);
    message.set_pointer(Pointer::IGNORE);
    // Replaces the neighbors the cluster has just set, which would lead from the confirm button up
    // to the message. Now each direction leads to the other button.
    for (const Side side : {Side::LEFT, Side::TOP, Side::RIGHT, Side::BOTTOM}) {
        _confirm->set_neighbor(side, _cancel);
        _cancel->set_neighbor(side, _confirm);
    }
    _confirm->pressed.connect(this, [this] { confirmed.emit(); });
    _cancel->pressed.connect(this, [this] { cancelled.emit(); });
}

void BubbleConfirmationPage::configure(std::string message_text, std::string confirm_text,
                                       std::string cancel_text, InitialFocus initial_focus) {
    require_at<Label>(_message_label_path).set_text(std::move(message_text));
    require_at<Label>(_confirm_label_path).set_text(std::move(confirm_text));
    require_at<Label>(_cancel_label_path).set_text(std::move(cancel_text));
    _initial_focus = initial_focus;
}

// Works only after on_ready, which sets both buttons. The base page calls it on show_page and when
// a slide in has arrived.
void BubbleConfirmationPage::focus_initial() {
    (_initial_focus == InitialFocus::CANCEL ? _cancel : _confirm)->grab_focus();
}
