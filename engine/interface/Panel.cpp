/*
 * Draws a styled box and lays its shown children inside the style's margins, so a new style can
 * change both the picture and the layout.
 */
#include "engine/interface/Panel.h"

#include "engine/core/Fields.h"
#include "engine/interface/Painter.h"

void Panel::describe(Fields& fields) {
    Control::describe(fields);
    fields.add<Panel, Style>("style", [](Panel& panel, const Style& style) { panel.set_style(style); });
}

void Panel::set_style(const Style& style) {
    if (_style == style) return;
    _style = style;
    minimum_size_changed();
    if (is_in_tree()) arrange_children();
    redraw();
}

void Panel::draw(Painter& painter) { painter.box(rect(), style()); }

Vec2 Panel::content_minimum_size() const {
    // The children share one room, so the largest width and height count, not a sum: 30x10 and
    // 20x40 need 30x40.
    Vec2 most(0);
    for (Control* child : shown_children()) most = glm::max(most, child->minimum_size());
    return most + style().margins.size();
}

void Panel::arrange_children() {
    const Sides& margins = style().margins;
    for (Control* child : shown_children()) place(*child, {margins.corner(), size() - margins.size()});
}
