#pragma once

#include "engine/interface/Control.h"

// A loop of ink that somebody drew around the control below it. It never takes the pointer.
class NotepadInkOutline : public Control {
public:
    NotepadInkOutline() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);

    // How strongly the loop shows, from 0 to 1.
    float mark_strength() const { return _mark_strength; }
    void set_mark_strength(float strength);
    // How far the loop keeps from the edges.
    float padding() const { return _padding; }
    void set_padding(float padding);
    void set_stroke_width(float width);
    // The same seed always gives the same loop, so a mark never flickers.
    void set_shape_seed(int seed);

protected:
    void draw(Painter& painter) override;

private:
    std::vector<Vec2> _rough_loop(Vec2 center, Vec2 radii, int seed_offset) const;

    Color _ink_color{0.2f, 0.17f, 0.13f, 0.9f};
    float _stroke_width = 2, _padding = 3, _mark_strength = 0;
    int _shape_seed = 17;
};
