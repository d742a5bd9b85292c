/*
 * Declares a page that asks a question and reports the answer through one of two signals. Its
 * texts and first focus can be set anew before each showing, and the paths to its children can be
 * changed through fields.
 */
#pragma once

#include "game/ui/components/bubble_menu/BubblePage.h"

// A question: a bubble with the message, one to confirm and one to cancel. Escape is the host's business.
class BubbleConfirmationPage : public BubblePage {
public:
    enum class InitialFocus { CONFIRM, CANCEL };

    static void describe(Fields& fields);

    // Emitting doesn't hide the page; whoever listens has to do that.
    Signal<> confirmed, cancelled;

    // Moves no focus itself: the choice counts the next time focus_initial runs.
    void configure(std::string message_text, std::string confirm_text, std::string cancel_text = "cancel",
                   InitialFocus initial_focus = InitialFocus::CONFIRM);
    void focus_initial() override;

protected:
    void on_ready() override;

private:
    std::string _message_path = "BubbleCluster/MessageBubble";
    std::string _message_label_path = "BubbleCluster/MessageBubble/MessageLabel";
    std::string _confirm_path = "BubbleCluster/ConfirmButton";
    std::string _confirm_label_path = "BubbleCluster/ConfirmButton/ConfirmLabel";
    std::string _cancel_path = "BubbleCluster/CancelButton";
    std::string _cancel_label_path = "BubbleCluster/CancelButton/CancelLabel";

    // Null until on_ready has looked them up by their paths.
    BubbleButton *_confirm = nullptr, *_cancel = nullptr;
    InitialFocus _initial_focus = InitialFocus::CONFIRM;
};
