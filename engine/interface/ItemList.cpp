/*
 * Shows a column of equally high lines, at most one of them selected, and turns clicks and keys
 * into a choice. Drawing, hit tests and scrolling convert between a line's index and its place
 * with line_height(), so these agree as long as they share it. Choices by mouse or keys go through
 * _choose_by_hand(), which calls select() and then tells the listeners, while select() alone stays
 * silent. Events that move nothing and choose nothing are left unhandled for others.
 */
#include "engine/interface/ItemList.h"

#include "engine/core/Fields.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Painter.h"
#include "engine/interface/PictureBox.h"
#include "engine/interface/ScrollArea.h"

namespace {

constexpr float PADDING = 10, ICON = 24, SPACE = 8; // beside, above and below the text

}

void ItemList::describe(Fields& fields) {
    Control::describe(fields);
    fields.add<ItemList, std::vector<std::string>>("items",
                                                   [](ItemList& list, const std::vector<std::string>& texts) {
                                                       std::vector<Item> items;
                                                       for (const std::string& text : texts)
                                                           items.push_back({text, {}, nullptr});
                                                       list.set_items(std::move(items));
                                                   });
}

void ItemList::on_ready() {
    focus_entered.connect(this, [this] {
        // On an empty list this does nothing, as _choose_by_hand(0) turns back at once.
        if (_selected < 0 && interface().is_led_by_keys()) _choose_by_hand(0);
    });
}

void ItemList::set_items(std::vector<Item> items) {
    _items = std::move(items);
    // The old index could lie past the end of the new items. No signal tells of this change.
    _selected = -1;
    minimum_size_changed();
    redraw();
}

float ItemList::line_height() const { return std::ceil(font_size() * Font::LINE_HEIGHT) + SPACE; }

void ItemList::select(int index) {
    // An index out of range clears the selection: with 3 items, 3 becomes -1. Outside the tree the
    // selection is still stored, but nothing scrolls to it.
    _selected = index >= 0 && index < int(_items.size()) ? index : -1;
    redraw();
    if (_selected < 0 || !is_in_tree()) return;
    const Rect line{{0, line_height() * float(_selected)}, {size().x, line_height()}};
    if (ScrollArea* scroll = _scroll_area()) scroll->show(*this, line);
}

ScrollArea* ItemList::_scroll_area() const {
    Node* above = parent();
    while (above && !dynamic_cast<ScrollArea*>(above)) above = above->parent();
    // The loop stops at a ScrollArea or at null, and both survive the static cast.
    return static_cast<ScrollArea*>(above);
}

// The arrows give their step without regard to the ends, which on_input() checks. 0 means that the
// event moves nothing.
int ItemList::_lines_by(const InputEvent& event) const {
    if (event.presses("ui_up", true)) return -1;
    if (event.presses("ui_down", true)) return 1;
    if (event.type != InputEvent::Type::KEY || !event.pressed) return 0;
    const ScrollArea* scroll = _scroll_area();
    // One line less than fits, so that a line of the old page stays in sight: 200 units with lines
    // of 32 hold 6, which makes 5.
    const int page = std::max(int((scroll ? scroll->page_height() : size().y) / line_height()) - 1, 1);
    // To either end, and no further.
    const int first = -std::max(_selected, 0), last = int(_items.size()) - 1 - _selected;
    return event.key == Key::PAGE_UP     ? std::max(-page, first)
           : event.key == Key::PAGE_DOWN ? std::min(page, last)
           : event.key == Key::HOME      ? first
           : event.key == Key::END       ? last
                                         : 0;
}

void ItemList::_choose_by_hand(int index) {
    if (index >= int(_items.size())) return;
    select(index);
    selected_changed.emit(_selected);
}

void ItemList::on_input(InputEvent& event) {
    const int count = int(_items.size());
    if (event.type == InputEvent::Type::MOUSE_BUTTON && event.button == MouseButton::LEFT) {
        event.handled = true;
        const int index = int(event.position.y / line_height());
        if (!event.pressed || index < 0 || index >= count) return;
        // This has to be compared before _choose_by_hand() moves the selection.
        const bool is_second = event.is_double_click && index == _selected; // else it was for its neighbor
        _choose_by_hand(index);
        if (is_second) chosen.emit(index);
        return;
    }
    const int step = _lines_by(event);
    // Past either end the focus goes on to the next control.
    if (step != 0 && _selected + step >= 0 && _selected + step < count) {
        event.handled = true;
        _choose_by_hand(_selected + step);
    } else if (event.presses("ui_accept") && _selected >= 0) {
        event.handled = true;
        chosen.emit(_selected);
    }
}

void ItemList::draw(Painter& painter) {
    const ButtonStyles& styles = look().button;
    const float height = line_height();
    const Rect seen = painter.visible_part();
    // Lines of 32 seen from 40 to 200 give first 1 and end 7, which is exclusive.
    const int first = std::max(int(seen.position.y / height), 0),
              end = std::min(int(seen.end().y / height) + 1, int(_items.size()));
    for (int i = first; i < end; ++i) {
        const Item& item = _items[size_t(i)];
        const Rect line{{0, height * float(i)}, {size().x, height}};
        const bool is_selected = i == _selected;
        const StateStyle& style = !is_selected ? styles.normal : has_focus() ? styles.focus : styles.hover;
        if (is_selected) painter.box(line, style.box);
        float x = PADDING;
        if (item.icon) {
            painter.picture(item.icon,
                            fit_inside(item.icon->size, {{x, line.center().y - ICON / 2}, Vec2(ICON)}));
            x += ICON + PADDING;
        }
        const auto write = [&](const TextLayout& text, float left, float opacity) {
            painter.text(text, {left, line.center().y - text.size().y / 2},
                         style.text.with_alpha(style.text.a * opacity));
        };
        // The free room shrinks from the right: a width of 300 and a note of 50 put the note at
        // 240 and leave the text, without an icon, 10 to 230.
        float end = size().x - PADDING;
        if (!item.note.empty()) {
            const TextLayout note(item.note, font(), font_size());
            end -= note.size().x;
            write(note, end, 0.7f);
            end -= PADDING;
        }
        write(TextLayout::shortened(item.text, font(), font_size(), end - x), x, 1);
    }
}
