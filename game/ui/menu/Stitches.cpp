/*
 * Draws a dashed seam along a rounded rectangle: the outline is measured as one length and cut
 * into equal steps, and place() turns a way along it into a point.
 */
#include "game/ui/menu/Stitches.h"

#include "engine/core/Fields.h"
#include "engine/interface/Painter.h"

void Stitches::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("radius", &Stitches::_radius);
    fields.add("color", &Stitches::_color);
}

void Stitches::draw(Painter& painter) {
    constexpr float LENGTH = 10, GAP = 8, THICKNESS = 2.6f;
    const Vec2 straight = size() - Vec2(2 * _radius);
    const float bend = float(PI) / 2 * _radius;
    // Clockwise from the upper left corner's right end.
    const auto place = [&](float way) {
        Vec2 corner(_radius, _radius), along(1, 0);
        for (int side = 0;; ++side) {
            const float length = side % 2 ? straight.y : straight.x;
            const Vec2 outward(along.y, -along.x);
            if (way <= length) return corner + along * way + outward * _radius;
            way -= length;
            corner += along * length;
            // The last corner takes whatever is left, so the loop ends even when rounding carries
            // a stitch a little past the outline.
            if (way <= bend || side == 3) {
                const float angle = way / _radius;
                return corner + outward * (_radius * std::cos(angle)) + along * (_radius * std::sin(angle));
            }
            way -= bend;
            along = Vec2(-along.y, along.x);
        }
    };
    const float around = 2 * (straight.x + straight.y) + 4 * bend;
    // Stretched to fit a whole number of stitches: 1000 around gives 55.6, so 56 steps of 17.86
    // instead of 18.
    const float step = around / std::round(around / (LENGTH + GAP));
    // Half a step less, lest rounding errors add one more stitch over the first.
    for (float way = 0; way < around - step / 2; way += step) {
        const Vec2 stitch[] = {place(way), place(way + LENGTH / 2), place(way + LENGTH)};
        painter.line(stitch, THICKNESS, _color);
    }
}
