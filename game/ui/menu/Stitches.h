#pragma once

#include "engine/interface/Control.h"

// A seam along its edge, as on a bag.
class Stitches : public Control {
public:
    Stitches() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);

protected:
    void draw(Painter& painter) override;

private:
    float _radius = 0; // of the corners
    Color _color;
};
