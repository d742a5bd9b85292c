#pragma once

#include "engine/core/Math.h"

// Colours and looks that mean the same on every screen. The build makes them of content/ui/looks.record: what
// is ocean_field there is UIPalette::OCEAN_FIELD here, and Style::from(UIPalette::CARD) is its card.
#include "GameLooks.h"

namespace UIPalette {

constexpr Color get_quality_color(int quality) {
    constexpr Color COLORS[] = {QUALITY_BORING, QUALITY_AVERAGE, QUALITY_IMPRESSIVE, QUALITY_EXCEPTIONAL,
                                QUALITY_SHINY};
    return quality >= 1 && quality <= 4 ? COLORS[quality] : QUALITY_BORING;
}

// Barriers of a fishing fight: one that still stands, one that is broken, and one that is being fought.
constexpr Color PRIMARY = BARRIER_STANDING, DISABLED = BARRIER_BROKEN, TEXT = BARRIER_FOUGHT;

} // namespace UIPalette
