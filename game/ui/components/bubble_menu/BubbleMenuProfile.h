#pragma once

#include <memory>

#include "engine/interface/Style.h"

class Content;

// How a family of bubbles looks and moves. Lengths are for bubbles at their own size.
struct BubbleMenuProfile {
    static std::shared_ptr<const BubbleMenuProfile> load(Content& content, const std::string& path);

    double font_size_ratio = 0.17; // of the bubble's smaller side

    // A bubble under the pointer or with the focus:
    double hover_focus_scale = 1.035;
    double hover_focus_lift = 2;
    double emphasis_speed = 10; // how much of it comes or goes in a second
    double emphasized_deformation_scale = 0.6;

    double position_response = 8; // how quickly bubbles go where they want to be
    double contact_gap = 3;
    double maximum_separation = 3; // in one frame

    float content_margin = 8, corner_radius = 128;
    float normal_border_width = 2, emphasized_border_width = 3;
    Color normal_fill{0.82f, 0.93f, 0.96f, 0.96f}, normal_border{0.91f, 0.98f, 1, 0.85f};
    Color hover_fill{0.91f, 0.975f, 0.985f, 1}, hover_border{1, 1, 1, 0.95f};
    Color pressed_fill{0.7f, 0.87f, 0.92f, 1}, pressed_border{0.94f, 0.99f, 1, 1};
    Color disabled_fill{0.66f, 0.77f, 0.8f, 0.78f}, disabled_border{0.81f, 0.9f, 0.92f, 0.55f};
    Color text_color{0.035f, 0.145f, 0.22f, 1}, text_hover_color{0.025f, 0.12f, 0.19f, 1};
    Color text_pressed_color{0.025f, 0.11f, 0.17f, 1}, text_disabled_color{0.16f, 0.25f, 0.29f, 0.72f};

    Style make_normal_style() const { return _make_style(normal_fill, normal_border, normal_border_width); }
    Style make_hover_style() const { return _make_style(hover_fill, hover_border, emphasized_border_width); }
    Style make_pressed_style() const {
        return _make_style(pressed_fill, pressed_border, emphasized_border_width);
    }
    Style make_disabled_style() const {
        return _make_style(disabled_fill, disabled_border, normal_border_width);
    }

private:
    Style _make_style(const Color& fill, const Color& border, float border_width) const;
};
