#include "game/player/Belongings.h"

#include "game/economy/FishSaleService.h"
#include "game/player/OwnedState.h"
#include "game/progression/PlayerAssetReservationService.h"

bool Belongings::is_whole() const {
    return inventory && collection_log && wallet && fish_sale_service && bag && hotbar && fishing_upgrades &&
           item_effects && cooler_capacity && art_unlocks && experience && reservations && item_catalog &&
           fish_catalog;
}

void Belongings::set_up() const {
    bag->setup(item_catalog);
    hotbar->setup(*bag, item_catalog, inventory);
    reservations->setup(*wallet, *inventory, *bag, item_catalog);
    inventory->set_reservation_service(reservations);
    fish_sale_service->setup(*inventory, *wallet, reservations);
}

std::function<void()> Belongings::remember() const {
    return [own = *this, state = OwnedState::of(*this)] { state.put_into(own); };
}
