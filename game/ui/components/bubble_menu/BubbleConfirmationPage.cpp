#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"

#include "engine/core/Fields.h"
#include "engine/interface/Label.h"

void BubbleConfirmationPage::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("cluster_path", &BubbleConfirmationPage::_cluster_path);
    fields.add("message_path", &BubbleConfirmationPage::_message_path);
    fields.add("message_label_path", &BubbleConfirmationPage::_message_label_path);
    fields.add("confirm_path", &BubbleConfirmationPage::_confirm_path);
    fields.add("confirm_label_path", &BubbleConfirmationPage::_confirm_label_path);
    fields.add("cancel_path", &BubbleConfirmationPage::_cancel_path);
    fields.add("cancel_label_path", &BubbleConfirmationPage::_cancel_label_path);
    fields.add("maximum_layout_size", &BubbleConfirmationPage::_maximum_layout_size);
    fields.add("transition_safe_margin", &BubbleConfirmationPage::_transition_safe_margin);
}

void BubbleConfirmationPage::on_ready() {
    _cluster = &require_at<BubbleCluster>(_cluster_path);
    BubbleButton& message = require_at<BubbleButton>(_message_path);
    _confirm = &require_at<BubbleButton>(_confirm_path);
    _cancel = &require_at<BubbleButton>(_cancel_path);
    _cluster->configure({&message, _confirm, _cancel});
    message.set_can_focus(false);
    message.set_pointer(Pointer::IGNORE);
    for (const Side side : {Side::LEFT, Side::TOP, Side::RIGHT, Side::BOTTOM}) {
        _confirm->set_neighbor(side, _cancel);
        _cancel->set_neighbor(side, _confirm);
    }
    _confirm->pressed.connect(this, [this] { confirmed.emit(); });
    _cancel->pressed.connect(this, [this] { cancelled.emit(); });
    later([this] { _apply_layout(); });
    hide_page();
}

void BubbleConfirmationPage::configure(std::string message_text, std::string confirm_text,
                                       std::string cancel_text, InitialFocus initial_focus) {
    require_at<Label>(_message_label_path).set_text(std::move(message_text));
    require_at<Label>(_confirm_label_path).set_text(std::move(confirm_text));
    require_at<Label>(_cancel_label_path).set_text(std::move(cancel_text));
    _initial_focus = initial_focus;
}

// ---- Layout and motion

void BubbleConfirmationPage::on_resized() {
    if (_cluster) _apply_layout();
}

void BubbleConfirmationPage::_apply_layout() {
    const Vec2 field = glm::max(glm::min(size(), _maximum_layout_size), Vec2(1));
    _resting_position = (size() - field) * 0.5f;
    if (!is_transitioning()) _rest();
    _cluster->set_size(field);
    _cluster->apply_layout(field);
}

void BubbleConfirmationPage::on_frame(double seconds) {
    if (is_visible_in_tree()) _cluster->advance_motion(seconds);
}

void BubbleConfirmationPage::_set_interactive(bool is_interactive) {
    set_pointer(is_interactive ? Pointer::PASS : Pointer::IGNORE);
    for (BubbleButton* bubble : {_confirm, _cancel}) {
        bubble->set_can_focus(is_interactive);
        bubble->set_pointer(is_interactive ? Pointer::STOP : Pointer::IGNORE);
    }
}

// ---- Coming and going

void BubbleConfirmationPage::transition_in(double duration, Completed completed) {
    _slide.stop();
    set_visible(true);
    _set_interactive(false);
    set_frame_enabled(true);
    _cluster->set_position({_resting_position.x, size().y + _transition_safe_margin});
    _slide = animate();
    _slide
        .change(*_cluster, &Control::position, &Control::set_position, _resting_position, duration,
                Curve::SINE_IN_OUT)
        .finished([this, completed = std::move(completed)] {
            if (is_visible()) _arrive(completed);
        });
}

void BubbleConfirmationPage::_arrive(const Completed& completed) {
    _rest();
    _set_interactive(true);
    (_initial_focus == InitialFocus::CANCEL ? _cancel : _confirm)->grab_focus();
    if (completed) completed();
}

void BubbleConfirmationPage::transition_out(double duration, Completed completed) {
    if (!is_visible() || is_transitioning()) return;
    _set_interactive(false);
    const Vec2 above(_cluster->position().x, -_cluster->size().y - _transition_safe_margin);
    _slide = animate();
    _slide.change(*_cluster, &Control::position, &Control::set_position, above, duration, Curve::SINE_IN_OUT)
        .finished([this, completed = std::move(completed)] {
            if (!is_visible()) return;
            hide_page();
            if (completed) completed();
        });
}

void BubbleConfirmationPage::hide_page() {
    _slide.stop();
    _set_interactive(false);
    set_frame_enabled(false);
    set_visible(false);
    _rest();
}
