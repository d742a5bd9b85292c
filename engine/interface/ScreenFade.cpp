/*
 * Lays a black rectangle over the parent and animates its opacity, hiding it whenever it is clear.
 * Both directions run through _fade, which stops the fade before it, so at most one is under way.
 */
#include "engine/interface/ScreenFade.h"

#include "engine/core/Fields.h"
#include "engine/interface/Painter.h"

ScreenFade::ScreenFade() {
    set_pointer(Pointer::IGNORE);
    fill_parent();
    set_opacity(0);
    set_visible(false);
}

void ScreenFade::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("fade_out_duration", &ScreenFade::fade_out_duration);
    fields.add("fade_in_duration", &ScreenFade::fade_in_duration);
}

void ScreenFade::fade_to_black(int64_t generation) { _fade(generation, true); }

void ScreenFade::fade_from_black(int64_t generation) {
    // Starts from full black, even if the fade to black was cut short; fade_to_black goes on from
    // the present opacity.
    set_opacity(1);
    _fade(generation, false);
}

void ScreenFade::_fade(int64_t generation, bool to_black) {
    _animation.stop();
    set_visible(true);
    // A duration of 0 or less becomes 0.01, so that even then the end is reported through the
    // animation.
    const double seconds = std::max(to_black ? fade_out_duration : fade_in_duration, 0.01);
    _animation = animate()
                     .change(*this, &Control::opacity, &Control::set_opacity, to_black ? 1.0f : 0.0f, seconds,
                             to_black ? Curve::QUADRATIC_IN : Curve::QUADRATIC_OUT)
                     .finished([=, this] {
                         // Hidden before the report, so that a listener who starts the next fade
                         // at once does not have it hidden again.
                         if (!to_black) set_visible(false);
                         transition_completed.emit(generation, to_black);
                     });
}

void ScreenFade::reset_immediately() {
    _animation.stop();
    set_opacity(0);
    set_visible(false);
}

void ScreenFade::draw(Painter& painter) { painter.fill(rect(), {0, 0, 0, 1}); }
