/*
 * Builds the state of the local player's hand from the catalog and publishes it through
 * OwnerRelay, then tests and displays such states with the same catalog. An item that is unknown
 * or not owned is published as the blank state, an empty hand.
 */
#include "game/network/items/EquipmentRelay.h"

#include "game/items/ItemCatalog.h"
#include "game/player/Player.h"

EquipmentRelay::EquipmentRelay(NetworkSession& session, PlayerSpawnService& avatars,
                               std::shared_ptr<const ItemCatalog> catalog)
    : OwnerRelay({.submit = Call::SUBMIT_EQUIPPED_STATE,
                  .receive = Call::RECEIVE_EQUIPPED_STATE,
                  .channel = NetworkProtocol::ITEM_RELIABLE_CHANNEL,
                  .capability = NetworkItemProtocol::EQUIPMENT_CAPABILITY},
                 session, avatars),
      _catalog(std::move(catalog)) {}

void EquipmentRelay::submit(const std::string& item_id, bool owns_item) {
    State state;
    if (const ItemData* item = owns_item ? _catalog->get_item_by_id(item_id) : nullptr) {
        state.item_id = item_id;
        state.category = item->category;
        state.owns_item = true;
    }
    publish(state);
}

// The category is sent along but must agree with this machine's catalog, so a state whose item is
// unknown here, or filed under another category, is not possible.
bool EquipmentRelay::is_possible(const State& state) const {
    if (state.item_id.empty()) return true;
    const ItemData* item = _catalog->get_item_by_id(state.item_id);
    return item && state.owns_item && state.category == item->category;
}

void EquipmentRelay::show(Player& avatar, const State& state) {
    avatar.hold_item(_catalog->get_item_by_id(state.item_id));
}
