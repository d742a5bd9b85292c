#pragma once

#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/world/FishingShopInteraction.h"

// Serves whoever stands before it with free hands.
struct ShopCounter {
    PlayerSpawnService* avatars = nullptr;
    FishingShopInteraction* ground = nullptr;
    std::function<bool(int peer)> is_fishing{};

    bool serves(int peer) const {
        const Player* avatar = avatars && ground ? avatars->get_avatar(peer) : nullptr;
        return avatar && !avatar->is_water_recovery_active() && !(is_fishing && is_fishing(peer)) &&
               ground->is_avatar_in_range(avatar);
    }
};
