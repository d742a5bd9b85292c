/*
 * Lets chosen writes fail as on a full disk and checks that progress and the other files come
 * through. The first test closes the game while its settings can't be written. The others share a
 * fixture that earns coins with saving spoiled and then loses the host, so the newest balance is
 * in memory alone; from there the player goes on, is asked before he ends it, or moves his data
 * folder.
 */
#include "game/economy/PlayerWallet.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/player/Player.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PortableDataMigration.h"
#include "game/settings/PlayerSettingsManager.h"
#include "tests/main/Visitor.h"

namespace {

TEST(FullDisk, DoesNotKeepTheOthersFromSavingWhenTheGameIsClosed) {
    WholeGames games;
    const Visitor visitor{games};
    // Fails a write when the path has player_settings in it; other steps and other files go
    // through.
    games[0].instance.files().fails = [](Files::Step step, const Files::Path& file) {
        return step == Files::Step::WRITE && file.string().find("player_settings") != std::string::npos;
    };
    visitor.press(Key::ENTER);
    games[0].instance.input().push(InputEvent::typed("not said yet"));
    games.run(0.1);
    EXPECT_EQ(games[0].get<PlayerSettingsManager>().current_settings().chat_draft, "not said yet");
    auto& known = games[0].get<KnownPlayerStore>();
    // Both names belong to one fingerprint, so Anna has to replace Ann, and the file is searched
    // for the later name.
    for (const char* name : {"Ann", "Anna"}) known.observe(std::string(64, 'a'), name); // the second is due
    // Asked for while the game still runs, as the file is read after its end.
    const std::string path = games[0].get<PlayerDataRoot>().path_for("known_players");
    games.end(0);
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
        // This coin gets a second to be saved before saving is spoiled. The 70 that follow find no
        // room, so the save holds 1 or nothing while the wallet holds 71 or 70.
        if (has_saved) games[0].player.wallet->credit(1);
        games.run(1);
        games[0].spoil_saves(true);
        games[0].player.wallet->credit(70);
        games.run(1);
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
        // The bool counts as 0 or 1, which makes 70 without a save and 71 with one.
        EXPECT_EQ(visitor.feedback(), format("0 fish • $%d • 0 discovered", 70 + has_saved));
        for (const char* end : {"QuitButton", "NewGameButton"}) {
            visitor.click(end);
            visitor.wait();
            // Either button may do no more than ask, as ending or beginning anew would lose the
            // unsaved coins. The question is cancelled before the next button gets its turn.
            EXPECT_TRUE(games[0].instance.is_running() && !visitor.is_playing()) << end;
            visitor.click("CancelButton");
            visitor.wait();
        }
        visitor.click("ContinueButton");
        EXPECT_TRUE(visitor.is_playing());
        EXPECT_EQ(coins(), 70 + has_saved);
        // There must be room again before the restart, or the coins in memory could never reach
        // the disk.
        games[0].spoil_saves(false);
        games.restart(0);
        visitor.enter_menu();
        visitor.click("ContinueButton");
        EXPECT_EQ(coins(), 70 + has_saved);
        // Both passes share one set of games, so the second has to begin without the coins of the
        // first.
        visitor.flow().reset_progress();
    }
}

TEST_F(Unsaved, ProgressMovesToAnotherDiskWithTheDataFolder) {
    lose_host(true);
    const std::string other = (games.folder(0) / "other").string();
    // The old place still takes no writes, so the progress has to reach the new folder straight
    // from memory.
    games[0].instance.files().fails = [&](Files::Step step, const Files::Path& file) {
        return step == Files::Step::WRITE && file.string().find("portable-data") != std::string::npos;
    };
    EXPECT_TRUE(PortableDataMigration::migrate_active_to(games[0].get<PlayerDataRoot>(), other).ok);
    games.restart(0);
    EXPECT_EQ(games[0].get<PlayerDataRoot>().root_path(), other);
    visitor.flow().continue_game();
    // 1 saved and 70 unsaved: a move that merely copied the old save would give 1.
    EXPECT_EQ(coins(), 71);
}

} // namespace
