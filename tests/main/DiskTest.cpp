/*
 * Plays whole games on disks that are slow, full, write-protected, renamed or pulled out, and
 * checks that nobody is held up and no progress is lost. Most tests set the hook files().fails,
 * which is called before a step on a file takes effect: it can sleep to make the disk slow, or
 * return true to make the step fail. Saves are written on another thread, so flags that both sides
 * use are atomic. A test usually earns a distinct number of coins at each stage, and the balance
 * at the end then tells which of them survived.
 */
#include <unistd.h>

#include "engine/core/Json.h"
#include "engine/drawing/Window.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "game/economy/PlayerWallet.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/main/GameFlow.h"
#include "game/network/items/NetworkItemUseService.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkProfileService.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/player/Player.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"
#include "game/save/PortableDataMigration.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/Notices.h"
#include "game/ui/pause/PauseMenu.h"
#include "tests/main/Visitor.h"
#include "tests/play/Angler.h"
#include "tests/TestContent.h"
#include "tests/WholeGames.h"

namespace {

// A stick, or a disk that slept, takes seconds. A host who stood still so long would lose his guests.
TEST(SlowDisk, HoldsNobodyUp) {
    WholeGames games;
    // Set before the restart, so that the game which begins there gets the small window.
    games.window = Vec2i(64, 36);
    games.restart(0);
    const WholeGame& game = games[0];
    std::atomic<int> wait_ms = 0;
    game.instance.files().fails = [&](Files::Step step, const Files::Path&) {
        // Sleeps about a millisecond for each one left, so 5000 holds a save for at least five
        // seconds, and the test ends the wait early by setting 0. The check for more than 0 also
        // stops the loop if that 0 comes just before the decrement and leaves -1.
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
    // A map goes by its keys, and capitals sort before small letters, so "game saved." comes last.
    // That matters because its text stays in the label, which has to be empty at the start of each
    // of the others.
    for (const auto& [outcome, act] : std::map<std::string, std::function<void()>>{
             {"Sale complete.", [&] { sales.request_local_sale({fish->catch_id}); }},
             {"Used coffee.", [&] { uses.request_use("coffee"); }},
             {"Profile saved.",
              [&] { profiles.apply_profile("Ann", profiles.get_persisted_appearance(), false); }},
             {"game saved.", [&] { menu.require<Button>("SaveButton").press(); }}}) {
        told.clear();
        wait_ms = 5000;
        act();
        games.run(0.5);
        // The save still hangs in its sync, so no success may be told yet. The two texts are
        // joined because the save button answers in the label and the others through their
        // signals.
        EXPECT_EQ(told + feedback.text(), "") << outcome;
        wait_ms = 0;
        EXPECT_TRUE(games.run_until([&] { return told + feedback.text() == outcome; })) << outcome;
    }
}

// The window goes at once, and comes back if there is something to ask.
TEST(SlowDisk, LetsEverybodyLeave) {
    WholeGames games;
    games.window = Vec2i(64, 36);
    games.restart(0);
    const Visitor visitor{games};
    std::atomic<int> wait_ms = 0;
    std::atomic<bool> is_full = false;
    games[0].instance.files().fails = [&](Files::Step step, const Files::Path&) {
        for (; step == Files::Step::SYNC && wait_ms > 0; --wait_ms) ::usleep(1000);
        return step == Files::Step::SYNC && is_full;
    };
    const auto press_in_menu = [&](const char* button) {
        wait_ms = 5000;
        visitor.part<Button>(button).press();
        games.run(1);
        // Something left of the wait proves that the game ran on while the disk was still busy.
        // The exchange also lets the disk go, so that leaving can finish after this.
        EXPECT_GT(wait_ms.exchange(0), 0) << button;
        EXPECT_TRUE(visitor.is_playing()) << button;
    };
    Window& window = *games[0].instance.window();
    window.set_leaving(true); // which is quicker
    ::alarm(0);               // but perhaps not quick enough
    visitor.press(Key::ESCAPE);
    visitor.wait();
    visitor.click("ReturnToTitleButton");
    visitor.wait();
    press_in_menu("ConfirmButton");
    EXPECT_TRUE(games.run_until([&] { return !visitor.is_playing(); }));

    // As a guest whose host has gone.
    visitor.flow().continue_game();
    games[0].player.wallet->credit(7);
    // The save with 7 coins is held in its sync while 8 more are earned and the host goes.
    // Continue must bring 7 + 8 = 15, not the 7 that were being written.
    wait_ms = 5000;
    games.run(1);
    games[0].player.wallet->credit(8);
    games[0].session.disconnect_session();
    games[0].session.server_lost.emit();
    EXPECT_GT(wait_ms.exchange(0), 0);
    visitor.wait();
    visitor.press(Key::ESCAPE); // out of the page to join
    visitor.wait();
    visitor.click("ContinueButton");
    EXPECT_EQ(games[0].player.wallet->get_balance(), 15);

    visitor.press(Key::ESCAPE);
    visitor.wait();
    window.set_leaving(false);
    // From now on each sync fails once its wait is over, so quitting can't finish and the window
    // has to return.
    is_full = true;
    press_in_menu("QuitButton");
    EXPECT_FALSE(window.is_shown());
    // alarm returns the seconds left of the one before, so more than 0 means that one was pending.
    // The new one gives the test 50 seconds.
    EXPECT_GT(::alarm(50), 0u); // else it would stay for ever, unseen, when the disk never answers
    EXPECT_TRUE(games.run_until([&] { return window.is_shown(); }));
    // Nothing may be pending once the window is back, or the signal would end a game that goes on.
    EXPECT_EQ(::alarm(0), 0u);
    EXPECT_TRUE(games[0].instance.is_running());
}

// His host has gone, and only then the slow disk finds out that it has no room for what he earned.
struct SlowFullDisk : testing::Test {
    // Declared before the games, so that they are destroyed after them: the hook reads them for as
    // long as a save is being written.
    std::atomic<bool> is_slow = false, is_full = false, is_told = false;
    WholeGames games;
    const Visitor visitor{games};

    SlowFullDisk() {
        games.window = Vec2i(64, 36);
        games.restart(0);
        // This coin is saved before the hook is set, so the disk holds 1 while memory later holds
        // 8.
        games[0].player.wallet->credit(1);
        games.run(1);
        // Other files pass untouched. The save itself is held for as long as is_slow is set, and
        // is_full is read after that, so a test can decide late how it ends.
        games[0].instance.files().fails = [this](Files::Step step, const Files::Path& file) {
            if (step != Files::Step::SYNC || file.string().find("player_save") == std::string::npos)
                return false;
            while (is_slow) ::usleep(1000);
            is_told = true;
            return bool(is_full);
        };
        is_slow = is_full = true;
        games[0].player.wallet->credit(7);
        games[0].session.disconnect_session();
        games[0].session.server_lost.emit();
        visitor.wait();
        visitor.press(Key::ESCAPE); // out of the page to join
        visitor.wait();
        EXPECT_FALSE(visitor.is_playing());
    }
    // Runs before the members are destroyed. A writer still caught in the loop of the hook would
    // otherwise never come out of it.
    ~SlowFullDisk() override { is_slow = false; }
    void refuse() {
        // The right one is assigned first, and it has to be: if the writer were let go before
        // is_told is cleared, its answer could be wiped out and the loop below would wait for
        // ever.
        is_slow = is_told = false;
        while (!is_told) ::usleep(1000);
        ::usleep(50000); // until nobody holds the file any more
    }
};

TEST_F(SlowFullDisk, TakesNothingFromWhoeverPlaysOn) {
    refuse();
    visitor.flow().continue_game();
    EXPECT_TRUE(games.run_until([&] { return visitor.is_playing(); }));
    // The disk still has 1 and has just refused the rest, so 1 + 7 can come from memory alone.
    EXPECT_EQ(games[0].player.wallet->get_balance(), 8);
}

TEST_F(SlowFullDisk, LetsNobodyQuitUnasked) {
    visitor.click("QuitButton");
    games.run(1);
    EXPECT_FALSE(games[0].instance.window()->is_shown());
    // The window was hidden while the save was undecided. The refusal brings it back with the game
    // still running, for there is something to ask.
    refuse();
    visitor.wait();
    EXPECT_TRUE(games[0].instance.is_running() && games[0].instance.window()->is_shown());
    visitor.press(Key::ENTER); // he has read why
    visitor.wait();
    visitor.click("ConfirmButton");
    EXPECT_TRUE(games.run_until([&] { return !games[0].instance.is_running(); }));
    // The alarm for a process that is leaving is still set. Reading it also cancels it, or it
    // would end the tests that follow.
    EXPECT_GT(::alarm(0), 0u);
}

// The session of his desktop ends while the disk still decides.
TEST_F(SlowFullDisk, BringsNoWindowBackOnceTheGameIsClosed) {
    visitor.click("QuitButton");
    games.run(1);
    Window& window = *games[0].instance.window();
    window.ask_to_close();
    EXPECT_FALSE(games[0].instance.is_running());
    bool is_back = false;
    // Connected after the window has gone, so a change to not leaving can only mean that it came
    // back.
    window.leaving_changed.connect([&](bool is_leaving) { is_back |= !is_leaving; });
    // The disk refuses the save now, which would normally bring up the question, but the game is
    // already closed.
    is_slow = false;
    games.end(0);
    EXPECT_FALSE(is_back);
    EXPECT_GT(::alarm(0), 0u);
}

// Somebody closes the game and starts it again at once.
TEST(SlowDisk, BringsWhatTheLastGameStillSaves) {
    for (const bool is_new : {false, true}) {
        SCOPED_TRACE(is_new ? "new game" : "continue");
        WholeGames games(2, WholeGames::AT_TITLE);
        games.window = Vec2i(64, 36);
        games.restart(0);
        games[0].get<GameFlow>().play_at_once();
        games[0].player.wallet->credit(1);
        games.run(1);
        games.end(1);
        const char* pointer = "private/data_root_bootstrap.json";
        Files().remove(games.folder(1) / pointer);
        // The second game gets the pointer of the first, so both use one data folder. Its own is
        // removed first to make room for the copy.
        ASSERT_TRUE(Files().copy(games.folder(0) / pointer, games.folder(1) / pointer));

        games[0].instance.window()->set_leaving(true);
        games.begin(1);
        const Visitor visitor{games, 1};
        is_new ? visitor.flow().start_new_game() : visitor.flow().continue_game();
        games.run(2);
        // The second game waits: it neither plays with a save that may be old nor complains that
        // the folder is in use.
        EXPECT_FALSE(visitor.is_playing() || games[1].get<PlayerDataRoot>().is_open_elsewhere());
        // Earned while the other already waits, and saved as this game ends. Continue must
        // therefore find 1 + 1 = 2, and a new game 0.
        games[0].player.wallet->credit(1);
        games.end(0);
        games.run(0.2);
        EXPECT_TRUE(visitor.is_playing());
        EXPECT_EQ(games[1].player.wallet->get_balance(), is_new ? 0 : 2);
        games[1].player.wallet->credit(1);
        // The folder now belongs to the second game, which must be able to write to it.
        EXPECT_TRUE(games[1].get<PlayerSaveManager>().save_if_dirty());
    }
}

// A sale may still fail, and a drink waits for it.
TEST(SlowDisk, LosesNothingWhenTheGameEndsMeanwhile) {
    const std::map<std::string, std::function<void(WholeGame&)>> ends{
        {"window closed", [](WholeGame&) {}},
        {"quit", [](WholeGame& game) { game.get<GameFlow>().quit(); }},
        {"connection lost", [](WholeGame& game) { game.session.disconnect_session(); }}};
    for (const auto& [what, end] : ends) {
        for (const bool is_full : {true, false}) {
            SCOPED_TRACE(what + (is_full ? ", disk full" : ""));
            std::atomic<int> wait_ms = 0;
            WholeGames games;
            games.window = Vec2i(64, 36);
            games.restart(0);
            const Player& player = games[0].player;
            const auto fish = make_catch(player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
            player.inventory->add_catch(fish);
            player.hotbar->assign_fish(0, fish->catch_id);
            player.bag->add_item("coffee", 2);
            // The fish and two coffees are on the disk before the hook is set, so there is a sound
            // state to fall back to when the sale fails.
            ASSERT_TRUE(games[0].get<PlayerSaveManager>().save_if_dirty());
            games[0].instance.files().fails = [&, is_full](Files::Step step, const Files::Path& file) {
                if (step != Files::Step::SYNC || file.string().find("player_save") == std::string::npos)
                    return false;
                // Tells the save that had to wait from those after it. With a full disk that one
                // fails, and the next, which must carry the coffee, goes through.
                const bool is_first = wait_ms > 0;
                for (; wait_ms > 0; --wait_ms) ::usleep(1000);
                return is_first && is_full;
            };
            wait_ms = 200;
            games[0].get<NetworkSaleService>().request_local_sale({fish->catch_id});
            games[0].get<NetworkItemUseService>().request_use("coffee");
            games.step();
            // The fish is gone after a single step, before the disk has decided. If the save fails
            // it has to come back, to its place in the hotbar too.
            EXPECT_TRUE(player.inventory->get_all_catches().empty());
            end(games[0]);
            games.restart(0);
            const Player& later = games[0].player;
            EXPECT_EQ(later.inventory->get_all_catches().size(), size_t(is_full));
            EXPECT_EQ(later.hotbar->get_fish_catch_id(0), is_full ? fish->catch_id : "");
            EXPECT_EQ(later.wallet->get_balance() > 0, !is_full);
            EXPECT_EQ(games[0].get<PlayerJobService>().to_save_data()["statistics"]["fish_sold"],
                      is_full ? 0 : 1);
            // One of two is left in each case: the drink counts whether or not the sale before it
            // failed.
            EXPECT_EQ(later.bag->get_quantity("coffee"), 1);
        }
    }
}

TEST(FullDisk, DoesNotKeepTheOthersFromSavingWhenTheGameIsClosed) {
    WholeGames games;
    const Visitor visitor{games};
    games[0].instance.files().fails = [](Files::Step step, const Files::Path& file) {
        return step == Files::Step::WRITE && file.string().find("player_settings") != std::string::npos;
    };
    visitor.press(Key::ENTER);
    // An unfinished chat line changes the settings, so there is something to write to the file
    // that fails.
    games[0].instance.input().push(InputEvent::typed("not said yet"));
    games.run(0.1);
    EXPECT_EQ(games[0].get<PlayerSettingsManager>().current_settings().chat_draft, "not said yet");
    auto& known = games[0].get<KnownPlayerStore>();
    for (const char* name : {"Ann", "Anna"}) known.observe(std::string(64, 'a'), name); // the second is due
    const std::string path = games[0].get<PlayerDataRoot>().path_for("known_players");
    games.end(0);
    // "Ann" doesn't contain "Anna", so finding the longer name proves that the second, pending
    // change was written although the settings failed.
    EXPECT_NE(Files().read(path).value_or("").find("Anna"), std::string::npos);
}

// He earns a lot while no save finds room, and then his host is gone.
struct Unsaved : testing::Test {
    WholeGames games{1, WholeGames::AT_TITLE};
    const Visitor visitor{games};

    // With a save that is older, or with none at all.
    void lose_host(bool has_saved) {
        visitor.enter_menu();
        visitor.click("NewGameButton");
        EXPECT_TRUE(visitor.is_playing());
        if (has_saved) games[0].player.wallet->credit(1);
        games.run(1);
        // What was earned before this is on the disk, if anything was, and the 70 that follow stay
        // in memory.
        games[0].spoil_saves(true);
        games[0].player.wallet->credit(70);
        visitor.wait();
        visitor.press(Key::ENTER); // he has read why
        games[0].session.disconnect_session();
        games[0].session.server_lost.emit();
        EXPECT_FALSE(visitor.is_playing());
        games.run(1);
        visitor.press(Key::ESCAPE); // out of the page to join
        visitor.wait();
    }
    int64_t coins() { return games[0].player.wallet->get_balance(); }
};

TEST_F(Unsaved, ProgressGoesOnAndNothingEndsItUnasked) {
    for (const bool has_saved : {false, true}) {
        SCOPED_TRACE(has_saved);
        lose_host(has_saved);
        // The title counts what is in memory. has_saved adds 0 or 1, so it shows $70 or $71.
        EXPECT_EQ(visitor.feedback(), format("0 fish • $%d • 0 discovered", 70 + has_saved));
        // Both would throw away the unsaved progress, so both have to ask, and after Cancel it
        // must still be there for Continue.
        for (const char* end : {"QuitButton", "NewGameButton"}) {
            visitor.click(end);
            visitor.wait();
            EXPECT_TRUE(games[0].instance.is_running() && !visitor.is_playing()) << end;
            visitor.click("CancelButton");
            visitor.wait();
        }
        visitor.click("ContinueButton");
        EXPECT_TRUE(visitor.is_playing());
        EXPECT_EQ(coins(), 70 + has_saved);
        games[0].spoil_saves(false);
        // The saves work again, so the restart writes the progress out, and the balance below is
        // read from the disk by a fresh instance.
        games.restart(0);
        visitor.enter_menu();
        visitor.click("ContinueButton");
        EXPECT_EQ(coins(), 70 + has_saved);
        // Leaves nothing behind, so that the second round starts from its own save.
        visitor.flow().reset_progress();
    }
}

TEST_F(Unsaved, ProgressMovesToAnotherDiskWithTheDataFolder) {
    lose_host(true);
    const std::string other = (games.folder(0) / "other").string();
    // The old place goes on refusing while the other folder takes everything. The old file has 1
    // coin, so 71 after the move shows that the 70 in memory went along.
    games[0].instance.files().fails = [&](Files::Step step, const Files::Path& file) {
        return step == Files::Step::WRITE && file.string().find("portable-data") != std::string::npos;
    };
    EXPECT_TRUE(PortableDataMigration::migrate_active_to(games[0].get<PlayerDataRoot>(), other).ok);
    games.restart(0);
    EXPECT_EQ(games[0].get<PlayerDataRoot>().root_path(), other);
    visitor.flow().continue_game();
    EXPECT_EQ(coins(), 71);
}

// Whoever pulls the plug right after he was told.
TEST(Disk, HoldsWhatCountsForJobsTogetherWithTheFishAndItsSale) {
    WholeGames games;
    Angler angler(games, 0);
    angler.go_to({3.4f, 2.5f, 5.6f}, {9.7f, 1.7f, 1});
    // Reads the file anew at each call, past the game. An unreadable file counts as the JSON
    // number 0, in which no such count is found, and the comparison fails instead of the parsing.
    const auto saved = [path = games[0].get<PlayerDataRoot>().path_for("player_save")](const char* count) {
        return Json::parse(Files().read(path).value_or("0"))
            .value()["jobs"]["statistics"][count]
            .to_integer();
    };
    // The comma lets the angler act at each check before the catch is looked at.
    ASSERT_TRUE(games.run_until([&] { return angler.act(), !angler.landed.empty(); }, 300));
    // No step runs between the news and this look at the file, so the count must have been on the
    // disk before he was told. The sale below is held to the same.
    EXPECT_EQ(saved("fish_caught"), 1);

    auto& sales = games[0].get<NetworkSaleService>();
    bool is_sold = false;
    sales.local_sale_finished.connect([&](const FishSaleOutcome& sale) { is_sold = sale.accepted; });
    sales.request_local_sale({angler.landed[0]->catch_id});
    ASSERT_TRUE(games.run_until([&] { return is_sold; }));
    EXPECT_EQ(saved("fish_sold"), 1);
}

// Somebody tidies up while he plays.
TEST(DataFolder, MayBeRenamedWhileTheGameRuns) {
    WholeGames games;
    const Files::Path before = games[0].get<PlayerDataRoot>().root_path(),
                      after = games.folder(0) / "my fish" / "kelpmoor";
    games[0].player.wallet->credit(1);
    games.run(1);
    // A rename doesn't make the folders above its target.
    Files().make_folder(after.parent_path());
    std::filesystem::rename(before, after);
    games[0].player.wallet->credit(2);
    games.run(2);
    // The game has to follow the folder. A save to the old path would have made it again and split
    // the progress in two.
    EXPECT_FALSE(Files().exists(before));
    games.restart(0);
    EXPECT_EQ(games[0].get<PlayerDataRoot>().root_path(), after);
    EXPECT_EQ(games[0].player.wallet->get_balance(), 3);

    games[0].player.wallet->credit(4);
    // No step runs between the coins and the move, so they are still unsaved and the save at the
    // end must find the folder: 3 + 4 = 7.
    std::filesystem::rename(after, before); // and closes the game at once
    games.restart(0);
    EXPECT_EQ(games[0].get<PlayerDataRoot>().root_path(), before);
    EXPECT_EQ(games[0].player.wallet->get_balance(), 7);

    // The hook serves as a clock here: it moves the folder in the middle of a save and then lets
    // the step go on. Later syncs find nothing left to move.
    games[0].instance.files().fails = [=](Files::Step step, const Files::Path&) {
        if (step == Files::Step::SYNC) Files().move(before, after);
        return false;
    };
    games[0].player.wallet->credit(8); // just while that is written
    games.run(2);
    EXPECT_FALSE(Files().exists(before));
    // The game must recognise its own half-written save after the move, and not put it aside as
    // somebody else's. All 7 + 8 = 15 coins are there.
    EXPECT_TRUE(Files().list(after / "backups/conflicts").empty());
    EXPECT_EQ(games[0].get<PlayerSaveManager>().inspect_save().wallet_balance, 15);
}

// Somebody who plays, and whose disk takes nothing more.
struct LostDisk : testing::Test {
    WholeGames games{1, WholeGames::AT_TITLE};
    const Visitor visitor{games};
    // Kept from the start, so that tests can still name the place when the folder is no longer
    // there.
    const Files::Path place = games[0].get<PlayerDataRoot>().root_path();

    LostDisk() {
        visitor.flow().play_at_once();
        earn(1);
    }
    void earn(int64_t coins) {
        games[0].player.wallet->credit(coins);
        // Long enough for a save to be tried, so what follows can look at the file or at the
        // notice.
        games.run(2);
    }
    int64_t saved_coins() const {
        // Without a readable save the coins are 0.
        const Value save = Json::parse(Files().read(place / "player/player_save.json").value_or("0")).value();
        return save["wallet"]["balance"].to_integer().value_or(0);
    }
    std::string notice() {
        std::string text;
        // Closed dialogs are skipped, so an empty text means that nothing is being told.
        games[0].get<Notices>().for_each<Dialog>([&](Dialog& dialog) {
            if (dialog.is_open()) text += dialog.require_at<Label>("Root/Panel/Column/Scroll/Text").text();
        });
        return text;
    }
};

TEST_F(LostDisk, IsToldOnceAndTriedAgainUntilItTakesEverything) {
    int error = 0;
    games[0].instance.files().fails = [&](Files::Step step, const Files::Path& file) {
        // An error of 0 stands for a disk that works. Otherwise writes fail in the folder named
        // player, and the rest of the data is unaffected.
        if (!error || step != Files::Step::WRITE || file.parent_path().filename() != "player") return false;
        // The game words its advice by errno, so it is set last, just before the step fails.
        errno = error;
        return true;
    };
    for (const auto& [why, advice] : std::map<int, std::string>{
             {ENOSPC, "There is no room left on the disk of %s.\n\nMake some: until then nothing is saved."},
             {EROFS, "%s can't be written to.\n\nMake sure that it isn't write-protected: until then "
                     "nothing is saved."}}) {
        error = why;
        earn(2);
        EXPECT_EQ(notice(), format(advice, (place / "player").string()));
        visitor.press(Key::ENTER);
        // The save keeps failing meanwhile and more is earned, but he has read the notice and
        // mustn't get it twice.
        games.run(20);
        earn(4);
        EXPECT_EQ(notice(), "");
        error = 0;
        // Nothing new is earned here, so the game must have tried again by itself.
        games.run(5);
        EXPECT_EQ(saved_coins(), games[0].player.wallet->get_balance());

        error = why;
        // The disk had recovered in between, so this is a new failure and is told again.
        earn(8);
        EXPECT_NE(notice(), "");
        error = 0;
        games[0].player.wallet->credit(16);
        // A change after the failure must not wait for the next retry. In the first round 1 + 2 +
        // 4 + 8 + 16 = 31 coins are then saved, and the notice closes unasked.
        games.run(0.6); // no later than usual
        EXPECT_EQ(saved_coins(), games[0].player.wallet->get_balance());
        EXPECT_EQ(notice(), "");
    }
    error = ENOSPC;
    earn(32);
    visitor.press(Key::ENTER);
    visitor.flow().reset_progress();
    visitor.flow().start_new_game();
    earn(64);
    EXPECT_NE(notice(), ""); // it is another game that may be lost
    games[0].session.disconnect_session();
    games[0].session.server_lost.emit();
    games[0].instance.files().fails = nullptr;
    // The game is over and its host gone, yet the retries must go on until the disk has the last
    // coins.
    games.run(5);
    EXPECT_EQ(saved_coins(), games[0].player.wallet->get_balance());
}

// As with a stick that is pulled out. Some leave an empty folder in their place.
struct PulledStick : LostDisk, testing::WithParamInterface<bool> {
    const Files::Path gone = games.folder(0) / ".Trash/data";

    void pull() {
        Files().make_folder(gone.parent_path());
        std::filesystem::rename(place, gone);
        // With the parameter set the path still exists but holds nothing, so it isn't enough to
        // check that the folder is there.
        if (GetParam()) Files().make_folder(place);
    }
    void put_back() {
        // Nothing may have been written to the empty folder meanwhile. It would be in the way of
        // the rename, and would be a second save beside the real one.
        EXPECT_TRUE(Files().list(place).empty());
        std::filesystem::rename(gone, place);
        games.run(2);
        EXPECT_EQ(notice(), "");
    }
    const std::string warning = place.string() + " can't be reached.\n\nUntil it is back nothing is saved.";
};

TEST_P(PulledStick, TakesWhatWasEarnedAsSoonAsItIsBack) {
    Angler angler(games, 0);
    angler.go_to({3.4f, 2.5f, 5.6f}, {9.7f, 1.7f, 1});
    // He has the line out, so the warning has to wait until he opens the menu with Escape.
    angler.hold(true);
    pull();
    earn(2);
    EXPECT_EQ(notice(), ""); // he would lose his fish
    visitor.press(Key::ESCAPE);
    games.run(0.5);
    EXPECT_EQ(notice(), warning);
    put_back();
    // 1 from the start and 2 earned while the stick was away.
    EXPECT_EQ(saved_coins(), 3);

    // The same after his game has ended meanwhile.
    pull();
    earn(4);
    games[0].session.disconnect_session();
    games[0].session.server_lost.emit();
    games.run(2);
    put_back();
    visitor.flow().continue_game();
    earn(8);
    // 1 + 2 + 4 + 8: the 4 were earned while it was gone and had to outlive the end of the
    // session.
    EXPECT_EQ(saved_coins(), 15);
}

TEST_P(PulledStick, IsNoEmptyOne) {
    // A fresh start with all saved, so the game knows nothing but what the folder tells it.
    games.restart(0);
    visitor.enter_menu();
    pull();
    games.run(2);
    // A missing or empty folder must not pass for a player without progress, or a new game could
    // take the place of the one on the stick.
    for (const char* button : {"ContinueButton", "NewGameButton"}) {
        visitor.click(button);
        EXPECT_FALSE(visitor.is_playing()) << button;
    }
    const std::string other = (games.folder(0) / "other").string();
    // Moving or deleting would have nothing real to work on, so both must report failure instead
    // of success.
    EXPECT_FALSE(PortableDataMigration::migrate_active_to(games[0].get<PlayerDataRoot>(), other).ok);
    EXPECT_FALSE(games[0].get<PlayerSaveManager>().delete_progression_save());
    put_back();
    visitor.click("ContinueButton");
    EXPECT_TRUE(visitor.is_playing());
    EXPECT_EQ(games[0].player.wallet->get_balance(), 1);
}

// Each test runs twice, with the folder gone and with an empty one in its place.
INSTANTIATE_TEST_SUITE_P(All, PulledStick, testing::Bool());

} // namespace
