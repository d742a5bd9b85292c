#pragma once

#include "game/network/items/NetworkItemProtocol.h"

struct ItemCatalog;

// Shows everybody what each player has in his hand.
class EquipmentRelay : public OwnerRelay<NetworkItemProtocol::EquippedState> {
public:
    using State = NetworkItemProtocol::EquippedState;

    EquipmentRelay(NetworkSession& session, PlayerSpawnService& avatars,
                   std::shared_ptr<const ItemCatalog> catalog);
    // Nothing, when there is no such item or the player doesn't own it.
    void submit(const std::string& item_id, bool owns_item);

private:
    bool is_possible(const State& state) const override;
    void show(Player& avatar, const State& state) override;

    std::shared_ptr<const ItemCatalog> _catalog;
};
