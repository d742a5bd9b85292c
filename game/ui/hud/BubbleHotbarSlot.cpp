/*
 * Shows one round slot of the hotbar and turns pointer actions on it into changes of that hotbar.
 * What it holds is looked up in the hotbar, catalog and inventory whenever it is needed; the slot
 * itself keeps only its number, its style and the state of its motion. setup() hands these over
 * and calls refresh(), which fills in picture, count, tooltip and colours. After that
 * advance_presentation() moves the bubble frame by frame, while set_drag_enabled() switches
 * hovering, clearing and dragging together.
 */
#include "game/ui/hud/BubbleHotbarSlot.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/PictureBox.h"
#include "game/fish/FishQuality.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/ui/components/DragPreview.h"
#include "game/ui/hud/WholePixels.h"

BubbleHotbarSlot::BubbleHotbarSlot() {
    set_can_focus(false);
    // The scale set in advance_presentation() then grows the bubble about its middle and not from
    // a corner.
    set_pivot_centered();
    // Ignored until set_drag_enabled(true) changes this to STOP.
    set_pointer(Pointer::IGNORE);
    pressed.connect(this, [this] {
        if (_owned.hotbar) _owned.hotbar->select_slot(slot_index);
    });
    pointer_entered.connect(this, [this] { _set_hovered(true); });
    pointer_left.connect(this, [this] { _set_hovered(false); });
}

void BubbleHotbarSlot::describe(Fields& fields) {
    Button::describe(fields);
    fields.add("slot_index", &BubbleHotbarSlot::slot_index);
    fields.add("desktop_size", &BubbleHotbarSlot::desktop_size);
    fields.add("desktop_anchor", &BubbleHotbarSlot::desktop_anchor);
    fields.add("motion_phase", &BubbleHotbarSlot::motion_phase);
    // The scene gives a path, and the profile is loaded from it. If none comes back the field
    // reports false, and _refresh_look() leaves the styles as they are.
    fields.add<BubbleHotbarSlot, std::string>("profile", [](BubbleHotbarSlot& slot, const std::string& path) {
        slot._profile = slot.game()->content().get<BubbleMenuProfile>(path);
        return bool(slot._profile);
    });
}

void BubbleHotbarSlot::on_ready() { apply_layout(); }

void BubbleHotbarSlot::setup(const Belongings& owned) {
    _owned = owned;
    refresh();
    // Starts at its final value, so that a slot that is already selected does not grow into place
    // over the first frames.
    _selection = _is_selected();
}

void BubbleHotbarSlot::apply_layout() {
    set_size(desktop_size);
    // The anchor is the middle, the position a corner: an anchor of (100, 50) with a size of 78 by
    // 78 gives (61, 11).
    set_position(desktop_anchor - desktop_size * 0.5f);
    _refresh_look();
}

void BubbleHotbarSlot::set_drag_enabled(bool is_enabled) {
    _is_drag_enabled = is_enabled;
    // Cleared by hand, because _set_hovered() ignores the leaving pointer while drags are off, and
    // the bubble would stay raised.
    if (!is_enabled) _is_under_pointer = false;
    set_pointer(is_enabled ? Pointer::STOP : Pointer::IGNORE);
}

// ---- What it holds

bool BubbleHotbarSlot::_is_selected() const {
    return _owned.hotbar && _owned.hotbar->get_selected_slot() == slot_index;
}

const ItemData* BubbleHotbarSlot::_get_item() const {
    // The hotbar stands for all of _owned: once it is set, catalog, inventory and bag are used
    // without a check of their own.
    return _owned.hotbar ? _owned.item_catalog->get_item_by_id(_owned.hotbar->get_item_id(slot_index))
                         : nullptr;
}

std::shared_ptr<FishCatch> BubbleHotbarSlot::_get_fish() const {
    return _owned.hotbar ? _owned.inventory->get_catch_by_id(_owned.hotbar->get_fish_catch_id(slot_index))
                         : nullptr;
}

std::shared_ptr<const Picture> BubbleHotbarSlot::_get_picture() const {
    const std::shared_ptr<FishCatch> fish = _get_fish();
    const ItemData* item = _get_item();
    // A fish goes before an item. With neither the path stays empty and there is no picture.
    const std::string path = fish ? fish->fish->display_texture : item ? item->icon : "";
    return path.empty() ? nullptr : instance().content().get<Picture>(path);
}

