/*
 * Shows one item of the bag, with its picture, quantity and a mark if it doesn't suit the hotbar.
 * Its contents come from scene fields, applied in on_ready, or from a call of configure_item. The
 * fill follows focus, pointer and selection, while the page drives the bobbing through
 * advance_presentation. A drag stops that motion until on_drag_ended.
 */
#include "game/ui/components/BagItemSprite.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/PictureBox.h"
#include "game/ui/UIPalette.h"

void BagItemSprite::describe(Fields& fields) {
    ItemDragSource::describe(fields);
    // Scene values go into _brought and are only kept there; on_ready turns them into a configured
    // item.
    const auto add = [&]<class T>(const char* name, T Brought::*member) {
        fields.add<BagItemSprite, T>(
            name, [member](BagItemSprite& sprite, const T& value) { sprite._brought.*member = value; });
    };
    add("item_id", &Brought::id);
    add("item_name", &Brought::name);
    add("item_icon", &Brought::icon);
    add("quantity", &Brought::quantity);
    add("hotbar_compatible", &Brought::is_hotbar_compatible);
    fields.add("phase", &BagItemSprite::_phase);
    fields.add("selected", &BagItemSprite::_is_selected);
}

void BagItemSprite::on_ready() {
    ItemDragSource::on_ready();
    _visual_root = &require<Control>("VisualRoot");
    if (!_brought.id.empty())
        configure_item(_brought.id, _brought.name, instance().content().get<Picture>(_brought.icon),
                       _brought.quantity, _brought.is_hotbar_compatible, _phase, _depth_scale);
    require<Panel>("QuantityBadge").set_style(Style::flat(UIPalette::OCEAN_SELECTED, 18, {5, 0}));
    for (Signal<>* change : {&pointer_entered, &pointer_left, &focus_entered, &focus_left})
        change->connect(this, &BagItemSprite::_refresh_look);
    // on_resized does nothing until _visual_root is found, so the pivot is set here by hand.
    on_resized();
    _refresh_look();
}

void BagItemSprite::on_resized() {
    if (_visual_root) _visual_root->set_pivot(size() * 0.5f);
}

void BagItemSprite::configure_item(std::string item_id, std::string item_name,
                                   std::shared_ptr<const Picture> item_icon, int64_t quantity,
                                   bool is_hotbar_compatible, double phase, double depth_scale) {
    setup(std::move(item_id), std::move(item_name), std::move(item_icon));
    // The parameter has been moved from by now, so the picture is read back through the method of
    // the same name.
    require<PictureBox>("ItemTexture").set_picture(this->item_icon());
    require<Label>("QuantityLabel").set_text(format("×%d", quantity));
    require<Panel>("QuantityBadge").set_visible(quantity > 1);
    require<Label>("CompatibilityMarker").set_visible(!is_hotbar_compatible);
    _phase = phase;
    _depth_scale = depth_scale;
}

void BagItemSprite::set_selected(bool is_selected) {
    _is_selected = is_selected;
    _refresh_look();
}

// Focus outranks the pointer, and the pointer outranks selection. As the choice is made here, all
// five button states get the same look, and each change has to call this again.
void BagItemSprite::_refresh_look() {
    const Color fill = has_focus()    ? UIPalette::OCEAN_BUTTON_HOVER
                       : is_hovered() ? UIPalette::OCEAN_PANEL_MID.with_alpha(0.88f)
                       : _is_selected ? UIPalette::OCEAN_SELECTED
                                      : UIPalette::OCEAN_FIELD.with_alpha(0.48f);
    const StateStyle look{Style::flat(fill, 64), UIPalette::OCEAN_TEXT_PRIMARY};
    set_styles({look, look, look, look, look});
}

// One bob takes 7.4 seconds and one sway 10.2, so the two drift apart. With a phase of 0, the
// height reaches its 0.9 after 1.85 seconds. When motion is off or a drag is on, the last pose
// stays.
void BagItemSprite::advance_presentation(double elapsed_seconds, bool is_motion_enabled) {
    if (!is_motion_enabled || _is_dragging) return;
    const double turns = elapsed_seconds * 2 * PI;
    const double emphasis = is_hovered() || has_focus() ? 1.04 : 1;
    _visual_root->set_position({0, std::sin(turns / 7.4 + _phase) * 0.9});
    _visual_root->set_rotation(float(std::sin(turns / 10.2 + _phase * 1.29) * 0.014));
    _visual_root->set_scale(Vec2(_depth_scale * emphasis));
}

bool BagItemSprite::has_point(Vec2 point) const {
    if (size().x <= 0 || size().y <= 0) return false;
    // The radii are 46% of the width and 42% of the height. In a square of 100, (95, 50) is inside
    // but (50, 95) is not.
    const Vec2 from_middle = (point - size() * 0.5f) / (size() * Vec2(0.46f, 0.42f));
    return glm::dot(from_middle, from_middle) <= 1;
}

std::optional<Value> BagItemSprite::drag_data(Vec2 point) {
    std::optional<Value> data = ItemDragSource::drag_data(point);
    if (!data) return data;
    _is_dragging = true;
    drag_started.emit();
    return data;
}

void BagItemSprite::on_drag_ended(bool) {
    // Clearing the flag as it is read means drag_finished comes only after a drag_started, and
    // once for each, whether or not the item was dropped.
    if (std::exchange(_is_dragging, false)) drag_finished.emit();
}
