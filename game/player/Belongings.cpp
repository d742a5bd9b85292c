#include "game/player/Belongings.h"

#include "game/collection/CollectionLog.h"
#include "game/economy/FishSaleService.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"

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
    return [own = *this, catches = inventory->get_all_catches(),
            next_sequence = inventory->get_next_catch_sequence(),
            discovered = collection_log->get_discovered_ids(),
            masks = collection_log->get_discovered_quality_masks(), balance = wallet->get_balance(),
            items = bag->get_all_items(), baits = bag->get_unlocked_bait_ids(), slots = hotbar->get_slots(),
            selected = hotbar->get_selected_slot(), fish_slots = hotbar->get_fish_slots(),
            reel_speed = fishing_upgrades->get_reel_speed_level(),
            barrier_power = fishing_upgrades->get_barrier_power_level(),
            capacity = cooler_capacity->get_level(), gifts = reservations->get_sent_gifts(),
            unlocks = art_unlocks->get_unlock_mask(), total_experience = experience->get_total_experience()] {
        own.reservations->replace_sent_gifts(gifts); // before there is room for any of them
        own.inventory->replace_all_catches(catches, next_sequence);
        own.collection_log->replace_discovery_state(discovered, masks);
        own.wallet->restore_balance(balance);
        own.bag->replace_all_items(items);
        own.bag->replace_unlocked_bait_ids(baits);
        own.hotbar->replace_state(slots, selected, fish_slots); // after what its slots name
        own.fishing_upgrades->restore_levels(reel_speed, barrier_power);
        own.cooler_capacity->restore_level(capacity);
        own.art_unlocks->restore_mask(unlocks);
        own.experience->restore_total_experience(total_experience);
    };
}