void BubbleHotbarSlot::refresh() {
    if (!_owned.hotbar) return;
    const std::shared_ptr<FishCatch> fish = _get_fish();
    const ItemData* item = _get_item();
    require<PictureBox>("ItemIcon").set_picture(_get_picture());

    // Only stackable items are counted, and the count is shown from two on; a single one looks
    // like an item that does not stack.
    const int64_t quantity = item && item->stackable ? _owned.bag->get_quantity(item->item_id) : 0;
    auto& label = require<Label>("QuantityLabel");
    label.set_text(quantity > 1 ? format("×%d", quantity) : "");
    label.set_visible(quantity > 1);

    if (fish)
        set_tooltip(format("%s · %.1f lb",
                           FishQuality::qualified_name(fish->fish->display_name, fish->quality),
                           fish->weight_lb));
    else
        set_tooltip(item ? item->display_name : "empty hotbar slot");
    _refresh_look();
}

void BubbleHotbarSlot::_refresh_look() {
    if (!_profile) return;
    const bool is_selected = _is_selected();
    const Color base = _profile->normal_fill.with_alpha(1);
    const Color fill = is_selected ? base.lightened(0.12f) : base;
    const auto look = [&](const Color& color, float shadow_size, float shadow_alpha, const Color& text) {
        // Half the longer side as corner radius makes a square slot a circle: 78 by 78 gives 39.
        Style box = Style::flat(color, std::ceil(std::max(size().x, size().y) / 2));
        box.shadow = {0.015f, 0.06f, 0.09f, shadow_alpha};
        box.shadow_size = shadow_size;
        box.shadow_offset = {0, 2};
        return StateStyle{box, text};
    };
    // The selection is baked into these styles, so a new one changes the colours only when
    // refresh() or apply_layout() runs again. Size and lift follow it by themselves in
    // advance_presentation().
    const StateStyle normal =
        look(fill, is_selected ? 5 : 2, is_selected ? 0.38f : 0.2f, _profile->text_color);
    set_styles({.normal = normal,
                .hover = look(fill.lightened(0.055f), is_selected ? 5 : 3, is_selected ? 0.4f : 0.29f,
                              _profile->text_hover_color),
                .pressed = look(fill.lightened(0.085f), 6, 0.44f, _profile->text_pressed_color),
                .focus = normal,
                .disabled = look(base, 1, 0.12f, _profile->text_disabled_color)});
}

// ---- Motion

void BubbleHotbarSlot::advance_presentation(double seconds, double elapsed) {
    // The share of the remaining way to go in this frame. At 60 frames a second it is 1 -
    // exp(-0.3), about 0.26; two frames of half the length cover the same way, so the pace does
    // not depend on the frame rate.
    const double weight = 1 - std::exp(-PRESENTATION_RESPONSE * seconds);
    _selection += (_is_selected() - _selection) * weight;
    _hover += (_is_under_pointer - _hover) * weight;

    const double turn = elapsed / IDLE_PERIOD * 2 * PI + motion_phase;
    const double lift = _selection * SELECTED_LIFT + _hover * HOVER_LIFT;
    // Selected and hovered together would give 1.145, which the maximum cuts to 1.14.
    const double swell =
        std::min<double>(MAXIMUM_SCALE, 1 + _selection * (SELECTED_SCALE - 1) + _hover * (HOVER_SCALE - 1));
    const double breath =
        std::sin(elapsed / DEFORMATION_PERIOD * 2 * PI + motion_phase * DEFORMATION_PHASE_MULTIPLIER);
    // It gets wider while it gets flatter: at the peak of a breath an unselected bubble is scaled
    // by 1.009 across and 0.993 down.
    const Vec2 scale(swell * (1 + breath * DEFORMATION_X_AMPLITUDE),
                     swell * (1 - breath * DEFORMATION_Y_AMPLITUDE));

    // Reckoned from the anchor in every frame and not from the last position, so that bobbing and
    // rounding do not add up to a drift.
    const Vec2 rest = desktop_anchor - desktop_size * 0.5f;
    const double bob = std::sin(turn) * IDLE_AMPLITUDE;
    set_position(rest + on_whole_pixels(parent(), Vec2(0, bob - lift)));
    // The scaled size is what gets fitted to pixels; dividing by the plain size makes a scale of
    // it again. Neither side of the size may be zero here.
    set_scale(on_whole_pixels(parent(), size() * scale) / size());
}

