/*
 * Presents a button as a bubble that drifts, squashes and swells, coloured by a profile. A layout
 * fixes its resting place and size; for each step of motion the caller then advances the emphasis,
 * asks for a target and a scale, and applies both. The calculations change nothing, so the caller
 * may adjust their results in between. They read the profile directly, so one has to be set before
 * they are called.
 */
#include "game/ui/components/bubble_menu/BubbleButton.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/interface/Label.h"

// With the pivot in the middle, scaling swells the bubble evenly instead of pushing it to one
// side.
BubbleButton::BubbleButton() { set_pivot_centered(); }

void BubbleButton::describe(Fields& fields) {
    Button::describe(fields);
    fields.add("profile", &BubbleButton::_profile_path);
    fields.add("neutral_size", &BubbleButton::neutral_size);
    fields.add("desktop_anchor", &BubbleButton::desktop_anchor);
    fields.add("label_control_path", &BubbleButton::label_control_path);
    fields.add("minimum_font_size", &BubbleButton::minimum_font_size);
    fields.add("maximum_font_size", &BubbleButton::maximum_font_size);
    fields.add("horizontal_amplitude", &BubbleButton::horizontal_amplitude);
    fields.add("vertical_amplitude", &BubbleButton::vertical_amplitude);
    fields.add("motion_period", &BubbleButton::motion_period);
    fields.add("motion_phase", &BubbleButton::motion_phase);
    fields.add("deformation_amplitude", &BubbleButton::deformation_amplitude);
    fields.add("deformation_period", &BubbleButton::deformation_period);
}

void BubbleButton::on_enter() {
    Button::on_enter();
    // A profile that code has already set wins over the path.
    if (!_profile_path.empty() && !profile)
        profile = instance().content().get<BubbleMenuProfile>(_profile_path);
}

void BubbleButton::on_ready() {
    apply_profile();
    _fit_icon(neutral_size);
}

Control& BubbleButton::get_label_control() {
    Control* label = label_control_path.empty() ? nullptr : at<Control>(label_control_path);
    return label ? *label : *this;
}

void BubbleButton::apply_profile() {
    if (!profile) return;
    set_styles({.normal = {profile->make_normal_style(), profile->text_color},
                .hover = {profile->make_hover_style(), profile->text_hover_color},
                .pressed = {profile->make_pressed_style(), profile->text_pressed_color},
                .focus = {profile->make_hover_style(), profile->text_hover_color},
                .disabled = {profile->make_disabled_style(), profile->text_disabled_color}});
    // Without a label of its own the button itself comes back, the cast gives null, and the styles
    // above do the colouring.
    if (auto* label = dynamic_cast<Label*>(&get_label_control())) label->set_color(profile->text_color);
}

// ---- Layout

Vec2 BubbleButton::get_layout_size(float layout_scale) const {
    const Vec2 wanted = neutral_size * layout_scale;
    // An icon alone gets a square of the longer side: 80 by 60 at scale 1.5 becomes 120 by 120.
    return _is_icon_only() ? Vec2(std::max(wanted.x, wanted.y)) : wanted;
}

void BubbleButton::apply_layout(Vec2 center, Vec2 bubble_size, double font_size_ratio) {
    // The motion swings around this point, so it has to be set anew whenever the layout changes.
    _neutral_position = center - bubble_size * 0.5f;
    _presented_size = bubble_size;
    set_position(_neutral_position);
    set_size(bubble_size);
    _fit_icon(bubble_size);
    // The shorter side decides, so the writing of a wide bubble does not outgrow its height.
    const int64_t wanted = round_to_integer(std::min(bubble_size.x, bubble_size.y) * font_size_ratio);
    get_label_control().set_font_size(
        float(std::clamp<int64_t>(wanted, minimum_font_size, maximum_font_size)));
}

void BubbleButton::_fit_icon(Vec2 bubble_size) {
    if (!_is_icon_only()) return;
    const float side = std::min(bubble_size.x, bubble_size.y);
    // At least 1, so that a tiny bubble never asks for an icon of no width.
    set_icon_width(float(std::max<int64_t>(round_to_integer(side * ICON_FILL_RATIO), 1)));
}

// ---- Motion

void BubbleButton::advance_emphasis(double seconds) {
    // The emphasis moves evenly between 0 and 1: at a speed of 5, a step of 0.02 seconds adds 0.1.
    if (profile)
        _emphasis =
            move_toward(_emphasis, is_hovered() || has_focus() ? 1 : 0, profile->emphasis_speed * seconds);
}

Vec2 BubbleButton::calculate_target(double elapsed, double layout_scale, double motion_scale) const {
    // The period divides, so it must not be 0. The sway below runs at 0.73 of the bob's pace,
    // which keeps the path from repeating with every bob.
    const double turn = elapsed / motion_period * 2 * PI + motion_phase;
    const double sway = std::sin(0.73 * turn + motion_phase) * horizontal_amplitude * motion_scale;
    const double bob = std::sin(turn) * vertical_amplitude * motion_scale;
    const double lift = profile->hover_focus_lift * _emphasis;
    return _neutral_position + Vec2(sway * layout_scale, (bob - lift) * layout_scale);
}

Vec2 BubbleButton::calculate_visual_scale(double elapsed, double motion_scale) const {
    const double turn = elapsed / deformation_period * 2 * PI + 1.37 * motion_phase;
    const double calm = 1 + (profile->emphasized_deformation_scale - 1) * _emphasis;
    // What the width gains the height loses: a squash of 0.03 with a swell of 1.1 gives 1.133 by
    // 1.067. A bubble with only an icon is not squashed and stays round.
    const double squash = _is_icon_only() ? 0 : std::sin(turn) * deformation_amplitude * motion_scale * calm;
    const double swell = 1 + (profile->hover_focus_scale - 1) * _emphasis;
    return {(1 + squash) * swell, (1 - squash) * swell};
}

float BubbleButton::get_visual_radius(Vec2 visual_scale) const {
    // This is the mean of half the width and half the height: 100 by 80 at scale 1 gives 45.
    return (_presented_size.x * visual_scale.x + _presented_size.y * visual_scale.y) / 4;
}

void BubbleButton::apply_presentation(Vec2 target_position, Vec2 visual_scale, float position_weight) {
    // The weight is the share of the remaining way covered by this call: 1 jumps to the target,
    // 0.25 goes a quarter. The scale applies at once.
    set_position(glm::mix(position(), target_position, position_weight));
    set_scale(visual_scale);
}

bool BubbleButton::has_point(Vec2 point) const {
    const Vec2 half = size() * 0.5f;
    if (half.x <= 0 || half.y <= 0) return false;
    // Dividing by the halves turns the ellipse into a circle of radius 1. In a bubble of 200 by
    // 100 the point (180, 90) becomes (0.8, 0.8), whose square sum of 1.28 lies outside.
    const Vec2 from_center = (point - half) / half;
    return glm::dot(from_center, from_center) <= 1;
}
