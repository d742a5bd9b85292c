#pragma once

#include <functional>

#include "engine/interface/Rows.h"

// Cards that lie about in rows, each a little out of line, and always in the same way. Those in every second
// row lie a little further right.
class LooseGrid : public Repeated<Control> {
public:
    LooseGrid() { set_pointer(Pointer::PASS); }
    static void describe(Fields& fields);

    Signal<> pressed_beside; // no card

    // Where a card lies, and how high the grid must be for so many.
    Vec2 place_of(int index, std::string_view id) const;
    float height_for(int count) const;
    // Tells whoever points at a card what to do with it, and whoever walks there by keys, who can't drag it.
    void explain(Control& card, std::function<std::string(bool by_keys)> words);

protected:
    void on_input(InputEvent& event) override;

private:
    int _columns = 3;
    Vec2 _first{0, 0}, _cell{100, 100}, _disorder{0, 0};
    float _shift = 0; // of every second row
};
