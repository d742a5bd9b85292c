#pragma once

#include "game/economy/FishSaleService.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "tests/TestContent.h"

// What a player owns, wired as in the game.
struct Holdings {
    std::shared_ptr<const ItemCatalog> items = game_content().get<ItemCatalog>("items/items");
    PlayerWallet wallet;
    PlayerBag bag;
    FishInventory cooler;
    PlayerHotbar hotbar;
    PlayerAssetReservationService letters;
    FishSaleService sales;

    Holdings() {
        bag.setup(items);
        hotbar.setup(bag, items, &cooler);
        letters.setup(wallet, cooler, bag, items);
        cooler.set_reservation_service(&letters);
        sales.setup(cooler, wallet, &letters);
    }

    // Puts a new fish into the cooler and tells its id.
    std::string catch_fish(double weight_lb = 2, int quality = FishQuality::BORING) {
        static const auto fish = make_fish();
        const auto caught = make_catch(fish, weight_lb, quality);
        cooler.add_catch(caught);
        return caught->catch_id;
    }
};
