/*
 * Runs the same tests over each kind of file the game keeps, checking that neither failing steps,
 * a killed process, a second machine nor damaged contents lose what was saved. Every store is
 * reduced to a Keeper that puts and gets one small number, so the tests need not know the formats.
 * A Start opens the game on a folder and loads its file; a fresh Start afterwards shows what is
 * really on the disk. The tests write a number, disturb the saving or loading, and then compare
 * that number or the raw bytes of the files.
 */
#include <sys/mman.h>

#include "engine/core/Json.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/network/session/EndpointParser.h"
#include "game/network/session/SavedServerStore.h"
#include "game/progression/PlayerAppearanceStore.h"
#include "tests/save/SavedGame.h"
#include "tests/save/SpoiledValue.h"
#include "tests/system/FailingSteps.h"

namespace {

// A store as one start of the game knows it. Each keeps a number from 1 to 20, in its own way.
struct Keeper {
    // Both functions refer to stores inside the game they were made from, so a Keeper must not be
    // used after that game is gone.
    std::function<int()> get;            // 0 when it knows of none
    std::function<bool(int number)> put; // true when it is on the disk
};
// Goes round from 20 to 1 and from "none", which is 0, to 1. The result is never 0 and differs
// from the number before, so old and new can be told apart.
int after(int number) { return number % 20 + 1; }

struct KeptFile {
    const char* key; // of the data folder
    // Creates the store in the given game, loads what is there and returns its Keeper. As a plain
    // function pointer it takes only lambdas without captures.
    Keeper (*start)(SavedGame& game);
};
// GoogleTest finds this function by its name and uses it to print the parameter in its messages.
void PrintTo(const KeptFile& file, std::ostream* out) { *out << file.key; }

const std::string SOMEBODY(64, 'a'), HOST(64, 'b');

template <class Store>
Store& start_store(SavedGame& game, std::string_view key) {
    Store& store = game.root().add_new<Store>(std::string(key));
    store.configure_storage(game.data_root.path_for(key), game.data_root);
    return store;
}

// A missing name counts as "0", so an absent record gives the same answer as an empty store.
int number_in(const Value& name) { return std::atoi(name.text_or("0").c_str()); }

const KeptFile FILES[] = {
    {"player_save",
     [](SavedGame& game) {
         // A new game is begun only if there is no file yet; otherwise the saved progress has to
         // be loaded first.
         const bool has_progress = game.saves.inspect_save().has_primary_file;
         has_progress ? game.saves.load_player_data() : game.saves.initialize_new_game();
         // With this on, the game can write at moments of its own, so tests switch it off before
         // they change the file or look at it from elsewhere.
         game.saves.set_autosave_enabled(true);
         return Keeper{[&] { return int(game.wallet.get_balance()); },
                       [&](int number) {
                           game.wallet.restore_balance(number);
                           return game.saves.save_now();
                       }};
     }},
    {"network_profile",
     [](SavedGame& game) {
         auto& profile = start_store<NetworkProfilePreferences>(game, "network_profile");
         profile.load_or_create();
         return Keeper{[&] { return number_in(profile.display_name); },
                       [&](int number) { return profile.set_display_name(format("%d", number)); }};
     }},
    {"player_appearance",
     [](SavedGame& game) {
         using Catalog = CharacterCustomizationCatalog;
         auto& look = start_store<PlayerAppearanceStore>(game, "player_appearance");
         look.load_preferences();
         constexpr double FIRST = Catalog::MIN_CHARACTER_SCALE, STEP = Catalog::CHARACTER_SCALE_STEP;
         return Keeper{[&] {
                           // The number is kept as steps above the smallest scale, and the fox
                           // tail marks that something was saved. Rounding is needed because the
                           // division may land slightly below a whole number, and cutting that off
                           // would give one less.
                           const double scale = *look.get_snapshot()["scale"].to_number();
                           return look.get_snapshot()["tail"] == Value("fox")
                                      ? int(std::lround((scale - FIRST) / STEP))
                                      : 0;
                       },
                       [&](int number) {
                           Dictionary snapshot = look.get_snapshot();
                           snapshot.set("tail", "fox");
                           snapshot.set("scale", FIRST + number * STEP);
                           return look.save_snapshot(snapshot);
                       }};
     }},
    {"saved_servers",
     [](SavedGame& game) {
         auto& servers = start_store<SavedServerStore>(game, "saved_servers");
         return Keeper{[&] {
                           const auto entries = servers.get_recent_entries();
                           return entries.empty() ? 0 : int(entries[0].last_observed_player_count);
                       },
                       [&](int number) {
                           return servers.record_successful_connection(EndpointParser::parse("a.example"), 20,
                                                                       "", 1, number);
                       }};
     }},
    {"known_players",
     [](SavedGame& game) {
         auto& known = start_store<KnownPlayerStore>(game, "known_players");
         return Keeper{[&] { return number_in(known.get_record(SOMEBODY)["last_known_display_name"]); },
                       [&, path = game.data_root.path_for("known_players")](int number) {
                           // Success is read from the disk: the file's bytes must differ from
                           // those before the call.
                           const auto before = Files().read(path);
                           known.observe(SOMEBODY, format("%d", number));
                           game.step(1); // or the next one waits
                           return Files().read(path) != before;
                       }};
     }},
    {"player_relationships",
     [](SavedGame& game) {
         auto& relations = start_store<PlayerRelationshipStore>(game, "player_relationships");
         return Keeper{[&] {
                           const auto records = relations.get_records();
                           return records.empty() ? 0 : number_in(records[0]["last_known_display_name"]);
                       },
                       [&](int number) { return relations.set_muted(SOMEBODY, format("%d", number), true); }};
     }},
    {"server_trust",
     [](SavedGame& game) {
         auto& trust = start_store<ServerTrustStore>(game, "server_trust");
         const ConnectionEndpoint endpoint = EndpointParser::parse("a.example");
         // The endpoint is a local object and must be copied, or it would be gone once this
         // function returns. The store lives on in the game, so a reference to it is enough.
         return Keeper{
             [&trust, endpoint] {
                 return number_in(trust.get_record(endpoint)["last_observed_server_name"]);
             },
             [&trust, endpoint](int number) { return trust.trust(endpoint, HOST, format("%d", number)); }};
     }},
    {"host_bans",
     [](SavedGame& game) {
         auto& bans = start_store<HostBanStore>(game, "host_bans");
         return Keeper{[&] {
                           const auto records = bans.get_bans(HOST);
                           return records.empty() ? 0 : number_in(records[0]["last_known_display_name"]);
                       },
                       [&](int number) { return bans.ban(HOST, SOMEBODY, format("%d", number)); }};
     }},
};

// Each of the eight files that follow a player from device to device.
class KeptFilesTest : public testing::TestWithParam<KeptFile> {
protected:
    struct Start {
        explicit Start(const TestFolder& folder) : Start(folder, folder) {}
        // Two folders make a second machine: it has its own folder for the game but shares the
        // other's data.
        Start(const TestFolder& folder, const TestFolder& data)
            : game(folder, data), path(game.data_root.path_for(GetParam().key)),
              keeper(GetParam().start(game)) {}
        // The order of these members matters: path and keeper are both made from the game, so it
        // has to come first. It is also destroyed last.
        SavedGame game;
        std::string path;
        Keeper keeper;
    };

