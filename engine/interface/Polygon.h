#pragma once

#include <vector>

#include "engine/interface/Control.h"

// A flat shape, such as the tip with which a bubble points at whoever speaks.
class Polygon : public Control {
public:
    Polygon() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);

    void set_points(std::vector<Vec2> points); // whose middle sees all of them
    void set_color(const Color& color);

protected:
    void draw(Painter& painter) override;

private:
    std::vector<Vec2> _points;
    Color _color;
};
