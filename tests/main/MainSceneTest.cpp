#include "game/economy/PlayerWallet.h"
#include "game/GameClasses.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/network/session/NetworkSession.h"
#include "game/player/Player.h"
#include "game/save/PlayerDataRoot.h"
#include "game/settings/PlayerSettingsManager.h"
#include "tests/network/TestIdentities.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

namespace {

// The whole game, unseen.
struct WholeGame : TestGame {
    Node* main;
    Player& player;

    explicit WholeGame(const TestFolder& folder)
        : TestGame({.private_folder = folder / "private"}), main(start()), player(*main->first<Player>()) {}

private:
    Node* start() {
        add_game_classes(instance.classes());
        TestIdentities::install(instance, "player_identity", 0);
        TestIdentities::install(instance, "host_identity", 1);
        return &root().add(instance.make_scene("main/main"));
    }
};

TEST(MainScene, GoesOnWhereTheLastGameEnded) {
    const TestFolder folder;
    std::string plan_id;
    {
        WholeGame game(folder);
        EXPECT_EQ(game.player.hotbar->get_selected_item_id(), "basic_fishing_rod");
        EXPECT_TRUE(game.main->require<NetworkSession>().is_host());
        PlayerSettings settings;
        settings.invert_camera_y = true;
        EXPECT_TRUE(game.main->require<PlayerSettingsManager>().apply_settings(settings));
        EXPECT_TRUE(game.player.invert_camera_y);
        game.player.wallet->credit(7);
        game.run(0.6);
        game.player.wallet->credit(5); // and closes the window at once
        plan_id = game.main->require<PlayerJobService>().get_plan_id();
        EXPECT_EQ(game.instance.log().count(LogLevel::ERROR), 0u);
    }
    WholeGame game(folder);
    EXPECT_EQ(game.player.wallet->get_balance(), 12);
    EXPECT_TRUE(game.player.invert_camera_y);
    EXPECT_EQ(game.main->require<PlayerJobService>().get_plan_id(), plan_id);
}

TEST(MainScene, StartsWithRubbishInItsFilesAndThrowsNoneAway) {
    const std::string data = "private/portable-data/";
    std::vector<std::string> stores{"private/player_settings.json", "private/controller_mappings.json"};
    for (const std::string_view file : PlayerDataRoot::PORTABLE_FILES)
        stores.push_back(data + std::string(file));
    for (const std::vector<std::string>& spoiled :
         {stores, {data + "kelpmoor_data.json"}, {"private/data_root_bootstrap.json"}}) {
        const TestFolder folder;
        const Files files;
        { WholeGame(folder).run(0.1); }
        for (const std::string& file : spoiled)
            ASSERT_TRUE(files.write(folder / file, "{rubbish of " + file));
        {
            WholeGame game(folder);
            game.player.wallet->credit(7);
            game.run(1);
        }
        std::set<std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path()))
            found.insert(files.read(entry.path()).value_or(""));
        for (const std::string& file : spoiled) EXPECT_TRUE(found.contains("{rubbish of " + file)) << file;
    }
}

} // namespace
