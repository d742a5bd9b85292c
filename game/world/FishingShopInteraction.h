#pragma once

#include "engine/physics/Area.h"

class Player;
class WorldCharacterDisplay;

// The ground before the shop's counter. Who stands on it can trade.
class FishingShopInteraction : public Area {
public:
    FishingShopInteraction();
    static void describe(Fields& fields);

    std::string look_character_path = "../Shopkeeper";

    // Whether this machine's player came in range.
    Signal<bool> local_player_range_changed;

    void setup_local_player(Player* player);
    bool is_local_player_in_range() const { return _local_player_in_range; }
    // Anybody's, as it is now.
    bool is_avatar_in_range(const Player* avatar) const;
    // Above the shopkeeper's head.
    Vec3 get_prompt_anchor_position() const;
    // Not while one looks through the shop.
    bool is_shopkeeper_seen() const;

protected:
    void on_ready() override;

private:
    void _set_local_player_in_range(bool is_in_range);

    Ref<Player> _local_player;
    bool _local_player_in_range = false;
    WorldCharacterDisplay* _look_character = nullptr;
};
