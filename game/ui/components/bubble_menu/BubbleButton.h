#pragma once

#include "engine/interface/Button.h"
#include "game/ui/components/bubble_menu/BubbleMenuProfile.h"

// A round button that floats, breathes, and swells under the pointer or with the focus.
class BubbleButton : public Button {
public:
    static constexpr float ICON_FILL_RATIO = 0.76f;

    BubbleButton();
    static void describe(Fields& fields);

    std::shared_ptr<const BubbleMenuProfile> profile;
    Vec2 neutral_size{120, 116};    // at the layout's scale 1
    Vec2 desktop_anchor{0, 0};      // its middle, in the field of its cluster
    std::string label_control_path; // a child that shows the caption in place of the button
    int minimum_font_size = 14, maximum_font_size = 32;
    double horizontal_amplitude = 1.8, vertical_amplitude = 4, motion_period = 5;
    double motion_phase = 0; // radians
    double deformation_amplitude = 0.016, deformation_period = 6;

    // Puts on the look of its profile. Again after somebody laid another look over it.
    void apply_profile();
    Control& get_label_control();

    // ---- Layout

    Vec2 get_layout_size(float layout_scale) const;
    Vec2 get_authored_anchor() const { return desktop_anchor; }
    // Puts it at rest, at once.
    void apply_layout(Vec2 center, Vec2 bubble_size, double font_size_ratio);
    Vec2 neutral_position() const { return _neutral_position; }
    Vec2 presented_size() const { return _presented_size; }

    // ---- Motion, one step for each frame

    double emphasis() const { return _emphasis; } // from 0 to 1
    void advance_emphasis(double seconds);
    Vec2 calculate_target(double elapsed, double layout_scale, double motion_scale) const;
    Vec2 calculate_visual_scale(double elapsed, double motion_scale) const;
    float get_visual_radius(Vec2 visual_scale) const;
    void apply_presentation(Vec2 target_position, Vec2 visual_scale, float position_weight);

    bool has_point(Vec2 point) const override;

protected:
    void on_enter() override;
    void on_ready() override;
    Vec2 content_minimum_size() const override { return {0, 0}; } // a long caption doesn't blow it up

private:
    bool _is_icon_only() const { return icon() && text().empty() && label_control_path.empty(); }
    void _fit_icon(Vec2 bubble_size);

    std::string _profile_path;
    Vec2 _neutral_position{0, 0}, _presented_size{0, 0};
    double _emphasis = 0;
};
