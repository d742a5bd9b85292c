/*
 * Draws three nested discs with four ticks around them, in a control that starts hidden and
 * ignores the pointer.
 */
#include "game/ui/ControllerVirtualCursor.h"

#include "engine/interface/Painter.h"

ControllerVirtualCursor::ControllerVirtualCursor() {
    set_size(CURSOR_SIZE);
    set_pointer(Pointer::IGNORE);
    set_visible(false);
}

void ControllerVirtualCursor::draw(Painter& painter) {
    constexpr Color OUTER_COLOR{0.02f, 0.1f, 0.14f, 0.96f}, INNER_COLOR{0.34f, 0.86f, 0.91f, 1},
        CENTER_COLOR{0.96f, 1, 1, 1};
    constexpr float TICK_LENGTH = 6, TICK_WIDTH = 2;
    const Vec2 center = CURSOR_SIZE * 0.5f;
    painter.circle(center, 8, OUTER_COLOR);
    painter.circle(center, 5, INNER_COLOR);
    painter.circle(center, 1.75f, CENTER_COLOR);
    for (const Vec2 way : {Vec2(0, -1), Vec2(0, 1), Vec2(-1, 0), Vec2(1, 0)}) {
        // Multiplied by component, with the centre at 14, 14: the upper tick runs from 14, 0 to
        // 14, 6, where the outer disc of radius 8 begins.
        const Vec2 tick[] = {center + way * center, center + way * (center - Vec2(TICK_LENGTH))};
        painter.line(tick, TICK_WIDTH, CENTER_COLOR);
    }
}
