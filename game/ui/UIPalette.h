#pragma once

#include "engine/core/Math.h"

// Colours that mean the same on every screen.
namespace UIPalette {

// ---- How good a catch is

constexpr Color QUALITY_BORING = Color::from_hex("e8eef0");
constexpr Color QUALITY_AVERAGE = Color::from_hex("64c87c");
constexpr Color QUALITY_IMPRESSIVE = Color::from_hex("6098dd");
constexpr Color QUALITY_EXCEPTIONAL = Color::from_hex("a979cf");
constexpr Color QUALITY_SHINY = Color::from_hex("db78a7");

constexpr Color get_quality_color(int quality) {
    constexpr Color COLORS[] = {QUALITY_BORING, QUALITY_AVERAGE, QUALITY_IMPRESSIVE, QUALITY_EXCEPTIONAL,
                                QUALITY_SHINY};
    return quality >= 1 && quality <= 4 ? COLORS[quality] : QUALITY_BORING;
}

// ---- Barriers of a fishing fight

constexpr Color PRIMARY = Color::from_hex("35b9c7");  // still stands
constexpr Color DISABLED = Color::from_hex("66747b"); // is broken
constexpr Color TEXT = Color::from_hex("f4f7f8");     // is being fought

} // namespace UIPalette
