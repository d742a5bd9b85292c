/*
 * Copies a player's belongings into one plain value, puts such a value back, and works out what it
 * would be without one particular change. of() and put_into() are counterparts over the same parts
 * of Belongings, which must all be there, as none is tested for null. without_change() touches no
 * belongings: it merges three values into a fourth, which put_into() can then restore.
 */
#include "game/player/OwnedState.h"

#include "game/economy/PlayerWallet.h"
#include "game/fish/FishQuality.h"
#include "game/player/Belongings.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"

OwnedState OwnedState::of(const Belongings& owned) {
    return {.catches = owned.inventory->get_all_catches(),
            .next_catch_sequence = owned.inventory->get_next_catch_sequence(),
            .discovered_ids = owned.collection_log->get_discovered_ids(),
            .discovered_quality_masks = owned.collection_log->get_discovered_quality_masks(),
            .wallet_balance = owned.wallet->get_balance(),
            .bag_items = owned.bag->get_all_items(),
            .unlocked_bait_ids = owned.bag->get_unlocked_bait_ids(),
            .sent_gifts = owned.reservations->get_sent_gifts(),
            .hotbar_slots = owned.hotbar->get_slots(),
            .fish_hotbar_slots = owned.hotbar->get_fish_slots(),
            .selected_hotbar_slot = owned.hotbar->get_selected_slot(),
            .reel_speed_level = owned.fishing_upgrades->get_reel_speed_level(),
            .barrier_power_level = owned.fishing_upgrades->get_barrier_power_level(),
            .cooler_capacity_level = owned.cooler_capacity->get_level(),
            .art_unlock_mask = owned.art_unlocks->get_unlock_mask(),
            .total_experience = owned.experience->get_total_experience()};
}

// Only the first hotbar slot is named and the fish slots stay empty, so these lists are shorter
// than a full hotbar.
OwnedState OwnedState::of_new_player() {
    const std::string rod = "basic_fishing_rod";
    return {.bag_items = {{rod, 1}}, .hotbar_slots = {rod}};
}

bool OwnedState::put_into(const Belongings& owned) const {
    owned.reservations->replace_sent_gifts({}); // or some would come back as soon as there is room
    // &= calls its right side even after a failure, so one refused part doesn't keep the later
    // ones from being restored. Only the unlocked bait hangs on the bag items before it. On false
    // the belongings can be partly replaced.
    bool is_taken = owned.inventory->replace_all_catches(catches, next_catch_sequence);
    is_taken &= owned.collection_log->replace_discovery_state(discovered_ids, discovered_quality_masks);
    is_taken &= owned.wallet->restore_balance(wallet_balance);
    is_taken &=
        owned.bag->replace_all_items(bag_items) && owned.bag->replace_unlocked_bait_ids(unlocked_bait_ids);
    // After what its slots name.
    is_taken &= owned.hotbar->replace_state(hotbar_slots, selected_hotbar_slot, fish_hotbar_slots);
    is_taken &= owned.fishing_upgrades->restore_levels(reel_speed_level, barrier_power_level);
    is_taken &= owned.cooler_capacity->restore_level(cooler_capacity_level);
    is_taken &= owned.art_unlocks->restore_mask(art_unlock_mask);
    is_taken &= owned.experience->restore_total_experience(total_experience);
    owned.reservations->replace_sent_gifts(sent_gifts);
    return is_taken;
}

// Starts from before, so whatever isn't merged below, such as the wallet, the upgrade levels and
// the sent gifts, goes back to it.
OwnedState OwnedState::without_change(const OwnedState& before, const OwnedState& after) const {
    OwnedState own = before;
    for (const auto& fish_catch : catches) {
        // A fish that is here but not in after came later and is kept, with its discovery. One
        // that the change took away is still in before.
        if (std::ranges::find(after.catches, fish_catch) != after.catches.end()) continue;
        own.catches.push_back(fish_catch);
        own.discovered_ids.push_back(fish_catch->fish_id);
        own.discovered_quality_masks[fish_catch->fish_id] |= FishQuality::bit_for(fish_catch->quality);
    }
    own.next_catch_sequence = next_catch_sequence;
    // Keeps what was earned since: with 100 before, 150 after and 170 now, it comes to 100 + 170 -
    // 150 = 120.
    own.total_experience += total_experience - after.total_experience;
    const auto count = [](const std::vector<OwnedItem>& items, const std::string& id) {
        const auto found = std::ranges::find(items, id, &OwnedItem::item_id);
        return found == items.end() ? 0 : found->quantity;
    };
    // Same sum for each item that before holds: 5 before, 8 after and 6 now give 3. Items that
    // before lacks aren't added.
    for (OwnedItem& item : own.bag_items)
        item.quantity += count(bag_items, item.item_id) - count(after.bag_items, item.item_id);
    // The sum can drop below zero, as 1 before, 3 after and 0 now give -2, so the list is sifted
    // once the counts are final.
    std::erase_if(own.bag_items, std::not_fn(&OwnedItem::is_valid));
    // A slot changed since after keeps its present content, item and fish text together; the
    // others go back to before. The slot lists of before and after must be as long as these.
    for (size_t slot = 0; slot < hotbar_slots.size(); ++slot) {
        if (hotbar_slots[slot] == after.hotbar_slots[slot] &&
            fish_hotbar_slots[slot] == after.fish_hotbar_slots[slot])
            continue;
        own.hotbar_slots[slot] = hotbar_slots[slot];
        own.fish_hotbar_slots[slot] = fish_hotbar_slots[slot];
    }
    own.selected_hotbar_slot = selected_hotbar_slot;
    return own;
}
