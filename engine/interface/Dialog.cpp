/*
 * Shows a panel with title, text, content and buttons over everything of a lower order, and holds
 * the focus and the keys while it is the uppermost open dialog. open() remembers where the focus
 * was, places the panel and focuses the confirm button; close() hides it all and gives the focus
 * back. The panel is placed again when the window changes and centered again when its content
 * makes it grow.
 */
#include "engine/interface/Dialog.h"

#include "engine/core/Instance.h"
#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/Stack.h"

namespace {

constexpr int ORDER = 500;
// Kept free between the panel and the window's edges.
constexpr float MARGIN = 12;

} // namespace

Dialog::Dialog() {
    set_order(ORDER);
    set_visible(false);
    set_pointer(Pointer::STOP);
    auto& root = add_new<Control>("Root");
    _panel = &root.add_new<Panel>("Panel");
    auto& column = _panel->add_new<Column>("Column");
    column.set_gap(12);
    _title = &column.add_new<Label>("Title");
    _title->set_wraps(true);
    _title->set_visible(false);
    _scroll = &column.add_new<ScrollArea>("Scroll");
    // The text area takes the spare height, so a long text scrolls while the buttons stay in view.
    _scroll->set_grow(1);
    _scroll->set_visible(false);
    _text = &_scroll->add_new<Label>("Text");
    _text->set_wraps(true);
    _content = &column.add_new<Column>("Content");
    _content->set_visible(false);
    auto& buttons = column.add_new<Flow>("Buttons");
    _buttons = &buttons;
    _confirm = &buttons.add_new<Button>("Confirm");
    _cancel = &buttons.add_new<Button>("Cancel");
    _confirm->set_text("OK");
    _cancel->set_visible(false);
}

void Dialog::on_ready() {
    _panel->set_style(_panel->look().dialog);
    _title->set_font_size(_title->look().font_size * 1.25f);
    _confirm->pressed.connect(this, &Dialog::confirm);
    _cancel->pressed.connect(this, &Dialog::cancel);
    instance().interface().window_resized.connect(this, &Dialog::_place);
    instance().interface().focus_changed.connect(this, &Dialog::_keep_focus);
    _panel->resized.connect(this, &Dialog::_center); // it grows with what it holds
    // The text area takes the focus only while there is something to scroll.
    _text->resized.connect(this, [this] { _scroll->set_can_focus(_scroll->most_offset() > 0); });
    set_first_input_enabled(true, Interface::DIALOG_PRIORITY);
    set_unused_input_enabled(true, Interface::DIALOG_PRIORITY);
}

void Dialog::set_title(std::string title) {
    _title->set_visible(!title.empty());
    _title->set_text(std::move(title));
}

void Dialog::set_text(std::string text) {
    _scroll->set_visible(!text.empty());
    _text->set_text(std::move(text));
}

void Dialog::center_text() { _text->set_alignment(TextAlign::CENTER, Align::CENTER); }

void Dialog::set_confirm_text(std::string text) { _confirm->set_text(std::move(text)); }

void Dialog::set_cancel_text(std::string text) {
    _cancel->set_visible(!text.empty());
    _cancel->set_text(std::move(text));
}

Button& Dialog::add_button(std::string text, std::string action) {
    // The action serves as the button's name first, and only then moves into the answer below.
    // Pressing such a button emits other_chosen and does not itself close the dialog.
    auto& button = _buttons->add_new<Button>(action);
    button.set_text(std::move(text));
    button.pressed.connect(this, [this, action = std::move(action)] { other_chosen.emit(action); });
    _cancel->move_to(*_buttons); // whoever wants none of these finds it last
    return button;
}

void Dialog::set_theme(std::shared_ptr<Theme> theme) { _panel->set_theme(std::move(theme)); }

void Dialog::open(Vec2 size) {
    _wanted = size;
    // Not when it is open already, or its own button would be remembered as the place to return
    // to.
    if (!is_open() && is_in_tree()) _focus_before = instance().interface().focus_place();
    if (is_in_tree()) raise();
    // Has to come before the next two steps: _place() does nothing while hidden, and a hidden
    // button can't take the focus.
    set_visible(true);
    _place();
    _confirm->grab_focus();
}

void Dialog::close() {
    set_visible(false);
    const Focus::Place before = std::exchange(_focus_before, {});
    if (is_in_tree()) Focus::return_to(before);
}

