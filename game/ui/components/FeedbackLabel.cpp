/*
 * Paints a rounded ground just wide enough for the words, then lets the label write over it.
 */
#include "game/ui/components/FeedbackLabel.h"

#include "engine/interface/Painter.h"
#include "game/ui/UIPalette.h"

void FeedbackLabel::draw(Painter& painter) {
    constexpr float ROOM = 24; // at both ends
    if (text().empty()) return;
    // Words 100 wide get 148, cut to the control's width.
    const float width = std::min(content_minimum_size().x + 2 * ROOM, size().x);
    painter.box({{(size().x - width) / 2, 0}, {width, size().y}},
                Style::flat(UIPalette::OCEAN_PANEL_DEEP.with_alpha(0.94f), size().y / 2));
    Label::draw(painter);
}
