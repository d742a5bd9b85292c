#pragma once

#include "engine/interface/Control.h"

class Button;
class Label;
class NotepadInkOutline;

// A handwritten value that opens a paper list of at most three others.
class NotepadInkChoice : public Control {
public:
    static void describe(Fields& fields);

    // The id of what a person chose.
    Signal<int> item_selected;

    // Without an id of its own an item goes by its place. A fourth item is ignored.
    void add_item(const std::string& item_text, int item_id = -1);
    // Shows another item, and tells nobody.
    void select(int index);
    int get_selected_id() const; // -1 for none

    bool is_disabled() const { return _is_disabled; }
    void set_disabled(bool disabled);
    void set_outline_padding(float padding);
    // How far the loop reaches beyond the control on each side.
    void set_outline_outsets(Sides outsets);
    void refresh_ink_state();

    bool is_open() const { return _is_open; }
    void close_choices();

protected:
    void draw_focus(Painter&) override {} // its ink loop shows it
    void draw(Painter& painter) override;
    void on_ready() override;
    void on_first_input(InputEvent& event) override;
    void on_input(InputEvent& event) override;

private:
    struct Item {
        std::string text;
        int id;
    };

    void _open(bool with_pointer);
    void _choose(int index);
    void _show_items();
    void _apply_outline();
    void _apply_paper_look();
    void _apply_enabled_state();

    std::vector<Item> _items;
    int _selected = 0;
    bool _is_disabled = false, _is_open = false, _was_opened_with_pointer = false;
    Color _ink_color{0.19f, 0.16f, 0.12f, 1};
    float _outline_padding = 3;
    Sides _outline_outsets;

    NotepadInkOutline* _outline = nullptr;
    Label* _displayed_value = nullptr;
    Control* _choice_panel = nullptr;
    std::vector<Button*> _choices;
};
