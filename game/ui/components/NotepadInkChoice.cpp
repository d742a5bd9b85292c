/*
 * Shows one chosen item and opens a list of buttons for picking another. A press or the accept key
 * opens the list, a button's press selects and closes, and closing undoes what opening set up: the
 * raised z, the early look at input and the visible panel. Setters may run before the children are
 * found; they then only keep their values, and on_ready applies them all.
 */
#include "game/ui/components/NotepadInkChoice.h"

#include "engine/core/Fields.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/Painter.h"
#include "game/ui/components/NotepadInkOutline.h"

namespace {

// This has to match the number of child buttons named in on_ready, since loops and neighbours
// index _choices up to it.
constexpr size_t MOST_ITEMS = 3;
constexpr Color HIGHLIGHT{0.82f, 0.775f, 0.63f, 1};

bool is_left_press(const InputEvent& event) {
    return event.type == InputEvent::Type::MOUSE_BUTTON && event.button == MouseButton::LEFT && event.pressed;
}

// The point is carried back through the control's window transform first, so the test holds
// wherever the control stands in the window.
bool covers(const Control& control, Vec2 window_point) {
    return control.rect().contains(control.window_transform().inverse() * window_point);
}

} // namespace

void NotepadInkChoice::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("ink_color", &NotepadInkChoice::_ink_color);
    fields.add("outline_padding", &NotepadInkChoice::set_outline_padding);
    fields.add("outline_outsets", &NotepadInkChoice::set_outline_outsets);
    fields.add("disabled", &NotepadInkChoice::set_disabled);
    fields.add<NotepadInkChoice, std::vector<std::string>>(
        "items", [](NotepadInkChoice& choice, const std::vector<std::string>& items) {
            // Items are added to those already there, and each takes its place as its id.
            for (const std::string& item : items) choice.add_item(item);
        });
}

void NotepadInkChoice::on_ready() {
    Control::on_ready();
    _outline = &require<NotepadInkOutline>("InkOutline");
    _displayed_value = &require<Label>("DisplayedValue");
    _choice_panel = &require<Control>("ChoicePanel");
    for (const char* name : {"CatchOrderChoice", "NameChoice", "RarityChoice"})
        _choices.push_back(&require<Button>(name));

    for (int i = 0; i < int(MOST_ITEMS); ++i) {
        Button& choice = *_choices[size_t(i)];
        choice.pressed.connect(this, [this, i] { _choose(i); });
        // Up and down go round the list, and nothing else leads out of it.
        Button& next = *_choices[size_t(i + 1) % MOST_ITEMS];
        // Two steps on in a ring of three is one step back: for choice 0 this is 2, for choice 1
        // it is 0.
        Button& before = *_choices[size_t(i + 2) % MOST_ITEMS];
        for (const Side side : {Side::BOTTOM, Side::NEXT}) choice.set_neighbor(side, &next);
        for (const Side side : {Side::TOP, Side::PREVIOUS}) choice.set_neighbor(side, &before);
        for (const Side side : {Side::LEFT, Side::RIGHT}) choice.set_neighbor(side, &choice);
    }
    for (Signal<>* change : {&pointer_entered, &pointer_left, &focus_entered, &focus_left})
        change->connect(this, &NotepadInkChoice::refresh_ink_state);
    visibility_changed.connect(this, [this] {
        // Hiding a parent counts too. Otherwise the list would go on taking input first while
        // nobody can see it.
        if (!is_visible_in_tree()) close_choices();
    });

    _choice_panel->set_visible(false);
    _show_items();
    _apply_outline();
    _apply_paper_look();
    _apply_enabled_state();
}

// ---- Items

void NotepadInkChoice::add_item(const std::string& item_text, int item_id) {
    if (_items.size() >= MOST_ITEMS) return;
    // The size is read before the item goes in, so the first gets id 0 and the second 1. Any
    // negative id counts as none given.
    _items.push_back({item_text, item_id >= 0 ? item_id : int(_items.size())});
    _show_items();
}

void NotepadInkChoice::select(int index) {
    // An index without an item changes nothing, and the earlier selection stays.
    if (index < 0 || index >= int(_items.size())) return;
    _selected = index;
    _show_items();
}

int NotepadInkChoice::get_selected_id() const {
    // The selection starts at 0, so the first item added counts as chosen without a call to
    // select. Only an empty list gives -1.
    return size_t(_selected) < _items.size() ? _items[size_t(_selected)].id : -1;
}

void NotepadInkChoice::_show_items() {
    if (!_displayed_value) return;
    for (size_t i = 0; i < MOST_ITEMS; ++i) {
        // Buttons without an item are hidden: with two items the third button does not show.
        _choices[i]->set_visible(i < _items.size());
        if (i < _items.size()) _choices[i]->set_text(_items[i].text);
    }
    if (size_t(_selected) < _items.size()) _displayed_value->set_text(_items[size_t(_selected)].text);
}

// ---- The list

