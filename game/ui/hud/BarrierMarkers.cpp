/*
 * Draws a mark for each barrier of a fight. show keeps a copy of the display and asks for a
 * redraw, and draw works from that copy.
 */
#include "game/ui/hud/BarrierMarkers.h"

#include "engine/interface/Painter.h"
#include "game/ui/hud/WholePixels.h"
#include "game/ui/UIPalette.h"

void BarrierMarkers::show(const FightDisplay& fight) {
    _fight = fight;
    redraw();
}

// Being active comes before being broken. A barrier without a health entry counts as whole.
Color BarrierMarkers::get_color(const FightDisplay& fight, size_t barrier) {
    if (int(barrier) == fight.active_barrier_index) return UIPalette::TEXT;
    const bool is_broken = barrier < fight.barrier_health.size() && fight.barrier_health[barrier] <= 0;
    return is_broken ? UIPalette::DISABLED : UIPalette::PRIMARY;
}

void BarrierMarkers::draw(Painter& painter) {
    constexpr Vec2 MARKER(4, 18);
    for (size_t i = 0; i < _fight.barrier_positions.size(); ++i) {
        // Centers the mark: at 0.5 of a width of 200 it begins at 98.
        const float left = size().x * _fight.barrier_positions[i] - MARKER.x / 2;
        painter.fill({{on_whole_pixels(this, left), 0}, MARKER}, get_color(_fight, i)); // all equally wide
    }
}
