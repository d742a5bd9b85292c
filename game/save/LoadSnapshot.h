#pragma once

#include "game/fish/FishPool.h"
#include "game/player/OwnedState.h"
#include "game/world/WorldWeatherService.h"

class Log;

// All that a player's save restores, checked to its last entry before anything is touched.
struct LoadSnapshot : OwnedState {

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
