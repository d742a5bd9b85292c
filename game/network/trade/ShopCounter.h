#pragma once

#include <functional>

class FishingShopInteraction;
class PlayerSpawnService;

// Serves whoever stands before it with free hands.
struct ShopCounter {
    PlayerSpawnService* avatars = nullptr;
    FishingShopInteraction* ground = nullptr;
    std::function<bool(int peer)> is_fishing{};

    bool serves(int peer) const;
};
