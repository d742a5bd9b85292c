#pragma once

#include "game/jobs/PlayerJobService.h"
#include "game/save/PlayerSaveManager.h"
#include "tests/Holdings.h"
#include "tests/network/DataFolderGame.h"

// All that a save keeps, and what it stands in.
struct PlayerProgress : Holdings {
    WorldTimeService time;
    WorldWeatherService weather;
    PlayerJobService jobs;
};

// A game that keeps its player's progress in a folder of the test. Another one with the same folder is the
// next start; one that only shares the data of this folder is another machine.
struct SavedGame : PlayerProgress, DataFolderGame {
    PlayerSaveManager& saves;
    std::string path;
    // What the host's services tell.
    PlayerJobService::CatchSignal catch_received;
    PlayerJobService::SaleSignal sale_finished;

    explicit SavedGame(const TestFolder& folder) : SavedGame(folder, folder) {}
    SavedGame(const TestFolder& folder, const TestFolder& data, std::optional<Vec2i> window = {})
        : DataFolderGame(folder, {}, {}, window),
          saves(root().add_new<PlayerSaveManager>("PlayerSaveManager")) {
        if (!data_root.resolve()) data_root.select_new_root(data / "data");
        path = data_root.path_for("player_save");
        saves.configure_storage(path, data_root);
        jobs.setup({.owned = owned, .world_time = &time, .world_weather = &weather});
        jobs.set_save_manager(&saves);
        jobs.bind_authoritative_services(catch_received, sale_finished);
        saves.setup({.owned = owned, .world_time = &time, .world_weather = &weather, .jobs = &jobs});
    }

    // Into a game that this machine hosts.
    void play() {
        host();
        saves.set_autosave_enabled(true);
        jobs.begin_progression_session();
    }
    void host() {
        time.set_persistence_tracking_enabled(true);
        time.begin_session(time.get_persistent_time_hours());
        weather.set_persistence_tracking_enabled(true);
        weather.begin_authoritative_session(1);
        jobs.follow_session(true);
    }

    // Everything that a save would hold now.
    Dictionary progress() const {
        List catches, items;
        for (const auto& fish_catch : cooler.get_all_catches()) catches.push_back(fish_catch->to_save_dict());
        for (const auto& item : bag.get_all_items()) items.push_back(item.to_save_dict());
        const auto list = [](const auto& texts) { return List(texts.begin(), texts.end()); };
        Dictionary masks;
        for (const auto& [id, mask] : log.get_discovered_quality_masks()) masks.set(id, mask);
        return {{"catches", catches},
                {"next_sequence", cooler.get_next_catch_sequence()},
                {"discovered", list(log.get_discovered_ids())},
                {"masks", masks},
                {"balance", wallet.get_balance()},
                {"items", items},
                {"baits", list(bag.get_unlocked_bait_ids())},
                {"slots", list(hotbar.get_slots())},
                {"fish_slots", list(hotbar.get_fish_slots())},
                {"selected", hotbar.get_selected_slot()},
                {"rod", List{rod.get_reel_speed_level(), rod.get_barrier_power_level()}},
                {"cooler", cooler_size.get_level()},
                {"art", art.get_unlock_mask()},
                {"experience", experience.get_total_experience()},
                {"hour", time.get_persistent_time_hours()},
                {"weather", weather.get_persistent_weather()},
                {"weather_seconds", weather.get_persistent_seconds_remaining()},
                {"jobs", jobs.to_save_data()}};
    }
};
