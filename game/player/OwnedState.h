#pragma once

#include "game/collection/CollectionLog.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/progression/SentGift.h"

struct Belongings;

// All that is kept of what a player owns, as it is at one moment. What is added here needs its lines below in
// of(), put_into() and without_change(), in PlayerSaveManager's setup() and content(), and in
// LoadSnapshot.cpp.
struct OwnedState {
    FishInventory::Catches catches; // the very fish, and no copies
    int64_t next_catch_sequence = 1;
    std::vector<std::string> discovered_ids;
    CollectionLog::Masks discovered_quality_masks;
    int64_t wallet_balance = 0;
    std::vector<OwnedItem> bag_items;
    std::vector<std::string> unlocked_bait_ids;
    std::vector<SentGift> sent_gifts;
    std::vector<std::string> hotbar_slots, fish_hotbar_slots; // one text for each slot
    int selected_hotbar_slot = 0;
    int64_t reel_speed_level = 0, barrier_power_level = 0, cooler_capacity_level = 0;
    int64_t art_unlock_mask = 0;
    int64_t total_experience = 0;

    static OwnedState of(const Belongings& owned);
    static OwnedState of_new_player();
    // False when some of it could not be taken over.
    bool put_into(const Belongings& owned) const;
    // What it would be if the change from one earlier state to another had not been made. What comes and goes
    // without the host's word, such as fish, bait and the order on the hotbar, is as it is now.
    OwnedState without_change(const OwnedState& before, const OwnedState& after) const;
    bool operator==(const OwnedState&) const = default;
};
