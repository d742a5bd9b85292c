#include "game/economy/PlayerWallet.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/save/PlayerDataRoot.h"
#include "game/settings/PlayerSettingsManager.h"
#include "tests/WholeGames.h"

namespace {

TEST(MainScene, GoesOnWhereTheLastGameEnded) {
    WholeGames games;
    EXPECT_EQ(games[0].player.hotbar->get_selected_item_id(), "basic_fishing_rod");
    EXPECT_TRUE(games[0].session.is_host());
    PlayerSettings settings;
    settings.invert_camera_y = true;
    EXPECT_TRUE(games[0].get<PlayerSettingsManager>().apply_settings(settings));
    EXPECT_TRUE(games[0].player.invert_camera_y);
    games[0].player.wallet->credit(7);
    games.run(0.6);
    games[0].player.wallet->credit(5); // and closes the window at once
    const std::string plan_id = games[0].get<PlayerJobService>().get_plan_id();
    EXPECT_EQ(games[0].instance.log().count(LogLevel::ERROR), 0u);

    games.restart(0);
    EXPECT_EQ(games[0].player.wallet->get_balance(), 12);
    EXPECT_TRUE(games[0].player.invert_camera_y);
    EXPECT_EQ(games[0].get<PlayerJobService>().get_plan_id(), plan_id);
}

TEST(MainScene, StartsWithRubbishInItsFilesAndThrowsNoneAway) {
    const std::string data = "private/portable-data/";
    std::vector<std::string> stores{"private/player_settings.json", "private/controller_mappings.json"};
    for (const std::string_view file : PlayerDataRoot::PORTABLE_FILES)
        stores.push_back(data + std::string(file));
    for (const std::vector<std::string>& spoiled :
         {stores, {data + "kelpmoor_data.json"}, {"private/data_root_bootstrap.json"}}) {
        WholeGames games;
        const TestFolder& folder = games.folder(0);
        const Files files;
        games.run(0.1);
        games.end(0);
        for (const std::string& file : spoiled)
            ASSERT_TRUE(files.write(folder / file, "{rubbish of " + file));
        games.begin(0);
        games[0].player.wallet->credit(7);
        games.run(1);
        games.end(0);
        std::set<std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path()))
            found.insert(files.read(entry.path()).value_or(""));
        for (const std::string& file : spoiled) EXPECT_TRUE(found.contains("{rubbish of " + file)) << file;
    }
}

} // namespace
