/*
 * Shows and hides a page of bubbles, either at once or with a slide. The layout finds the resting
 * position, _appear puts the content there, and the transitions slide it from below or out above.
 * A page takes input only while it rests, and its bubbles move only while it can be seen.
 */
#include "game/ui/components/bubble_menu/BubblePage.h"

#include "engine/core/Fields.h"
#include "game/ui/UIMotion.h"
#include "game/ui/UtilityPageStyle.h"

void BubblePage::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("cluster_path", &BubblePage::_cluster_path);
    fields.add("content_path", &BubblePage::_content_path);
    fields.add("maximum_layout_size", &BubblePage::_maximum_layout_size);
    fields.add("transition_safe_margin", &BubblePage::_transition_safe_margin);
}

void BubblePage::on_ready() {
    _cluster = &require_at<BubbleCluster>(_cluster_path);
    _content = _content_path.empty() ? _cluster : &require_at<Control>(_content_path);
    _paper = at<Control>("Paper");
    later([this] { _apply_layout(); });
    hide_page();
}

void BubblePage::on_resized() {
    // A resize may come before on_ready, when there is no cluster yet.
    if (_cluster) _apply_layout();
}

void BubblePage::_apply_layout() {
    // A page of 1000 by 400 gets a field of 720 by 400, resting at 140, 0. The lower limit of 1
    // keeps the field from becoming empty.
    const Vec2 field = glm::max(glm::min(size(), _maximum_layout_size), Vec2(1));
    _resting_position = (size() - field) * 0.5f;
    // A running slide keeps its position; on arrival _appear uses the new resting place.
    if (!is_transitioning()) _content->set_position(_resting_position);
    if (_content == _cluster) _cluster->set_size(field);
    _cluster->apply_layout(_cluster->size());
}

void BubblePage::on_frame(double seconds) {
    if (is_visible_in_tree()) _cluster->advance_motion(seconds);
}

// ---- Coming and going

void BubblePage::_appear() {
    _slide.stop();
    _content->set_position(_resting_position);
    set_visible(true);
    set_usable(true);
    set_frame_enabled(true);
}

void BubblePage::show_page() {
    _appear();
    if (_paper) UtilityPageStyle::animate_in(*_paper);
    focus_initial();
}

void BubblePage::hide_page() {
    _slide.stop();
    if (_paper) _paper->motion.stop();
    set_usable(false);
    set_frame_enabled(false);
    set_visible(false);
    _content->set_position(_resting_position);
}

void BubblePage::transition_in(std::optional<double> duration, Completed arrived) {
    if (_paper) UtilityPageStyle::animate_in(*_paper);
    // Stops an earlier slide and makes the page visible at rest. The next lines then take back its
    // usability and move it below the edge, so they must come after.
    _appear();
    set_usable(false);
    _content->set_position({_resting_position.x, size().y + _transition_safe_margin});
    _slide_to(_resting_position.y, duration, [this, arrived = std::move(arrived)] {
        _appear();
        focus_initial();
        if (arrived) arrived();
    });
}

// When it returns early, gone is not called either, so nobody should wait for it on a hidden page.
void BubblePage::transition_out(std::optional<double> duration, Completed gone) {
    if (!is_visible() || is_transitioning()) return;
    if (_paper) UtilityPageStyle::animate_out(*_paper);
    set_usable(false);
    _slide_to(-_content->size().y - _transition_safe_margin, duration, [this, gone = std::move(gone)] {
        hide_page();
        if (gone) gone();
    });
}

// Only the height changes. Without a duration, the time is worked out from the distance still to
// go.
void BubblePage::_slide_to(float y, std::optional<double> duration, Completed completed) {
    const Vec2 target(_content->position().x, y);
    const double seconds = duration.value_or(UIMotion::bubble_duration(double(y - _content->position().y)));
    _slide = animate();
    _slide.change(*_content, &Control::position, &Control::set_position, target, seconds, Curve::SINE_IN_OUT)
        .finished([this, completed = std::move(completed)] {
            // A page hidden in the meantime must not come back or report its arrival.
            if (is_visible()) completed();
        });
}
