/*
 * Measures how long a save takes in a game that has much to write. It starts one game in an empty
 * folder, marks discoveries and puts catches into the inventory, then changes the wallet and saves
 * sixty times. The median is printed, so that a few slow writes do not distort it.
 */
#include "tools/bench/saving.h"

#include <filesystem>

#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/PlayerWallet.h"
#include "game/fish/FishSelector.h"
#include "game/fish/FishSpecies.h"
#include "game/GameClasses.h"
#include "game/main/GameFlow.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/save/PlayerSaveManager.h"
#include "tests/FirstStart.h"
#include "tools/bench/figures.h"

void measure_saving() {
    // Beside the program, because the system's folder for passing files may lie in memory.
    const std::filesystem::path folder =
        std::filesystem::canonical("/proc/self/exe").parent_path() / "bench-saves";
    std::filesystem::remove_all(folder);
    {
        // The block ends the game before its folder is removed below.
        Platform platform;
        Instance game(platform, {.private_folder = folder, .seed = 1, .prints_log = false});
        add_game_classes(game.classes());
        choose_data_folder(game);
        Node& main = game.root().add(game.make_scene("main/main"));
        main.require<GameFlow>().play_at_once();
        auto& player = *main.require<PlayerSpawnService>().get_avatar(1);
        auto& saves = main.require<PlayerSaveManager>();

        FishSelector selector;
        // Comes before the catches, which are created from this same selector.
        selector.begin_roll();
        const auto species = game.content().get<FishSpecies>("fish/species");
        for (const auto& fish : species->candidates) {
            player.collection_log->mark_quality_discovered(fish->id, FishQuality::SHINY);
            // The log gets every candidate of the list, while catches are added only until the
            // largest capacity is reached.
            if (player.inventory->get_all_catches().size() < size_t(PlayerCoolerCapacity::CAPACITIES.back()))
                player.inventory->add_catch(selector.create_catch(fish));
        }
        std::vector<double> times;
        for (int i = 0; i < 60; ++i) {
            // Gives each round a change to save, and stays outside the timed stretch. Without it a
            // later round might have nothing to write, and a false answer ends the measurement
            // without a figure.
            player.wallet->credit(1);
            const Steady::time_point start = Steady::now();
            if (!saves.save_if_dirty()) return;
            times.push_back(milliseconds(Steady::now() - start));
        }
        print_figure("save_ms", median(times), "ms");
    }
    std::filesystem::remove_all(folder);
}
