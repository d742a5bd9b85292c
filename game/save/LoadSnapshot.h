#pragma once

#include "game/collection/CollectionLog.h"
#include "game/fish/FishPool.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/progression/SentGift.h"
#include "game/world/WorldWeatherService.h"

class Log;

// All that a player's save restores, checked to its last entry before anything is touched.
struct LoadSnapshot {
    static constexpr int64_t MAX_SAFE_BALANCE = 1000000000000;

    FishInventory::Catches catches;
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
    double world_time_hours = WorldTimeService::DEFAULT_START_HOUR;
    bool has_world_weather_state = false;
    int64_t world_weather = WorldWeatherService::DEFAULT_WEATHER;
    double world_weather_seconds_remaining = WorldWeatherService::SUNNY_DURATION_RANGE.least;
    Dictionary jobs_data;

    // Reads a save of this version. Single fish and items that are unsound are left out; a fault in what
    // holds them together makes the whole save unusable, and there is nothing.
    static std::optional<LoadSnapshot> read(const Value& save, const FishPool& species,
                                            const ItemCatalog& items, Log& log);
};
