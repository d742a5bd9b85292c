/*
 * Keeps a button in step with the player's active bait and takes bait dropped on it. setup
 * connects it to both sources of change, and _refresh then rebuilds icon, badge, count and tooltip
 * from the current state. The pointer and drop checks ask the line and the bag anew each time.
 */
#include "game/ui/hud/ActiveBaitButton.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerBag.h"
#include "game/player/Player.h"

void ActiveBaitButton::setup(Player& player, const FishingSpot* line) {
    _player = &player;
    _line = line;
    // Either signal may change what is shown: another bait, or another count of the same one.
    player.active_bait_changed.connect(this, &ActiveBaitButton::_refresh);
    player.bag->contents_changed.connect(this, &ActiveBaitButton::_refresh);
    _refresh();
}

void ActiveBaitButton::_refresh() {
    const ItemData* bait = _player->item_catalog->get_item_by_id(_player->active_bait_id);
    // An item that isn't bait is shown as if none were chosen.
    if (bait && !bait->is_bait()) bait = nullptr;
    const bool has_icon = bait && !bait->icon.empty();
    set_icon(instance().content().get<Picture>(has_icon ? bait->icon : ACTIVE_BAIT_EMPTY_ICON));
    require<Control>("ActiveBaitQuantityBadge").set_visible(bait);
    if (!bait) return set_tooltip("no bait selected");

    const int64_t quantity = _player->bag->get_quantity(bait->item_id);
    auto& label = require<Label>("ActiveBaitQuantity");
    label.set_text(format("%d", quantity));
    // Three digits need a smaller size: 99 is set in 15, 100 in 13.
    label.set_font_size(quantity >= 100 ? 13 : 15);
    set_tooltip(format("%s ×%d", bait->display_name, quantity));
}

// Without a line only the bubble's own shape decides.
bool ActiveBaitButton::has_point(Vec2 point) const {
    return (!_line || _line->can_open_player_menu()) && BubbleButton::has_point(point);
}

// Null unless the player owns the item, so dragged data alone is not enough.
const ItemData* ActiveBaitButton::_get_bait(const Value& data) const {
    const std::string id = data["item_id"].text_or("");
    return _player && _player->bag->owns_item(id) ? _player->item_catalog->get_item_by_id(id) : nullptr;
}

bool ActiveBaitButton::can_drop(Vec2, const Value& data) {
    const ItemData* bait = _get_bait(data);
    return bait && bait->is_bait();
}

void ActiveBaitButton::drop(Vec2, const Value& data) { _player->equip_bait(_get_bait(data)); }
