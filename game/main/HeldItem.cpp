/*
 * Four signals lead to the same _refresh, which reads slot, bag and fishing state anew instead of
 * trusting what a signal brings. Hand, network and status text thus follow from one reading.
 */
#include "game/main/HeldItem.h"

#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/network/items/NetworkItemUseService.h"
#include "game/network/session/NetworkSession.h"
#include "game/player/Player.h"

HeldItem::HeldItem(const Collaborators& collaborators) : _with(collaborators) {
    _with.player.hotbar->selected_slot_changed.connect(this, &HeldItem::_refresh);
    _with.player.bag->contents_changed.connect(this, &HeldItem::_refresh);
    _with.fishing_spot.ready_for_equipment_refresh.connect(this, &HeldItem::_refresh);
    _with.session.game_begun.connect(this, &HeldItem::_refresh);
    _refresh();
}

void HeldItem::_refresh() {
    if (_with.fishing_spot.state != FishingSpot::READY) return; // it will ask for this when it is
    const Player& player = _with.player;
    const std::string& item_id = player.hotbar->get_selected_item_id();
    // A slot can name an item that the bag doesn't hold. Then the hand is emptied, and the network
    // service gets the name together with false.
    const bool owns_item = player.bag->owns_item(item_id);
    _with.player.hold_item(owns_item ? player.item_catalog->get_item_by_id(item_id) : nullptr);
    _with.item_uses.submit_local_equipped(item_id, owns_item);
    _with.fishing_spot.refresh_active_item_status();
}
