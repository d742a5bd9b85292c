/*
 * Starts, ends and restarts whole games on real folders and checks what is on the disk afterwards.
 * The first tests cover the ordinary restart, a second game in the same data folder and a foreign
 * lock on a data file. The last two damage files between two runs, first with known rubbish and
 * then at random, and search the folder for the damaged bytes, which may lie under any name but
 * must not be lost.
 */
#include <fcntl.h>
#include <unistd.h>

#include "game/economy/PlayerWallet.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/main/GameFlow.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/player/Player.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"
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
    // Time enough for the 7 coins to be saved by themselves. The 5 that follow have to be written
    // by the closing, or the restart would show 7 instead of 12.
    games.run(0.6);
    games[0].player.wallet->credit(5); // and closes the window at once
    const std::string plan_id = games[0].get<PlayerJobService>().get_plan_id();
    EXPECT_EQ(games[0].instance.log().count(LogLevel::ERROR), 0u);

    games.restart(0);
    EXPECT_EQ(games[0].player.wallet->get_balance(), 12);
    EXPECT_TRUE(games[0].player.invert_camera_y);
    EXPECT_EQ(games[0].get<PlayerJobService>().get_plan_id(), plan_id);
}

// Somebody starts the game and finds that it runs already.
TEST(MainScene, ASecondStartChangesNothingAndTheFirstPlayerHearsOfIt) {
    WholeGames games(2);
    games[0].player.wallet->credit(7);
    games.run(1);
    // Maps each path to its bytes, so a file that is added, renamed, removed or changed makes the
    // comparison fail.
    const auto contents = [&] {
        std::map<std::string, std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(games.folder(0).path()))
            if (entry.is_regular_file()) found[entry.path()] = Files().read(entry.path()).value_or("");
        return found;
    };
    const auto before = contents();
    // The second game is ended, gets the first one's pointer to the data folder and starts again,
    // so both now work on the same data.
    games.end(1);
    const char* pointer = "private/data_root_bootstrap.json";
    Files().remove(games.folder(1) / pointer);
    ASSERT_TRUE(Files().copy(games.folder(0) / pointer, games.folder(1) / pointer));
    games.begin(1);
    games.run(3);
    // The second game may read the first one's progress, but neither its three seconds nor its end
    // may write anything there.
    EXPECT_EQ(games[1].player.wallet->get_balance(), 7);
    EXPECT_TRUE(games[0].get<PlayerDataRoot>().is_open_elsewhere());
    games.end(1);
    EXPECT_EQ(contents(), before);
    // The credit gives the first game something to save, and that must still work after the second
    // has come and gone.
    games[0].player.wallet->credit(1);
    EXPECT_TRUE(games[0].get<PlayerSaveManager>().save_if_dirty());
}

// Somebody brings the game up to date while it runs. Until now one held the whole file.
TEST(MainScene, AnOlderGameThatIsStillOpenKeepsNobodyFromPlaying) {
    WholeGames games(1, WholeGames::AT_TITLE);
    const std::string folder = games[0].get<PlayerDataRoot>().store_path();
    const int older = ::open((folder + "/kelpmoor_data.json").c_str(), O_RDONLY);
    // Zeroed, so start and length are 0, which means the file from its beginning to its end,
    // however far it grows. This kind of lock also demands that l_pid is 0.
    struct flock whole {};
    whole.l_type = F_RDLCK;
    // The lock belongs to this open file and not to the process. It therefore stands in the way of
    // the game although both run in the same process, which an ordinary fcntl lock would not do.
    ASSERT_EQ(::fcntl(older, F_OFD_SETLK, &whole), 0);
    games[0].get<GameFlow>().start_new_game();
    EXPECT_TRUE(games[0].get<GameFlow>().is_playing());
    games.run(2);
    // The lock is still held here: the game plays on and yet reports that its data is open
    // elsewhere.
    EXPECT_TRUE(games[0].get<PlayerDataRoot>().is_open_elsewhere());
    ::close(older);
}

TEST(MainScene, StartsWithRubbishInItsFilesAndThrowsNoneAway) {
    const std::string data = "private/portable-data/";
    // These two lie outside the portable data, so they are named here and the portable ones are
    // added from the game's own list.
    std::vector<std::string> stores{"private/player_settings.json", "private/controller_mappings.json"};
    for (const std::string_view file : PlayerDataRoot::PORTABLE_FILES)
        stores.push_back(data + std::string(file));
    // Three passes, each with new games: the stores together, then the common data file, then the
    // pointer to the folder.
    for (const std::vector<std::string>& spoiled :
         {stores, {data + "kelpmoor_data.json"}, {"private/data_root_bootstrap.json"}}) {
        WholeGames games;
        const TestFolder& folder = games.folder(0);
        const Files files;
        games.run(0.1);
        games.end(0);
        // The rubbish carries the name of its file, so the search below can tell which one was
        // lost.
        for (const std::string& file : spoiled)
            ASSERT_TRUE(files.write(folder / file, "{rubbish of " + file));
        games.begin(0);
        // Makes the game save, so anything it would write over is written over before the search.
        games[0].player.wallet->credit(7);
        games.run(1);
        games.end(0);
        std::set<std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path()))
            found.insert(files.read(entry.path()).value_or(""));
        for (const std::string& file : spoiled) EXPECT_TRUE(found.contains("{rubbish of " + file)) << file;
    }
}

