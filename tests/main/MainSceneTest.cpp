#include "game/economy/PlayerWallet.h"
#include "game/GameClasses.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/network/session/NetworkSession.h"
#include "game/player/Player.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"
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

// Somebody starts the game and finds that it runs already.
TEST(MainScene, ASecondStartChangesNothingAndTheFirstPlayerHearsOfIt) {
    const TestFolder folder;
    const Files files;
    const auto contents = [&] {
        std::map<std::string, std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path()))
            if (entry.is_regular_file()) found[entry.path()] = files.read(entry.path()).value_or("");
        return found;
    };
    WholeGame first(folder);
    first.player.wallet->credit(7);
    first.run(1);
    const auto before = contents();
    {
        WholeGame second(folder);
        second.run(3);
        EXPECT_EQ(second.player.wallet->get_balance(), 7);
        first.run(1);
        EXPECT_TRUE(first.main->require<PlayerDataRoot>("PlayerDataRoot").is_open_elsewhere());
    }
    EXPECT_EQ(contents(), before);
    first.player.wallet->credit(1);
    EXPECT_TRUE(first.main->require<PlayerSaveManager>("PlayerSaveManager").save_if_dirty());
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

// Whatever a disk does to one file, its bytes are kept, and the player has everything else again: at once, or
// when he has chosen his folder anew.
TEST(MainScene, OneDamagedFileCostsNothingElse) {
    Random random(uint64_t(1 + testing::UnitTest::GetInstance()->random_seed()));
    const TestFolder folder, original;
    const Files files;
    {
        WholeGame game(folder);
        game.player.wallet->credit(7);
        game.main->require<PlayerSettingsManager>("PlayerSettingsManager").apply_settings({});
        const std::string somebody(64, 'a');
        game.main->require<HostBanStore>("HostBanStore").ban(somebody, somebody, "Ben");
        game.main->require<PlayerRelationshipStore>("PlayerRelationshipStore")
            .set_muted(somebody, "Ben", true);
        game.run(1);
    }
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
    std::ranges::sort(paths);
    ASSERT_GE(paths.size(), 7u);
    const std::string save = "private/portable-data/player/player_save.json";
    for (int round = 0; round < 10; ++round) {
        copy(original, folder);
        const std::filesystem::path damaged = paths[size_t(random.integer(0, std::ssize(paths) - 1))];
        std::string bytes = files.read(folder / damaged.string()).value_or("");
        const size_t place = size_t(random.integer(0, std::ssize(bytes)));
        switch (random.integer(0, 3)) {
        case 0:
            bytes.resize(place);
            break;
        case 1:
            std::fill(bytes.begin() + std::ptrdiff_t(place), bytes.end(), '\0');
            break;
        case 2:
            bytes.insert(place, bytes.substr(place / 2));
            break;
        default:
            for (int i = 0; i < 8 && !bytes.empty(); ++i)
                bytes[size_t(random.integer(0, std::ssize(bytes) - 1))] = char(random.next());
        }
        SCOPED_TRACE(format("%s, round %d, place %d", damaged.string(), round, place));
        files.write(folder / damaged.string(), bytes);
        {
            WholeGame game(folder);
            auto& data = game.main->require<PlayerDataRoot>("PlayerDataRoot");
            game.run(1);
            if (data.root_path().empty()) {
                EXPECT_NE(data.error_message(), "");
                EXPECT_TRUE(data.select_new_root(data.app_data_path())) << data.error_message();
            }
        }
        std::set<std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path()))
            found.insert(files.read(entry.path()).value_or(""));
        EXPECT_TRUE(found.contains(bytes));
        if (damaged == save) continue;
        EXPECT_TRUE(found.contains(files.read(original / save).value_or("")));
        EXPECT_EQ(WholeGame(folder).player.wallet->get_balance(), 7);
    }
}

} // namespace