    // All files in the data folder.
    static std::multiset<std::string> contents(const TestFolder& folder) {
        // Searches subfolders as well, so backups and conflict copies count. Files are read
        // without the usual size limit, because one test leaves a file larger than that.
        std::multiset<std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "data"))
            if (entry.is_regular_file()) found.insert(Files().read(entry.path(), SIZE_MAX).value_or(""));
        return found;
    }
};

TEST_P(KeptFilesTest, HoldTheOldOrTheNewWhicheverStepOfSavingFails) {
    const TestFolder folder;
    // This Start lives only for the one statement, so the file is written and its game closed
    // before the next one opens.
    ASSERT_TRUE(Start(folder).keeper.put(1));
    int held = 1;
    bool is_saved = false;
    std::unique_ptr<Start> start;
    Files failing; // hands its failures on to the game of the moment
    const auto prepare = [&] {
        // The old game has to go before the new one is made. Assigning alone would build the new
        // one first, and for a moment both would be open on the same folder.
        start.reset();
        start = std::make_unique<Start>(folder);
        held = start->keeper.get();
    };
    const auto work = [&] {
        // Failures apply only while the number is saved, so that loading in prepare and in check
        // works undisturbed.
        start->game.files().fails = failing.fails;
        is_saved = start->keeper.put(after(held));
        start->game.files().fails = nullptr;
    };
    const auto check = [&](int step) {
        const int found = Start(folder).keeper.get();
        // The new number is fine in any case, the old one only if put didn't claim success. With 4
        // held, finding 5 passes, and finding 4 passes only when is_saved is false.
        EXPECT_TRUE(found == after(held) || (found == held && !is_saved)) << "step " << step << ": " << found;
    };
    EXPECT_GE(fail_each_step(failing, prepare, work, check), 8);
    EXPECT_TRUE(is_saved);
    // It stays false here, so check accepts the old number as well as the new one at every step.
    is_saved = false; // in the other process nobody is told
    EXPECT_GE(end_at_each_step(failing, prepare, work, check), 8);
}

