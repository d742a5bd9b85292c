/*
 * Keeps one item's id, name and icon, and turns them into what is dragged and what is shown
 * meanwhile.
 */
#include "game/ui/components/ItemDragSource.h"

#include "engine/interface/Interface.h"
#include "game/ui/components/DragPreview.h"

void ItemDragSource::setup(std::string item_id, std::string item_name,
                           std::shared_ptr<const Picture> item_icon) {
    _item_id = std::move(item_id);
    _item_name = std::move(item_name);
    _item_icon = std::move(item_icon);
}

std::optional<Value> ItemDragSource::drag_data(Vec2) {
    // An empty or disabled source returns before the preview is set, so nothing seems to be
    // carried.
    if (_item_id.empty() || is_disabled()) return std::nullopt;
    interface().set_drag_preview(make_drag_preview(_item_icon, {44, 44}, _item_name));
    return Dictionary{{"kind", "bag_item"}, {"item_id", _item_id}};
}
