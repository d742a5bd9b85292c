/*
 * Shows the hotbar's bubbles, lets keys and wheel move the selection, and names what is hovered or
 * newly chosen. Input goes to PlayerHotbar, whose signals, connected in setup(), refresh the slots
 * and bring up the name. One label serves both uses: a hovered slot holds it until the hover ends,
 * while a new selection has it for item_name_duration. on_ready() has to collect the slots before
 * setup() walks through them.
 */
#include "game/ui/hud/HotbarUI.h"

#include "engine/core/Fields.h"
#include "engine/core/Text.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Label.h"
#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/ui/hud/BubbleHotbarSlot.h"
#include "game/ui/UIMotion.h"

void HotbarUI::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("item_name_duration", &HotbarUI::item_name_duration);
}

void HotbarUI::on_ready() {
    _presentation_root = &require<Control>("HotbarPresentationScaleRoot");
    _item_name = &require<Label>("SelectedItemLabel");
    for (Node* child : require<Control>("BubbleField").children())
        if (auto* slot = dynamic_cast<BubbleHotbarSlot*>(child)) _slots.push_back(slot);
    // The children may stand in the scene in another order than their slot numbers.
    std::ranges::sort(_slots, {}, &BubbleHotbarSlot::slot_index);
    for (BubbleHotbarSlot* slot : _slots) {
        slot->item_hovered.connect(this, [this](int slot_index, const std::string& identity) {
            if (_item_name_suppressed) return;
            _hovered_slot_index = slot_index;
            // A timer still running from the last selection would blank the hovered name.
            _item_name_timer.stop();
            _show_assignment_name(slot_index, identity);
        });
        slot->item_hover_ended.connect(this, [this](int slot_index) {
            // When the pointer goes from slot 2 to slot 3 and 3 reports first, the late end of 2
            // must not clear the name of 3.
            if (_hovered_slot_index != slot_index) return;
            _hovered_slot_index = -1;
            _show_selected_item_briefly();
        });
        slot->item_drag_started.connect(this, &HotbarUI::_forget_hovered_slot);
        slot->item_drag_finished.connect(this, &HotbarUI::_show_selected_item_briefly);
    }
    _hide_item_name();
    set_frame_enabled(true);
    set_unused_input_enabled(true);
}

void HotbarUI::setup(const Belongings& owned, FishingSpot& fishing_spot) {
    _owned = owned;
    _fishing_spot = &fishing_spot;
    owned.hotbar->slots_changed.connect(this, &HotbarUI::_refresh);
    owned.hotbar->selected_slot_changed.connect(this, [this](int, const std::string&) {
        _refresh();
        // A hovered slot keeps the label even when the selection changes meanwhile.
        if (_hovered_slot_index < 0) _show_selected_item_briefly();
    });
    owned.bag->contents_changed.connect(this, &HotbarUI::_refresh);
    owned.inventory->catches_changed.connect(this, &HotbarUI::_refresh);
    for (BubbleHotbarSlot* slot : _slots) slot->setup(owned);
}

void HotbarUI::_refresh() {
    for (BubbleHotbarSlot* slot : _slots) slot->refresh();
}

void HotbarUI::on_frame(double seconds) {
    // The slots all get the same running time, so their motion shares one clock.
    _motion_elapsed += seconds;
    for (BubbleHotbarSlot* slot : _slots) slot->advance_presentation(seconds, _motion_elapsed);
}

void HotbarUI::set_drag_enabled(bool is_enabled) {
    for (BubbleHotbarSlot* slot : _slots) slot->set_drag_enabled(is_enabled);
    if (!is_enabled) _forget_hovered_slot();
}

void HotbarUI::set_player_menu_context(bool is_in_menu) {
    set_z(is_in_menu ? HOTBAR_MENU_Z_INDEX : HOTBAR_GAMEPLAY_Z_INDEX);
    _presentation_root->set_position(is_in_menu ? HOTBAR_MENU_POSITION : HOTBAR_CANONICAL_POSITION);
}

// ---- Choosing by keys and wheel

void HotbarUI::on_unused_input(InputEvent& event) {
    // The fishing spot is empty until setup(), so this also keeps _change_selection() from
    // reaching for a hotbar that isn't there yet.
    if (!_gameplay_input_enabled || !_fishing_spot || !_fishing_spot->can_change_hotbar_selection()) return;
    if (_change_selection(event)) event.handled = true;
}