void NotepadInkChoice::_open(bool with_pointer) {
    // Opening twice would raise z twice, while closing lowers it only once.
    if (_is_disabled || _is_open) return;
    _is_open = true;
    _was_opened_with_pointer = with_pointer;
    // The list lies over whatever stands below the value on the same sheet.
    set_z(z() + 1);
    _choice_panel->set_z(1);
    _choice_panel->set_visible(true);
    set_first_input_enabled(true, Interface::LIST_PRIORITY);
    // Keys start from the current item. A pointer needs no focus in the list, so it is left where
    // it is.
    if (!with_pointer) _choices[size_t(_selected)]->grab_focus();
    refresh_ink_state();
}

void NotepadInkChoice::close_choices() {
    // Disabling and hiding call this too, often with the list closed; without this check z would
    // sink by one each time.
    if (!_is_open) return;
    _is_open = false;
    set_z(z() - 1);
    set_first_input_enabled(false);
    const Control* focused = interface().focused();
    // This is asked while the panel still shows, since hiding it may take the focus out of it.
    const bool was_chosen_from = focused && focused->is_inside(*_choice_panel);
    _choice_panel->set_visible(false);
    // After a click the focus is dropped, so no loop stays behind. After keys it comes back here
    // only if it was still in the list, so focus that has gone elsewhere is not pulled back.
    if (std::exchange(_was_opened_with_pointer, false))
        release_focus();
    else if (was_chosen_from)
        grab_focus(); // whoever came by keys goes on from here
    refresh_ink_state();
}

void NotepadInkChoice::_choose(int index) {
    if (_is_disabled || index >= int(_items.size())) return;
    // The selection is made and the list closed before anyone is told, so a listener finds the new
    // id and a closed list, and may disable or reopen this control.
    select(index);
    close_choices();
    item_selected.emit(_items[size_t(index)].id);
}

void NotepadInkChoice::on_first_input(InputEvent& event) {
    if (event.presses("ui_cancel")) {
        // The cancel is used up here, so it closes the list and nothing beyond it.
        event.handled = true;
        close_choices();
    } else if (is_left_press(event) && !covers(*this, event.position) &&
               !covers(*_choice_panel, event.position)) {
        close_choices(); // and the press goes on to whatever lies there
    }
}

void NotepadInkChoice::on_input(InputEvent& event) {
    const bool with_pointer = is_left_press(event);
    if (_is_disabled || (!with_pointer && !event.presses("ui_accept"))) return;
    event.handled = true;
    _open(with_pointer);
}

// ---- Its look

void NotepadInkChoice::set_disabled(bool disabled) {
    _is_disabled = disabled;
    _apply_enabled_state();
}

void NotepadInkChoice::_apply_enabled_state() {
    if (!_displayed_value) return;
    // Closing may hand the focus back to this control, so it comes before focus is forbidden
    // below.
    if (_is_disabled) close_choices();
    _displayed_value->set_opacity(_is_disabled ? 0.42f : 1);
    set_can_focus(!_is_disabled);
    set_pointer(_is_disabled ? Pointer::IGNORE : Pointer::STOP);
    for (Button* choice : _choices) choice->set_disabled(_is_disabled);
    refresh_ink_state();
}

void NotepadInkChoice::refresh_ink_state() {
    if (_outline) _outline->set_mark_strength(!_is_disabled && (is_hovered() || has_focus()) ? 0.88f : 0);
}

void NotepadInkChoice::set_outline_padding(float padding) {
    // The outline clamps to the same range, so the value kept here is the one drawn.
    _outline_padding = std::clamp(padding, 0.0f, 16.0f);
    _apply_outline();
}

void NotepadInkChoice::set_outline_outsets(Sides outsets) {
    _outline_outsets = outsets;
    _apply_outline();
}

void NotepadInkChoice::_apply_outline() {
    if (!_outline) return;
    _outline->set_padding(_outline_padding);
    const Sides& out = _outline_outsets;
    // The offsets count inwards, hence the signs: an outset of 4 on the left becomes -4 and moves
    // that edge out by 4.
    _outline->fill_parent({-out.left, -out.top, -out.right, -out.bottom});
}

// Unlike the other look functions this one does not check for the children, so it may run only
// after on_ready has found them.
void NotepadInkChoice::_apply_paper_look() {
    _displayed_value->set_color(_ink_color);
    const Style highlight = Style::flat(HIGHLIGHT);
    const Color near = _ink_color.darkened(0.08f);
    for (Button* choice : _choices)
        choice->set_styles({.normal = {{}, _ink_color},
                            .hover = {highlight, near},
                            .pressed = {highlight, _ink_color.darkened(0.14f)},
                            .focus = {highlight, near},
                            .disabled = {{}, _ink_color}});
}

void NotepadInkChoice::draw(Painter& painter) {
    const float width = size().x, height = size().y;
    // Slightly uneven heights make the line look drawn by hand. The ends keep a fixed distance
    // from the edges and the inner points follow the width: at 100 wide, x is 7, 34, 68 and 92.
    const Vec2 underline[] = {{7, height - 5},
                              {0.34f * width, height - 4.3f},
                              {0.68f * width, height - 5.5f},
                              {width - 8, height - 4.8f}};
    painter.line(underline, 1.1f, _ink_color.with_alpha(0.48f));
}
