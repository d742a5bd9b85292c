#pragma once

#include <memory>

class CollectionLog;
class FishInventory;
class FishSaleService;
class PlayerArtUnlocks;
class PlayerAssetReservationService;
class PlayerBag;
class PlayerCoolerCapacity;
class PlayerExperience;
class PlayerFishingUpgrades;
class PlayerHotbar;
class PlayerItemEffects;
class PlayerWallet;
struct FishPool;
struct ItemCatalog;

// Everything that one player owns, handed as a whole to whoever works with it. Only that of this machine's
// player is filled, saved and shown.
struct Belongings {
    FishInventory* inventory = nullptr; // the cooler
    CollectionLog* collection_log = nullptr;
    PlayerWallet* wallet = nullptr;
    FishSaleService* fish_sale_service = nullptr;
    PlayerBag* bag = nullptr;
    PlayerHotbar* hotbar = nullptr;
    PlayerFishingUpgrades* fishing_upgrades = nullptr;
    PlayerItemEffects* item_effects = nullptr;
    PlayerCoolerCapacity* cooler_capacity = nullptr;
    PlayerArtUnlocks* art_unlocks = nullptr;
    PlayerExperience* experience = nullptr;

    // What lies in the player's letters, and what there is to own at all.
    PlayerAssetReservationService* reservations = nullptr;
    std::shared_ptr<const ItemCatalog> item_catalog{};
    std::shared_ptr<const FishPool> fish_catalog{};

    bool is_whole() const;
    // Lets these things know of each other. Once, when all are there.
    void set_up() const;
};
