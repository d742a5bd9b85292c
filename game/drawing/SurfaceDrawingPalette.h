#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/core/Math.h"

// The eight colours that people paint with.
namespace SurfaceDrawingPalette {

struct Entry {
    std::string_view id, name, hex;
    Color get_color() const { return Color::from_hex(hex); }
};

// In the order in which the paint tool shows them.
constexpr std::array<Entry, 8> COLORS{{
    {"chalk_white", "Chalk white", "f5eed9"},
    {"ocean_teal", "Ocean teal", "35b9c7"},
    {"coral", "Coral", "ef5b62"},
    {"sunny", "Sunny", "ffd166"},
    {"leaf", "Leaf", "46c878"},
    {"blue", "Blue", "5596f6"},
    {"violet", "Violet", "b176e8"},
    {"charcoal", "Charcoal", "28251f"},
}};
constexpr std::string_view DEFAULT_COLOR_ID = "chalk_white"; // everybody has it

bool has_color(std::string_view color_id);
// Its place among them from 1 on, which is how it travels; 0 for what is no colour here.
int get_number(std::string_view color_id);
// An empty entry for what is no colour here.
Entry get_entry(std::string_view color_id);
Color get_color(std::string_view color_id);
std::string get_display_name(std::string_view color_id);
// The colours among these, each once and in this order; the default when there is none.
std::vector<std::string> filter_unlocked_ids(const std::vector<std::string>& unlocked_ids);

} // namespace SurfaceDrawingPalette
