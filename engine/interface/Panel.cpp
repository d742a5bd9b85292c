#include "engine/interface/Panel.h"

#include "engine/core/Fields.h"
#include "engine/interface/Painter.h"

void Panel::describe(Fields& fields) {
    Control::describe(fields);
    const auto change = [](Panel& panel, auto set) {
        Style style = panel.style();
        set(style);
        panel.set_style(style);
    };
    fields.add<Panel, Color>("color", [=](Panel& panel, Color color) { change(panel, [&](Style& style) { style.fill = color; }); });
    fields.add<Panel, float>("corner_radius", [=](Panel& panel, float radius) { change(panel, [&](Style& style) { style.corner_radius = radius; }); });
    fields.add<Panel, Color>("border", [=](Panel& panel, Color color) { change(panel, [&](Style& style) { style.border = color; }); });
    fields.add<Panel, float>("border_width", [=](Panel& panel, float width) { change(panel, [&](Style& style) { style.border_width = width; }); });
    fields.add<Panel, Sides>("margins", [=](Panel& panel, Sides margins) { change(panel, [&](Style& style) { style.margins = margins; }); });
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
    Vec2 most(0);
    for (Control* child : shown_children()) most = glm::max(most, child->minimum_size());
    return most + style().margins.size();
}

void Panel::arrange_children() {
    const Sides& margins = style().margins;
    for (Control* child : shown_children()) place(*child, {margins.corner(), size() - margins.size()});
}
