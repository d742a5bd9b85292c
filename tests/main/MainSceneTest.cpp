#include "game/economy/PlayerWallet.h"
#include "game/GameClasses.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/network/NetworkSession.h"
#include "game/network/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "tests/network/TestIdentities.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

namespace {

// The whole game, unseen.
struct WholeGame : TestGame {
    Node* main;
    Player& player;

    explicit WholeGame(const TestFolder& folder)
        : TestGame({.private_folder = folder / "private"}), main(start()),
          player(*main->require<PlayerSpawnService>("PlayerSpawnService").get_avatar(1)) {}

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
        EXPECT_TRUE(game.main->require<NetworkSession>("NetworkSession").is_host());
        game.player.wallet->credit(7);
        game.run(0.6);
        game.player.wallet->credit(5); // and closes the window at once
        plan_id = game.main->require<PlayerJobService>("PlayerJobService").get_plan_id();
        EXPECT_EQ(game.instance.log().count(LogLevel::ERROR), 0u);
    }
    WholeGame game(folder);
    EXPECT_EQ(game.player.wallet->get_balance(), 12);
    EXPECT_EQ(game.main->require<PlayerJobService>("PlayerJobService").get_plan_id(), plan_id);
}

} // namespace
