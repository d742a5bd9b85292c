/*
 * Keeps one object for each kind of thing that a player owns and ties them together through
 * Belongings, so that their rules can be tested without a running game. The constructor does the
 * wiring; after it a test may use any member directly.
 */
#pragma once

#include "game/collection/CollectionLog.h"
#include "game/economy/FishSaleService.h"
#include "game/fish/FishSpecies.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/player/Belongings.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/progression/PlayerItemEffects.h"
#include "tests/TestContent.h"

// What a player owns, wired as in the game.
struct Holdings {
    std::shared_ptr<const ItemCatalog> items = game_content().get<ItemCatalog>("items/items");
    FishInventory cooler;
    CollectionLog log;
    PlayerWallet wallet;
    FishSaleService sales;
    PlayerBag bag;
    PlayerHotbar hotbar;
    PlayerFishingUpgrades rod;
    PlayerItemEffects effects;
    PlayerCoolerCapacity cooler_size;
    PlayerArtUnlocks art;
    PlayerExperience experience;
    PlayerAssetReservationService letters;
    // Points to the members above and shares the item catalog, which therefore has to be declared,
    // and so filled, before this one.
    const Belongings owned{&cooler,      &log,
                           &wallet,      &sales,
                           &bag,         &hotbar,
                           &rod,         &effects,
                           &cooler_size, &art,
                           &experience,  &letters,
                           items,        game_content().get<FishSpecies>("fish/species")};

    Holdings() {
        // The effects get their catalog separately, and before set_up() runs.
        effects.items = items;
        owned.set_up();
    }

    // Puts a new fish into the cooler and tells its id.
    std::string catch_fish(double weight_lb = 2, int quality = FishQuality::BORING) {
        // Made once, so that all fish caught here are of the same species, even across several
        // Holdings.
        static const auto fish = make_fish();
        const auto caught = make_catch(fish, weight_lb, quality);
        cooler.add_catch(caught);
        return caught->catch_id;
    }
};