// Whatever a disk does to one file, its bytes are kept, and the player has everything else again: at once, or
// when he has chosen his folder anew.
TEST(MainScene, OneDamagedFileCostsNothingElse) {
    // Taken from the seed of the test run, so a failure can be repeated with the same seed.
    // Without shuffling gtest reports 0, which gives 1 here.
    Random random(uint64_t(1 + testing::UnitTest::GetInstance()->random_seed()));
    const TestFolder original;
    const Files files;
    WholeGames games;
    const TestFolder& folder = games.folder(0);
    games[0].player.wallet->credit(7);
    // Like the coins, the ban and the mute, this gives the game something to write, so that there
    // are more files to damage.
    games[0].get<PlayerSettingsManager>().apply_settings({});
    const std::string somebody(64, 'a');
    games[0].get<HostBanStore>().ban(somebody, somebody, "Ben");
    games[0].get<PlayerRelationshipStore>().set_muted(somebody, "Ben", true);
    games.run(1);
    games.end(0);
    const auto copy = [](const TestFolder& from, const TestFolder& to) {
        std::filesystem::remove_all(to / "private");
        std::filesystem::copy(from / "private", to / "private", std::filesystem::copy_options::recursive);
    };
    copy(folder, original);
    std::vector<std::filesystem::path> paths; // but for the identities, which the test puts there itself
    for (const auto& entry : std::filesystem::recursive_directory_iterator(original.path()))
        if (entry.is_regular_file() && entry.path().extension() != ".txt" &&
            entry.path().string().find("_identity.") == std::string::npos)
            paths.push_back(entry.path().lexically_relative(original.path()));
    // The order in which a directory is listed isn't fixed. Without sorting, the same seed could
    // pick another file.
    std::ranges::sort(paths);
    ASSERT_GE(paths.size(), 7u);
    const std::string save = "private/portable-data/player/player_save.json";
    for (int round = 0; round < 10; ++round) {
        copy(original, folder);
        const std::filesystem::path damaged = paths[size_t(random.integer(0, std::ssize(paths) - 1))];
        std::string bytes = files.read(folder / damaged.string()).value_or("");
        // May also be the very end, in which case cutting or filling with zeros changes nothing
        // and the round plays with a sound file.
        const size_t place = size_t(random.integer(0, std::ssize(bytes)));
        switch (random.integer(0, 3)) {
        case 0:
            bytes.resize(place);
            break;
        case 1:
            std::fill(bytes.begin() + std::ptrdiff_t(place), bytes.end(), '\0');
            break;
        case 2:
            // Repeats a stretch of the file inside itself. With 100 bytes and place 40, bytes 20
            // to 99 are put in at 40, which makes 180. The stretch is a copy, so the insertion
            // can't disturb it.
            bytes.insert(place, bytes.substr(place / 2));
            break;
        default:
            // Up to eight bytes are replaced, as one may be hit twice. An empty file has no valid
            // index, so the loop doesn't begin.
            for (int i = 0; i < 8 && !bytes.empty(); ++i)
                bytes[size_t(random.integer(0, std::ssize(bytes) - 1))] = char(random.next());
        }
        SCOPED_TRACE(format("%s, round %d, place %d", damaged.string(), round, place));
        files.write(folder / damaged.string(), bytes);
        games.begin(0);
        games.run(1);
        // No root means that the game couldn't settle on a folder. It must say why, and choosing
        // the usual folder has to work.
        if (auto& data = games[0].get<PlayerDataRoot>(); data.root_path().empty()) {
            EXPECT_NE(data.error_message(), "");
            EXPECT_TRUE(data.select_new_root(data.app_data_path())) << data.error_message();
        }
        games.end(0);
        std::set<std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path()))
            found.insert(files.read(entry.path()).value_or(""));
        EXPECT_TRUE(found.contains(bytes));
        // When the save itself was hit, the 7 coins can't be asked for, and it is enough that its
        // bytes are kept.
        if (damaged == save) continue;
        EXPECT_TRUE(found.contains(files.read(original / save).value_or("")));
        // A start of its own, as the first one may have had no folder until it was chosen.
        games.begin(0);
        EXPECT_EQ(games[0].player.wallet->get_balance(), 7);
        games.end(0);
    }
}

} // namespace
