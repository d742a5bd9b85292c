#pragma once

#include <array>
#include <string_view>

#include "engine/core/Math.h"

// Space on the four sides of a box.
struct Sides {
    float left = 0, top = 0, right = 0, bottom = 0;

    Sides() = default;
    Sides(float all) : left(all), top(all), right(all), bottom(all) {}
    Sides(float across, float up) : left(across), top(up), right(across), bottom(up) {}
    Sides(float left, float top, float right, float bottom)
        : left(left), top(top), right(right), bottom(bottom) {}

    Vec2 size() const { return {left + right, top + bottom}; }
    Vec2 corner() const { return {left, top}; }
    bool operator==(const Sides&) const = default;
};

// How round the corners of a box are. Half its shorter side gives round ends, half the longer one an oval.
struct Corners {
    std::array<float, 4> radii{}; // clockwise from the upper left one

    Corners() = default;
    Corners(float all) { radii.fill(all); }
    Corners(float upper_left, float upper_right, float lower_right, float lower_left)
        : radii{upper_left, upper_right, lower_right, lower_left} {}
    bool operator==(const Corners&) const = default;
};

// How a flat box looks. A value: copy it and change the copy.
struct Style {
    Color fill{0, 0, 0, 0};
    Color border{0, 0, 0, 0};
    float border_width = 0;
    Corners corner_radius;
    Sides margins; // between the box and what it holds
    Color shadow{0, 0, 0, 0};
    float shadow_size = 0;
    Vec2 shadow_offset{0, 0};

    static Style flat(Color fill, Corners corner_radius = {}, Sides margins = {}) {
        Style style;
        style.fill = fill;
        style.corner_radius = corner_radius;
        style.margins = margins;
        return style;
    }
    // As a scene writes it; an empty one when it is none.
    static Style from(std::string_view text);
    bool is_empty() const { return fill.a == 0 && (border.a == 0 || border_width == 0) && shadow.a == 0; }
    bool operator==(const Style&) const = default;
};

// A box and its caption in one state of a button or field.
struct StateStyle {
    Style box;
    Color text;
    bool operator==(const StateStyle&) const = default;
};

struct ButtonStyles {
    StateStyle normal, hover, pressed, focus, disabled;
    bool operator==(const ButtonStyles&) const = default;
};

struct FieldStyles {
    Style normal, focus, read_only;
    Color text, read_only_text, placeholder, caret, selection, selected_text;
    bool operator==(const FieldStyles&) const = default;
};

// As scene files and themes write them: "8", "14 8" or "1 2 3 4" for all sides, across and up, or each;
bool read_field(std::string_view text, Sides& value);
// "0d2c3a radius 16 margins 26 20 border 3 f2fcfc shadow 2 0 4 00000044", of which any part may be missing;
// "radius 10 10 0 0" for each corner, clockwise from the upper left one;
bool read_field(std::string_view text, Style& value);
// and the same with "text e6f7f7" for the caption.
bool read_field(std::string_view text, StateStyle& value);
