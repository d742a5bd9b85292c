#include "game/economy/PlayerWallet.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/player/Player.h"
#include "game/save/PlayerDataRoot.h"
#include "game/settings/PlayerSettingsManager.h"
#include "tests/main/Visitor.h"

namespace {

TEST(FullDisk, DoesNotKeepTheOthersFromSavingWhenTheGameIsClosed) {
    WholeGames games;
    const Visitor visitor{games};
    games[0].instance.files().fails = [](Files::Step step, const Files::Path& file) {
        return step == Files::Step::WRITE && file.string().find("player_settings") != std::string::npos;
    };
    visitor.press(Key::ENTER);
    games[0].instance.input().push(InputEvent::typed("not said yet"));
    games.run(0.1);
    EXPECT_EQ(games[0].get<PlayerSettingsManager>().current_settings().chat_draft, "not said yet");
    auto& known = games[0].get<KnownPlayerStore>();
    for (const char* name : {"Ann", "Anna"}) known.observe(std::string(64, 'a'), name); // the second is due
    const std::string path = games[0].get<PlayerDataRoot>().path_for("known_players");
    games.end(0);
    EXPECT_NE(Files().read(path).value_or("").find("Anna"), std::string::npos);
}

} // namespace
