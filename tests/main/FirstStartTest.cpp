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
    EXPECT_FALSE(games[0].get<DataFolderSetup>().is_open());
}

} // namespace