// A page that comes up behind it has the focus once this one closes.
void Dialog::_keep_focus() {
    // Focus that went elsewhere is noted as the place to return to, then brought back to what last
    // had it in here. Without any focus nothing happens until an input with an action arrives.
    Control* focused = is_in_tree() ? instance().interface().focused() : nullptr;
    if (!focused || !_is_uppermost()) return;
    if (focused->is_inside(*this)) {
        _focused_inside = focused;
    } else {
        _focus_before = instance().interface().focus_place();
        if (_focused_inside) _focused_inside->grab_focus();
    }
}

bool Dialog::_is_uppermost() const {
    // The layers are sorted from lowest to highest, so the last open dialog found is the
    // uppermost.
    const Dialog* uppermost = nullptr;
    for (const ControlLayer* layer : instance().interface().layers())
        if (auto* dialog = dynamic_cast<const Dialog*>(layer); dialog && dialog->is_open())
            uppermost = dialog;
    return uppermost == this;
}

void Dialog::_place() {
    if (!is_visible() || !is_in_tree()) return;
    // The root is enlarged by the scale, so its size is divided by it: a window 1280 wide at scale
    // 2 gives 640 units.
    const Vec2 room = instance().interface().window_size() / scale();
    auto& root = static_cast<Control&>(*_panel->parent());
    root.set_scale(Vec2(scale()));
    root.set_size(room);
    // At most the window less both margins: 600 wanted in a room of 400 becomes 376. The panel's
    // own minimum size may still make it larger.
    _panel->set_size(glm::max(glm::min(_wanted, room - Vec2(2 * MARGIN)), Vec2(1)));
    // Called even if the panel kept its size, since the room around it may have changed.
    _center();
}

void Dialog::_center() {
    const Vec2 room = static_cast<Control&>(*_panel->parent()).size();
    const Vec2 spare = room - _panel->size();
    const float lowest = std::max(spare.y - MARGIN, 0.0f);
    // In the middle, or lower where height must stay free above, but not into the lower margin.
    // With 200 spare the middle is 100; 150 to keep free gives 150, and 250 gives only 188. If the
    // panel is too tall, lowest is 0, so its top isn't pushed out of sight.
    _panel->set_position(glm::floor(Vec2(spare.x / 2, std::max(spare.y / 2, std::min(_free_above, lowest)))));
}

void Dialog::keep_free_above(float height) {
    _free_above = height;
    _center();
}

float Dialog::scale() const { return std::max(instance().interface().top_scale(), 1.0f); }

void Dialog::confirm() {
    if (!can_confirm()) return;
    // Closed before the signal, so that whoever answers can open this dialog again without having
    // it closed afterwards.
    close();
    confirmed.emit();
}

void Dialog::cancel() {
    close();
    // Without a cancel button there is just one way out, so leaving by ui_cancel counts as
    // confirming.
    if (_cancel->text().empty())
        confirmed.emit();
    else
        cancelled.emit();
}

// Keys and controllers go to what has the focus inside, and nowhere else.
void Dialog::on_first_input(InputEvent& event) {
    using Type = InputEvent::Type;
    // Several dialogs can be open and listening at once; the lower ones leave the input to the top
    // one.
    if (!_is_uppermost()) return;
    Interface& interface = instance().interface();
    const bool has_focus = interface.focused() && interface.focused()->is_inside(*this);
    // An input with an action needs a control to go to, so the confirm button steps in.
    if (!has_focus && !event.actions.empty()) _confirm->grab_focus();
    // Nor does whoever paints behind it hear of a press.
    if (event.type == Type::MOUSE_BUTTON && event.pressed) {
        // Emitted before the event is marked, so those who listen get it still unhandled.
        instance().input().reached_interface.emit(event);
        event.handled = true;
        return;
    }
    const bool is_of_controller =
        event.type == Type::CONTROLLER_BUTTON || event.type == Type::CONTROLLER_AXIS;
    if (event.type != Type::KEY && !is_of_controller) return;
    event.handled = true;
    if (event.presses("ui_cancel")) return cancel();
    // The interface gets a copy that counts as unhandled, while the event itself stays handled. So
    // a key that nothing in here uses still doesn't reach what lies behind.
    InputEvent inner = event;
    inner.handled = false;
    interface.take_key(inner);
}

// A controller's way back, when the game gave that button no meaning of its own.
void Dialog::on_unused_input(InputEvent& event) {
    if (!event.presses("ui_cancel") || !_is_uppermost()) return;
    event.handled = true;
    cancel();
}
