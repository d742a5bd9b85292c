/*
 * Checks that one player's things are all there and introduces them to each other, so that the
 * cooler and the fish sales share one set of reservations.
 */
#include "game/player/Belongings.h"

#include "game/economy/FishSaleService.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/progression/PlayerAssetReservationService.h"

bool Belongings::is_whole() const {
    return inventory && collection_log && wallet && fish_sale_service && bag && hotbar && fishing_upgrades &&
           item_effects && cooler_capacity && art_unlocks && experience && reservations && item_catalog &&
           fish_catalog;
}

// Follows its pointers unchecked, so is_whole must hold first.
void Belongings::set_up() const {
    bag->setup(item_catalog);
    hotbar->setup(*bag, item_catalog, inventory);
    reservations->setup(*wallet, *inventory, *bag, item_catalog);
    inventory->set_reservation_service(reservations);
    fish_sale_service->setup(*inventory, *wallet, reservations);
}