// True means that the event was a hotbar command, whether or not the selection moved by it.
bool HotbarUI::_change_selection(const InputEvent& event) {
    PlayerHotbar& hotbar = *_owned.hotbar;
    if (event.presses("hotbar_previous")) return hotbar.cycle_selection(-1), true;
    if (event.presses("hotbar_next")) return hotbar.cycle_selection(1), true;
    // The actions count from 1 and the slots from 0, so "hotbar_3" selects slot 2.
    if (event.type == InputEvent::Type::KEY)
        for (int number = 1; number <= PlayerHotbar::SLOT_COUNT; ++number)
            if (event.presses(format("hotbar_%d", number))) return hotbar.select_slot(number - 1), true;

    // With Shift the wheel moves the camera.
    if (event.type != InputEvent::Type::MOUSE_BUTTON || !event.pressed || event.shift) return false;
    if (event.button == MouseButton::WHEEL_UP) return hotbar.cycle_selection(-1), true;
    if (event.button == MouseButton::WHEEL_DOWN) return hotbar.cycle_selection(1), true;
    return false;
}

// ---- Coming and going

void HotbarUI::set_presentation_visible(bool should_show, bool animate, double transition_duration) {
    _fade.stop();
    // What is hidden already needs no fade, and no presentation_transition_finished is sent for
    // it.
    if (!should_show && !is_visible()) return;
    if (!animate) return _finish_transition(should_show);

    // A bar that is still fading out counts as visible, so it turns back from its present opacity
    // instead of jumping to 0.
    if (should_show && !is_visible()) set_opacity(0);
    set_visible(true);
    const double usual = should_show ? UIMotion::UTILITY_ENTER_DURATION : UIMotion::UTILITY_EXIT_DURATION;
    _fade = this->animate()
                .change(*this, &Control::opacity, &Control::set_opacity, should_show ? 1.0f : 0.0f,
                        transition_duration >= 0 ? transition_duration : usual)
                .finished([this, should_show] { _finish_transition(should_show); });
}

// Both ways end here, with or without a fade. Full opacity comes back even after fading out, once
// the bar is hidden.
void HotbarUI::_finish_transition(bool is_shown) {
    set_visible(is_shown);
    set_opacity(1);
    presentation_transition_finished.emit(is_shown);
}

// ---- The name of what a slot holds

void HotbarUI::set_item_name_suppressed(bool is_suppressed) {
    // Lifting the suppression brings no name back by itself; the next hover or choice does.
    _item_name_suppressed = is_suppressed;
    if (is_suppressed) _forget_hovered_slot();
}

void HotbarUI::_show_assignment_name(int slot_index, const std::string& identity) {
    std::string name;
    // A catch goes before an item and is named with its quality. When neither lookup finds
    // anything, the name stays empty and the label hidden.
    const auto fish = _owned.inventory->get_catch_by_id(_owned.hotbar->get_fish_catch_id(slot_index));
    if (fish && !identity.empty())
        name = FishQuality::qualified_name(fish->fish->display_name, fish->quality);
    else if (const ItemData* item = _owned.item_catalog->get_item_by_id(identity))
        name = item->display_name;
    _item_name->set_text(name);
    _item_name->set_visible(!name.empty());
}

void HotbarUI::_show_selected_item_briefly() {
    // This stops the earlier timer, so a choice made 1 s after another still shows for its full
    // 1.6 s.
    _hide_item_name();
    if (_item_name_suppressed || !_owned.hotbar) return;
    const PlayerHotbar& hotbar = *_owned.hotbar;
    const std::string& item_id = hotbar.get_selected_item_id();
    _show_assignment_name(hotbar.get_selected_slot(),
                          item_id.empty() ? hotbar.get_selected_fish_catch_id() : item_id);
    _item_name_timer = after(item_name_duration, [this] { _hide_item_name(); });
}

void HotbarUI::_hide_item_name() {
    _item_name_timer.stop();
    _item_name->set_text("");
    _item_name->set_visible(false);
}

void HotbarUI::_forget_hovered_slot() {
    _hovered_slot_index = -1;
    _hide_item_name();
}
