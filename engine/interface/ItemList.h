#pragma once

#include "engine/drawing/Picture.h"
#include "engine/interface/Control.h"
#include "engine/interface/TextLayout.h"

// Many lines to choose one from, such as the files of a folder. Lay it into a ScrollArea: only the lines that
// are seen cost anything. The arrows walk through it; ui_accept or a second click chooses.
class ItemList : public Control {
public:
    struct Item {
        std::string text;
        std::string note; // at the right end
        std::shared_ptr<const Picture> icon;
    };

    ItemList() { set_can_focus(true); }
    static void describe(Fields& fields);

    Signal<int> selected_changed; // by a person
    Signal<int> chosen;

    void set_items(std::vector<Item> items); // and selects none
    const std::vector<Item>& items() const { return _items; }
    int selected() const { return _selected; } // -1 for none
    void select(int index);                    // tells nobody
    float line_height() const;

protected:
    void on_ready() override;
    void draw(Painter& painter) override;
    void on_input(InputEvent& event) override;
    Vec2 content_minimum_size() const override { return {0, line_height() * float(_items.size())}; }

private:
    void _choose_by_hand(int index);
    class ScrollArea* _scroll_area() const; // that it lies in
    int _lines_by(const InputEvent& event) const;

    std::vector<Item> _items;
    int _selected = -1;
};
