/*
 * Makes the disk slow or failing through the files().fails hook, and checks that the game runs on
 * meanwhile and reports a sale, a drink or a save only once it is done. The first test holds each
 * saving action back, expects silence, then lets it go and expects its message. The second ends
 * the game while a sale is being written and restarts it to see what was kept. The counters are
 * atomic because the test changes or sets them while the hook may be sleeping on another thread.
 */
#include <unistd.h>

#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "game/economy/PlayerWallet.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/main/GameFlow.h"
#include "game/network/items/NetworkItemUseService.h"
#include "game/network/players/NetworkProfileService.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/player/Player.h"
#include "game/save/PlayerSaveManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/pause/PauseMenu.h"
#include "tests/TestContent.h"
#include "tests/WholeGames.h"

namespace {

// A stick, or a disk that slept, takes seconds. A host who stood still so long would lose his guests.
TEST(SlowDisk, HoldsNobodyUp) {
    WholeGames games;
    games.window = Vec2i(64, 36);
    games.restart(0);
    const WholeGame& game = games[0];
    std::atomic<int> wait_ms = 0;
    // Each pass sleeps a millisecond and counts wait_ms down, so 5000 holds a SYNC for five
    // seconds or a little more, and setting it to 0 lets the sleeper go at once. The answer is
    // false, so nothing fails, it only takes long.
    game.instance.files().fails = [&](Files::Step step, const Files::Path&) {
        for (; step == Files::Step::SYNC && wait_ms > 0; --wait_ms) ::usleep(1000);
        return false;
    };
    const auto fish = make_catch(game.player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
    game.player.inventory->add_catch(fish);
    game.player.bag->add_item("coffee");
    auto& menu = game.get<GameUI>().require<PauseMenu>();
    menu.open_menu();
    games.run(1);

    std::string told;
    const auto hear = [&](bool, const std::string& message) { told = message; };
    auto& sales = game.get<NetworkSaleService>();
    auto& uses = game.get<NetworkItemUseService>();
    auto& profiles = game.get<NetworkProfileService>();
    sales.local_sale_finished.connect(
        [&](const FishSaleOutcome& sale) { hear(sale.accepted, sale.message); });
    uses.local_item_use_finished.connect(hear);
    profiles.apply_finished.connect(hear);
    const auto& feedback = menu.require<Label>("FeedbackLabel");
    // The key is also the message expected. A std::map sorts by bytes, so "game saved." comes
    // last, after the three that begin with a capital. That matters because told is emptied before
    // each action but the menu's label isn't, and its text would be added to the next message.
    for (const auto& [outcome, act] : std::map<std::string, std::function<void()>>{
             {"Sale complete.", [&] { sales.request_local_sale({fish->catch_id}); }},
             {"Used coffee.", [&] { uses.request_use("coffee"); }},
             {"Profile saved.",
              [&] { profiles.apply_profile("Ann", profiles.get_persisted_appearance(), false); }},
             {"game saved.", [&] { menu.require<Button>("SaveButton").press(); }}}) {
        told.clear();
        wait_ms = 5000;
        act();
        // Half a second is far less than the five the disk is held, so a message by now would have
        // come before the save was done.
        games.run(0.5);
        EXPECT_EQ(told + feedback.text(), "") << outcome;
        wait_ms = 0;
        EXPECT_TRUE(games.run_until([&] { return told + feedback.text() == outcome; })) << outcome;
    }
}

// The window is closed, or the session ends, while a sale may still fail and a drink waits.
TEST(SlowDisk, LosesNothingWhenTheGameEndsMeanwhile) {
    for (const bool is_closed : {true, false}) {
        for (const bool fails : {true, false}) {
            SCOPED_TRACE(format("%d %d", is_closed, fails));
            WholeGames games;
            games.window = Vec2i(64, 36);
            games.restart(0);
            const WholeGame& game = games[0];
            const auto fish = make_catch(game.player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
            game.player.inventory->add_catch(fish);
            game.player.hotbar->assign_fish(0, fish->catch_id);
            game.player.bag->add_item("coffee", 2);
            auto& saves = game.get<PlayerSaveManager>();
            // With this save on disk, the restart below can fall back on one fish and two coffees.
            ASSERT_TRUE(saves.save_if_dirty());
            std::atomic<int> wait_ms = 200;
            // Only the first SYNC of a player_save file is held up, for about 200 ms, and only
            // that one can fail. is_first has to be read before the loop, which uses wait_ms up;
            // later saves find it at 0 and pass.
            game.instance.files().fails = [&, fails](Files::Step step, const Files::Path& file) {
                if (step != Files::Step::SYNC || file.string().find("player_save") == std::string::npos)
                    return false;
                const bool is_first = wait_ms > 0;
                for (; wait_ms > 0; --wait_ms) ::usleep(1000);
                return is_first && fails;
            };
            game.get<NetworkSaleService>().request_local_sale({fish->catch_id});
            game.get<NetworkItemUseService>().request_use("coffee");
            games.step();
            // The fish is gone after a single step, while its sale may still fail on disk.
            EXPECT_TRUE(game.player.inventory->get_all_catches().empty());
            if (is_closed)
                game.get<GameFlow>().quit();
            else
                games[0].session.disconnect_session();
            games.restart(0);
            const Player& player = games[0].player;
            // If the first save fails, the fish is back after the restart and the wallet is empty;
            // if not, there are no fish and some money. The coffee has gone from 2 to 1 either
            // way, since a failed sale mustn't undo the drink.
            EXPECT_EQ(player.inventory->get_all_catches().size(), size_t(fails));
            EXPECT_EQ(player.wallet->get_balance() > 0, !fails);
            EXPECT_EQ(player.bag->get_quantity("coffee"), 1);
        }
    }
}

} // namespace
