#pragma once

#include "game/ui/components/bubble_menu/BubbleCluster.h"

class Label;

// A question that fills its host: a bubble with the message, one to confirm and one to cancel. They slide in
// from below and out above. Escape is the host's business.
class BubbleConfirmationPage : public Control {
public:
    enum class InitialFocus { CONFIRM, CANCEL };
    using Completed = std::function<void()>;

    static void describe(Fields& fields);

    Signal<> confirmed, cancelled;

    void configure(std::string message_text, std::string confirm_text, std::string cancel_text = "cancel",
                   InitialFocus initial_focus = InitialFocus::CONFIRM);
    // Calls when the bubbles rest and may be pressed.
    void transition_in(double duration, Completed completed = {});
    // Calls when the page has gone. Does nothing while it is hidden or slides.
    void transition_out(double duration, Completed completed = {});
    void hide_page();
    bool is_transitioning() const { return _slide.is_running(); }

protected:
    void on_ready() override;
    void on_resized() override;
    void on_frame(double seconds) override;

private:
    void _apply_layout();
    void _rest() { _cluster->set_position(_resting_position); }
    void _set_interactive(bool is_interactive);
    void _arrive(const Completed& completed);

    std::string _cluster_path = "BubbleCluster";
    std::string _message_path = "BubbleCluster/MessageBubble";
    std::string _message_label_path = "BubbleCluster/MessageBubble/MessageLabel";
    std::string _confirm_path = "BubbleCluster/ConfirmButton";
    std::string _confirm_label_path = "BubbleCluster/ConfirmButton/ConfirmLabel";
    std::string _cancel_path = "BubbleCluster/CancelButton";
    std::string _cancel_label_path = "BubbleCluster/CancelButton/CancelLabel";
    Vec2 _maximum_layout_size{720, 520};
    float _transition_safe_margin = 24;

    BubbleCluster* _cluster = nullptr;
    BubbleButton *_confirm = nullptr, *_cancel = nullptr;
    InitialFocus _initial_focus = InitialFocus::CONFIRM;
    Vec2 _resting_position{0, 0};
    Animation _slide;
};
