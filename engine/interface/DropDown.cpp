#include "engine/interface/DropDown.h"

#include "engine/core/Fields.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Painter.h"
#include "engine/interface/Panel.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/Stack.h"

namespace {

constexpr float MOST_HEIGHT = 320, EDGE = 5;
constexpr Vec2 SIGN(12, 7);

// Covers the whole layer behind an open list: a press beside it closes it.
struct Backdrop : Control {
    explicit Backdrop(DropDown& owner) : owner(owner) { fill_parent(); }
    void on_input(InputEvent& event) override {
        if (event.type != InputEvent::Type::MOUSE_BUTTON || !event.pressed) return;
        event.handled = true;
        owner.close();
    }
    DropDown& owner;
};

} // namespace

void DropDown::describe(Fields& fields) {
    Button::describe(fields);
    fields.add<DropDown, std::vector<std::string>>("items",
                                                   [](DropDown& list, const std::vector<std::string>& items) {
                                                       for (const std::string& item : items)
                                                           list.add_item(item);
                                                   });
}

void DropDown::on_ready() {
    Button::on_ready();
    pressed.connect(this, &DropDown::_open);
    // The list lies elsewhere in the layer and would stay behind.
    visibility_changed.connect(this, [this] {
        if (!is_visible_in_tree()) close();
    });
    interface().window_resized.connect(this, &DropDown::close);
}

float DropDown::room_for_sign() const { return SIGN.x + 8; }

// An arrow to where the list opens, and back while it is open.
void DropDown::draw_content(Painter& painter) {
    Button::draw_content(painter);
    const StateStyle& style = state_style();
    const Vec2 middle(size().x - style.box.margins.right - SIGN.x / 2, size().y / 2);
    const float down = (is_open() ? -1.0f : 1.0f) * SIGN.y / 2;
    const Vec2 arrow[] = {middle + Vec2(-SIGN.x / 2, -down), middle + Vec2(SIGN.x / 2, -down),
                          middle + Vec2(0, down)};
    painter.polygon(arrow, style.text);
}

// Before the screen, which would close itself and not only the list. A dialog over it is answered first.
void DropDown::on_first_input(InputEvent& event) {
    const Control* focused = interface().focused();
    if (!event.presses("ui_cancel") || (focused && !focused->is_inside(*_list))) return;
    event.handled = true;
    close();
}

void DropDown::on_leave() {
    close();
    Button::on_leave();
}

// An open list would still show the old items, and choose among the new ones.
void DropDown::add_item(std::string text) {
    close();
    _items.push_back(std::move(text));
    if (_selected < 0) select(0);
}

void DropDown::set_item_disabled(int index, bool disabled) {
    if (disabled ? _disabled_items.insert(index).second : _disabled_items.erase(index) > 0) close();
}

void DropDown::clear_items() {
    close();
    _items.clear();
    _disabled_items.clear();
    _selected = -1;
    set_text("");
}

void DropDown::select(int index) {
    if (index < 0 || index >= item_count()) return;
    _selected = index;
    set_text(_items[size_t(index)]);
}

void DropDown::close() {
    if (!_list) return;
    const Ref<Control> list = std::exchange(_list, nullptr);
    set_first_input_enabled(false);
    redraw();
    const bool had_focus = interface().focused() && interface().focused()->is_inside(*list);
    list->free();
    if (had_focus && !can_focus()) interface().set_focused(nullptr); // or whatever is near would take it
    grab_focus();
}

void DropDown::_choose(int index) {
    close();
    select(index);
    chosen.emit(index);
}

void DropDown::_open() {
    if (_list || _items.empty()) return close();
    // As far up as lengths mean the same.
    Control* root = this;
    while (auto* above = dynamic_cast<Control*>(root->parent())) {
        if (root->scale() != Vec2(1) || root->rotation() != 0) break;
        root = above;
    }

    auto& backdrop = root->add(std::make_unique<Backdrop>(*this));
    backdrop.set_z(100);
    backdrop.set_keeps_focus(true); // what lies under the list is as near as its next line
    _list = &backdrop;
    set_first_input_enabled(true, Interface::LIST_PRIORITY);
    auto& panel = backdrop.add_new<Panel>("List");
    Style paper =
        Style::flat(look().panel.fill, styles().normal.box.corner_radius.radii[0] + EDGE, Sides(EDGE));
    paper.border = styles().hover.box.fill;
    paper.border_width = 2;
    panel.set_style(paper);
    auto& scroll = panel.add_new<ScrollArea>("Scroll");
    auto& column = scroll.add_new<Column>("Items");
    column.set_gap(2);
    Button* current = nullptr;
    for (int i = 0; i < item_count(); ++i) {
        auto& item = column.add_new<Button>(_items[size_t(i)]);
        item.set_text(_items[size_t(i)]);
        item.set_text_alignment(TextAlign::LEFT);
        item.set_styles(styles());
        item.set_font_size(font_size());
        item.set_disabled(_disabled_items.contains(i));
        item.pressed.connect(this, [this, i] { _choose(i); });
        if (i == std::max(_selected, 0)) current = &item;
    }

    // Below the button, or above it where there is more room.
    const Transform2D inside = root->layer_transform().inverse() * layer_transform();
    const Rect button = inside.around(rect());
    const Vec2 needed = column.minimum_size() + panel.style().margins.size();
    const float below = root->size().y - button.end().y - 4, above = button.position.y - 4;
    const bool opens_down = below >= std::min(needed.y, MOST_HEIGHT) || below >= above;
    const float height = std::min({needed.y, MOST_HEIGHT, opens_down ? below : above});
    // A wider one grows towards the middle.
    const float width = std::max(button.size.x, needed.x + (height < needed.y ? scroll.room_of_bar() : 0));
    const bool is_on_the_left = button.center().x <= root->size().x / 2;
    panel.set_position({is_on_the_left ? button.position.x : button.end().x - width,
                        opens_down ? button.end().y + 2 : button.position.y - height - 2});
    panel.set_size({width, height});
    if (current) current->grab_focus();
}