// ---- Pointer

bool BubbleHotbarSlot::has_point(Vec2 point) const {
    if (size().x <= 0 || size().y <= 0) return false;
    // Maps the slot to -1 to 1 on both axes. The middle gives 0 and is inside; a corner gives 1 +
    // 1 = 2 and is outside, so the corners of the rectangle do not react.
    const Vec2 from_middle = point / size() * 2.0f - 1.0f;
    return glm::dot(from_middle, from_middle) <= 1;
}

void BubbleHotbarSlot::_set_hovered(bool is_hovered) {
    // Only a real change passes, so the signals for beginning and end are not repeated.
    if (!_is_drag_enabled || _is_under_pointer == is_hovered) return;
    _is_under_pointer = is_hovered;
    if (!is_hovered) return item_hover_ended.emit(slot_index);
    if (!_owned.hotbar) return;
    const std::string item_id = _owned.hotbar->get_item_id(slot_index);
    item_hovered.emit(slot_index, item_id.empty() ? _owned.hotbar->get_fish_catch_id(slot_index) : item_id);
}

void BubbleHotbarSlot::on_input(InputEvent& event) {
    if (event.type != InputEvent::Type::MOUSE_BUTTON || event.button != MouseButton::RIGHT)
        return Button::on_input(event);
    // The release is swallowed along with the press, though only the press empties the slot.
    event.handled = true;
    if (event.pressed && _is_drag_enabled && _owned.hotbar) _owned.hotbar->clear_slot(slot_index);
}

// ---- Drag and drop

std::optional<Value> BubbleHotbarSlot::drag_data(Vec2) {
    if (!_is_drag_enabled || (!_get_item() && !_get_fish())) return std::nullopt;
    interface().set_drag_preview(make_drag_preview(_get_picture(), {44, 44}));
    // Remembered so that on_drag_ended() reports an end only for a drag that began here, and only
    // once.
    _is_dragging = true;
    item_drag_started.emit();
    return Dictionary{{"kind", "hotbar_slot"}, {"slot_index", slot_index}};
}

void BubbleHotbarSlot::on_drag_ended(bool) {
    if (std::exchange(_is_dragging, false)) item_drag_finished.emit();
}

bool BubbleHotbarSlot::can_drop(Vec2, const Value& data) {
    if (!_is_drag_enabled || !_owned.hotbar) return false;
    const std::string kind = data["kind"].text_or("");
    if (kind == "hotbar_slot") {
        // A missing or unusable number becomes -1, which the range check refuses. A slot also
        // refuses itself.
        const int64_t from = data["slot_index"].to_whole_number().value_or(-1);
        return from >= 0 && from < PlayerHotbar::SLOT_COUNT && from != slot_index;
    }
    if (kind == "bag_item") {
        const std::string item_id = data["item_id"].text_or("");
        const ItemData* item = _owned.item_catalog->get_valid_item(item_id);
        return item && item->hotbar_allowed && _owned.bag->owns_item(item_id);
    }
    return kind == "cooler_fish" && _owned.inventory->contains_catch_id(data["catch_id"].text_or(""));
}

void BubbleHotbarSlot::drop(Vec2 point, const Value& data) {
    // Asked again because the code below relies on the answer: the slot number is read without a
    // check, and whatever is neither a slot nor a bag item is taken for a fish.
    if (!can_drop(point, data)) return;
    const std::string kind = data["kind"].text_or("");
    if (kind == "hotbar_slot")
        _owned.hotbar->swap_slots(int(*data["slot_index"].to_whole_number()), slot_index);
    else if (kind == "bag_item")
        _owned.hotbar->assign_item(slot_index, data["item_id"].text_or(""));
    else
        _owned.hotbar->assign_fish(slot_index, data["catch_id"].text_or(""));
}
