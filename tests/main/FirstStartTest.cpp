/*
 * Plays the first start of the game through its menus: the data folder setup must be answered
 * before the title appears, and a new game has to begin with no error in the log. The second test
 * takes one file from the game at a time, reads what the join page and the menu say about it, then
 * puts the file back and presses the same button again within the same run.
 */
#include "game/save/PlayerDataRoot.h"
#include "game/ui/settings/DataFolderSetup.h"
#include "tests/main/Visitor.h"

namespace {

// Nothing else of the game runs until its player has said where his data shall live.
TEST(FirstStartOfTheGame, AsksAndThenShowsTheTitle) {
    WholeGames games(1, WholeGames::AT_FIRST_START);
    const Visitor visitor{games};
    auto& setup = games[0].get<DataFolderSetup>();
    games.run(0.5);
    ASSERT_TRUE(setup.is_open());
    setup.other_chosen.emit("current");
    visitor.enter_menu();
    visitor.click("NewGameButton");
    EXPECT_TRUE(visitor.is_playing());
    EXPECT_EQ(games[0].get<PlayerDataRoot>().mode(), PlayerDataRoot::Mode::APP_DATA);
    EXPECT_EQ(games[0].instance.log().count(LogLevel::ERROR), 0u);

    games.restart(0);
    // The choice has to outlast the run, so the setup stays closed at the second start.
    EXPECT_FALSE(games[0].get<DataFolderSetup>().is_open());
}

// Whoever can't play is told why and what he can do, and needs no new start once he has done it.
TEST(FirstStartOfTheGame, SaysWhatKeepsThePlayerOut) {
    const std::string recovery =
        "Identity recovery is required. An identity file is missing.\nImport its backup";
    struct Case {
        const char* file;
        std::string reason;
        // When true, the part with the join page is skipped and just the new game has to be
        // refused.
        bool may_join = false;
    };
    for (const Case& c :
         {Case{"network_profile", "Your profile could not be saved.\nMake room on the disk"},
          Case{"player_identity.json", recovery}, Case{"host_identity.json", recovery, true}}) {
        WholeGames games(1, WholeGames::AT_FIRST_START);
        const Visitor visitor{games};
        Files& files = games[0].instance.files();
        const Files::Path file = games[0].instance.private_folder() / c.file,
                          aside = file.string() + ".aside";
        files.move(file, aside);
        // For the profile, writing fails as well, so no new one can take the place of the one
        // moved away. For the identities this answers false and the missing file alone is the
        // obstacle.
        files.fails = [&](Files::Step step, const Files::Path& path) {
            return step == Files::Step::WRITE && path.string().find("network_profile") != std::string::npos &&
                   c.file == std::string("network_profile");
        };
        games.run(0.5);
        games[0].get<DataFolderSetup>().other_chosen.emit("current");
        visitor.enter_menu();
        if (!c.may_join) {
            visitor.click("JoinGameButton");
            visitor.wait();
            visitor.click("JoinButton");
            EXPECT_TRUE(visitor.part<Label>("Status").text().starts_with(c.reason)) << c.file;
            visitor.click("BackButton");
            visitor.wait();
        }
        visitor.click("NewGameButton");
        EXPECT_TRUE(visitor.feedback().starts_with(c.reason)) << c.file << ": " << visitor.feedback();

        // Both obstacles must be gone before the second click, which comes without a restart.
        files.fails = nullptr;
        files.move(aside, file);
        visitor.click("NewGameButton");
        EXPECT_TRUE(visitor.is_playing()) << c.file << ": " << visitor.feedback();
    }
}

} // namespace