// A crash before may have left nothing but the old file, under its other name.
TEST_P(KeptFilesTest, LoseNothingWhicheverStepOfLoadingFails) {
    for (const bool is_cut_short : {false, true}) {
        const TestFolder folder;
        std::string path, before;
        {
            Start start(folder);
            ASSERT_TRUE(start.keeper.put(7));
            path = start.path;
            before = start.game.read(path);
        }
        std::unique_ptr<SavedGame> game;
        Files failing;
        const auto prepare = [&] {
            // The game is closed before the folder is emptied, so it can't write anything into the
            // new one.
            game.reset();
            // A separate object without failures, since setting the scene must succeed.
            const Files files;
            files.remove(Files::Path(path).parent_path());
            files.make_folder(Files::Path(path).parent_path());
            files.write(is_cut_short ? Files::backup_of(path) : Files::Path(path), before);
            game = std::make_unique<SavedGame>(folder);
        };
        int held = 0;
        const auto work = [&] {
            game->files().fails = failing.fails;
            // Only the loading meets failures; the save further down runs without them.
            Keeper keeper = GetParam().start(*game);
            game->files().fails = nullptr;
            held = keeper.get();
            // Saving after a failed load is the dangerous part: a store that believes itself empty
            // could replace the good file. So either the 7 was read, or its bytes must still lie
            // somewhere in the data folder.
            keeper.put(8);
            game->saves.set_autosave_enabled(false);
        };
        fail_each_step(failing, prepare, work, [&](int step) {
            EXPECT_TRUE(held == 7 || contents(folder).contains(before)) << "step " << step;
        });
        EXPECT_EQ(held, 7);
    }
}

