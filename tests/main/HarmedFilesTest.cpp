/*
 * Plays one short game, keeps a copy of its private folder, and then harms a single JSON file of
 * that copy per round, in four ways and at three moments. Each round starts the game on the harmed
 * folder, tries to continue and checks that the player either plays with his 7 coins or has been
 * told why not. Files are compared by their bytes and not by their names, so a file that was put
 * aside under another name still counts as kept.
 */
#include <fstream>

#include "engine/core/Json.h"
#include "game/economy/PlayerWallet.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/player/Player.h"
#include "game/save/PlayerDataRoot.h"
#include "game/ui/settings/DataFolderSetup.h"
#include "tests/main/Visitor.h"

namespace {

enum Harm { CUT, EMPTIED, FROM_THE_FUTURE, GONE };
enum Moment { BEFORE_THE_START, AT_THE_TITLE, IN_ITS_MENU };

// Returns what the file holds after the harm: CUT keeps the first half, so 101 bytes become 50,
// and EMPTIED leaves nothing. FROM_THE_FUTURE sets each top-level key that ends in "version" to
// 99, and gives an empty text when the bytes are no dictionary. For GONE the result is not used.
std::string harmed(const std::string& bytes, Harm harm) {
    if (harm == CUT) return bytes.substr(0, bytes.size() / 2);
    std::optional<Dictionary> whole = harm == EMPTIED ? std::nullopt : Json::parse_dictionary(bytes);
    if (!whole) return "";
    // Walks over a copy, because the loop changes the dictionary itself.
    for (const Value::Entry& entry : Dictionary(*whole))
        if (entry.key.ends_with("version")) whole->set(entry.key, 99);
    return Json::write(*whole);
}

// Whatever happens to one file while nobody plays: its player goes on, or is told why not, and nothing that
// lay there is written over.
TEST(HarmedFiles, CostNothingElseAndAreExplained) {
    const TestFolder original;
    const Files files;
    WholeGames games(1, WholeGames::AT_FIRST_START);
    const Visitor visitor{games};
    const TestFolder& folder = games.folder(0);
    const auto choose_folder = [&] {
        games.run(0.5);
        games[0].get<DataFolderSetup>().other_chosen.emit("current");
    };
    // Changes the wallet, the bans and the muted players and gives them a second to be saved. The
    // original is made with 'a' and the rounds use 'b', so the later ban and mute are new entries
    // and not repetitions.
    const auto live = [&](char whom) {
        const std::string fingerprint(64, whom);
        games[0].player.wallet->credit(7);
        games[0].get<HostBanStore>().ban(fingerprint, fingerprint, "Ben");
        games[0].get<PlayerRelationshipStore>().set_muted(fingerprint, "Ben", true);
        games.run(1);
    };
    const auto copy = [](const TestFolder& from, const TestFolder& to) {
        // Removed first, or files left by the round before would mix with the fresh copy and could
        // pass for kept ones.
        std::filesystem::remove_all(to / "private");
        std::filesystem::copy(from / "private", to / "private", std::filesystem::copy_options::recursive);
    };
    const auto contents = [&] {
        std::set<std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path()))
            found.insert(files.read(entry.path()).value_or(""));
        return found;
    };
    choose_folder();
    visitor.enter_menu();
    visitor.click("NewGameButton");
    ASSERT_TRUE(visitor.is_playing());
    live('a');
    games.end(0);
    copy(folder, original);

    const std::string save = "private/portable-data/player/player_save.json";
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(original.path())) {
        const std::string name = entry.path().lexically_relative(original.path()).string();
        // The tests put identities there themselves, at every start.
        if (name.ends_with(".json") && name.find("_identity") == std::string::npos) names.push_back(name);
    }
    EXPECT_GE(names.size(), 6u);
    // Four harms at three moments make 12 rounds for each file, so six files already mean 72
    // starts.
    for (const std::string& name : names)
        for (const Harm harm : {CUT, EMPTIED, FROM_THE_FUTURE, GONE})
            for (const Moment moment : {BEFORE_THE_START, AT_THE_TITLE, IN_ITS_MENU}) {
                SCOPED_TRACE(format("%s, harm %d, moment %d", name, int(harm), int(moment)));
                copy(original, folder);
                const std::string left = harmed(files.read(original / name).value_or(""), harm);
                // Called at all three moments of a round, but acts in the chosen one alone. The
                // file is removed in any case and written again unless it is to be GONE.
                const auto happens = [&](Moment now) {
                    if (now != moment) return;
                    std::filesystem::remove(folder / name);
                    if (harm != GONE) std::ofstream(folder / name, std::ios::binary) << left;
                };
                happens(BEFORE_THE_START);
                games.begin(0);
                auto& setup = games[0].get<DataFolderSetup>();
                // The harm may have cost the game its folder. Choosing it once more has to help,
                // or the setup stays open, gives an error and leaves the save as it was.
                if (setup.is_open()) choose_folder();
                if (setup.is_open()) { // a newer game's
                    EXPECT_NE(games[0].get<PlayerDataRoot>().error_message(), "");
                    EXPECT_TRUE(contents().contains(*files.read(original / save)));
                    games.end(0);
                    continue;
                }
                happens(AT_THE_TITLE);
                games.run(0.5);
                visitor.enter_menu();
                visitor.enter_menu(); // the first key closes a notice
                happens(IN_ITS_MENU);
                // Read before the click, which may replace the message.
                const bool is_told = !visitor.feedback().empty();
                visitor.click("ContinueButton");
                if (visitor.is_playing()) {
                    EXPECT_EQ(games[0].player.wallet->get_balance(), 7);
                    live('b');
                } else {
                    // No word is needed when the save itself is gone, as there is nothing left to
                    // continue.
                    EXPECT_TRUE(is_told || !visitor.feedback().empty() || (name == save && harm == GONE));
                    EXPECT_TRUE(name == save || contents().contains(*files.read(original / save)));
                }
                games.end(0);
                // Asked after the end of the game, when live('b') and the closing had their chance
                // to write over the harmed file.
                EXPECT_TRUE(harm == GONE || contents().contains(left));
            }
}

} // namespace
