/*
 * Reckons places and heights from an index, an id and a count, and keeps no list of its own for
 * it.
 */
#include "game/ui/menu/LooseGrid.h"

#include "engine/core/Random.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Interface.h"

void LooseGrid::describe(Fields& fields) {
    Repeated<Control>::describe(fields);
    fields.add("columns", &LooseGrid::_columns);
    fields.add("first", &LooseGrid::_first);
    fields.add("cell", &LooseGrid::_cell);
    fields.add("disorder", &LooseGrid::_disorder);
    fields.add("shift", &LooseGrid::_shift);
}

Vec2 LooseGrid::place_of(int index, std::string_view id) const {
    const int column = index % _columns, row = index / _columns;
    const uint32_t hash = text_hash(id);
    // From -most to most, in whole units.
    const auto aside = [](uint32_t chance, float most) {
        // For a most of 3 the remainder of 7 runs from 0 to 6, which gives -3 to 3.
        return float(chance % (2 * uint32_t(most) + 1)) - most;
    };
    // Dividing the hash by 17 gives the height a chance other than that of the side. The id alone
    // decides both, so a card keeps its disorder when its index changes.
    return _first + _cell * Vec2(column, row) + Vec2(row % 2 ? _shift : 0, 0) +
           Vec2(aside(hash, _disorder.x), aside(hash / 17, _disorder.y));
}

float LooseGrid::height_for(int count) const {
    // Rounded up: 10 cards in 9 columns give 18 / 9 = 2 rows.
    const int rows = (count + _columns - 1) / _columns;
    return 2 * _first.y + _cell.y * float(rows);
}

void LooseGrid::explain(Control& card, std::function<std::string(bool by_keys)> words) {
    card.set_tooltip(words(false));
    for (Signal<>* reached : {&card.pointer_entered, &card.focus_entered})
        reached->connect(&card, [=, this, &card] { card.set_tooltip(words(interface().is_led_by_keys())); });
}

void LooseGrid::on_input(InputEvent& event) {
    if (event.type == InputEvent::Type::MOUSE_BUTTON && event.button == MouseButton::LEFT && event.pressed)
        pressed_beside.emit();
}