// Somebody ends the program at any moment while it saves one number after the other.
TEST_P(KeptFilesTest, HoldWhatWasSavedWhenTheProgramIsKilled) {
    const TestFolder folder;
    // Memory shared between processes, because what the killed process writes into ordinary
    // variables would not be seen here. It starts out as zero, meaning that nothing was saved yet.
    auto* saved = static_cast<std::atomic<int>*>(
        ::mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    Random random;
    constexpr int KILLS = 50;
    for (int i = 0; i < KILLS; ++i) {
        Start start(folder);
        int number = start.keeper.get();
        ASSERT_TRUE(kill_at_any_moment(random, [&] {
            number = after(number);
            // The number is noted only after put has returned, so the note doesn't run ahead of
            // the disk.
            if (!start.keeper.put(number)) ::_exit(1);
            *saved = number;
        }));
        // This game still knows the state from before the other process saved, and must not write
        // that over the newer file.
        start.game.saves.set_autosave_enabled(false);
        const int found = Start(folder).keeper.get();
        // The kill may come between the end of a save and its note, so the following number is
        // allowed as well. After a noted 20 that would be 1.
        ASSERT_TRUE(found == *saved || found == after(*saved)) << "kill " << i << ": " << found;
    }
    ::munmap(saved, sizeof *saved);
}

TEST_P(KeptFilesTest, AreNeverOverwrittenByAnotherMachine) {
    const TestFolder first, second;
    ASSERT_TRUE(Start(first).keeper.put(1));
    // Opening and closing one after the other is no conflict: the second machine loads the 1
    // before it saves its 2.
    Start(second, first).keeper.put(2); // in turn
    EXPECT_EQ(Start(first).keeper.get(), 2);

    // Both have loaded 2 before either saves. Once one has written 3, the other's knowledge of the
    // file is out of date, so its 4 must be refused.
    Start here(first), there(second, first); // at once
    EXPECT_EQ(there.keeper.get(), 2);
    EXPECT_TRUE(here.keeper.put(3));
    EXPECT_FALSE(there.keeper.put(4));
    EXPECT_EQ(Start(first).keeper.get(), 3);
    // The player is told where his own version lies, and it is as good as the file.
    ASSERT_EQ(there.game.conflicts.size(), 1u);
    EXPECT_EQ(Files::Path(there.game.conflicts[0]).parent_path(), first / "data/backups/conflicts");
    const std::string copy = there.game.read(there.game.conflicts[0]);
    there.game.saves.set_autosave_enabled(false);
    // Putting the conflict copy in the file's place must bring back the 4, so the refused number
    // was not lost.
    ASSERT_TRUE(Files().write(here.path, copy));
    EXPECT_EQ(Start(first).keeper.get(), 4);
}

TEST_P(KeptFilesTest, KeepWhatNobodyCanRead) {
    std::string good;
    {
        const TestFolder folder;
        Start start(folder);
        start.keeper.put(5);
        good = start.game.read(start.path);
    }
    Dictionary newer = *Json::parse_dictionary(good);
    // The player's save names its version differently from the other files. A version of 1000
    // makes the file look like one from a much newer game.
    newer.set(newer.has("save_version") ? "save_version" : "format_version", 1000);
    // Besides broken text there are deeply nested brackets, which could exhaust the stack of a
    // recursive parser, and a file one byte above the size limit. The text starting with a zero
    // byte needs its length given, or it would end up empty.
    for (const std::string& rubbish :
         {std::string("x"), good.substr(0, good.size() / 2), good + good, "[" + good + "]",
          std::string(1000, '[') + std::string(1000, ']'), "{\"a\":" + std::string(100000, '['),
          std::string("\0\xff\xfe{", 4), std::string(Files::MOST_BYTES + 1, ' '), Json::write(newer)}) {
        const TestFolder folder;
        {
            SavedGame game(folder);
            game.files().write(game.data_root.path_for(GetParam().key), rubbish);
        }
        // Starts twice, since the second start must not destroy what the first one put aside.
        // Whether the 6 is saved is left open, as a store may also refuse.
        for (int start = 0; start < 2; ++start) Start(folder).keeper.put(6);
        EXPECT_TRUE(contents(folder).contains(rubbish)) << rubbish.substr(0, 40);
    }
}

// Wrong types, huge numbers and missing parts in every place of a file.
TEST_P(KeptFilesTest, GoOnWithWhateverIsInThem) {
    const TestFolder folder;
    Start first(folder);
    ASSERT_TRUE(first.keeper.put(5));
    first.game.saves.set_autosave_enabled(false);
    // A real file serves as the pattern, so the damage hits the places that the store really
    // reads.
    const Value good = *Json::parse(first.game.read(first.path));
    Random random;
    constexpr int ATTEMPTS = 100;
    int usable = 0;
    for (int i = 0; i < ATTEMPTS; ++i) {
        const Value spoiled = spoil(good, random);
        Files().write(first.path, Json::write(spoiled));
        Start start(folder);
        // A store may refuse to save over a spoiled file. But if it reports success, the next
        // start has to find the 6.
        const bool is_saved = start.keeper.put(6);
        start.game.saves.set_autosave_enabled(false);
        if (is_saved) {
            EXPECT_EQ(Start(folder).keeper.get(), 6) << Json::write(spoiled);
        }
        usable += is_saved;
    }
    // If every attempt were refused, the check inside the loop would never have run and the test
    // would prove nothing.
    EXPECT_GT(usable, 0);
}

// The keys consist of letters and underscores only, so they can serve as test names.
INSTANTIATE_TEST_SUITE_P(All, KeptFilesTest, testing::ValuesIn(FILES),
                         [](const auto& each) { return std::string(each.param.key); });

} // namespace
