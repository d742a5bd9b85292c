#pragma once

#include <set>

#include "engine/interface/Button.h"

// A button that opens a list to choose one thing from. The list lies over everything else of its layer.
class DropDown : public Button {
public:
    static void describe(Fields& fields);

    Signal<int> chosen; // by a person; its place in the list

    void add_item(std::string text);
    // Shown, but nobody can choose it.
    void set_item_disabled(int index, bool disabled);
    void clear_items();
    const std::vector<std::string>& items() const { return _items; }
    int item_count() const { return int(_items.size()); }
    int selected() const { return _selected; } // -1 for none
    void select(int index);
    bool is_open() const { return bool(_list); }
    void close();

protected:
    void on_ready() override;
    void on_leave() override;
    void on_first_input(InputEvent& event) override;
    void draw_content(Painter& painter) override;
    float room_for_sign() const override;

private:
    void _open();
    void _choose(int index);

    std::vector<std::string> _items;
    std::set<int> _disabled_items;
    int _selected = -1;
    Ref<Control> _list;
};
