/*
 * Moves player data between folders on a real disk, or is refused, and compares what the folders
 * hold before and after. A test fills its own folder through a game object and hands that game's
 * data root to the migration call. Where a later start matters, a second game object on the same
 * folder resolves its root anew and knows just what was left on disk. The two tests that interrupt
 * a move share one prepared state, put back before each attempt, and one table of moves.
 */
#include "game/save/PortableDataMigration.h"

#include "tests/network/DataFolderGame.h"
#include "tests/system/FailingSteps.h"

namespace {

using Names = std::vector<std::string>;

const std::string SAVE = R"({"save_version": 3, "who": "this device"})";
const std::string OTHER_SAVE = R"({"save_version": 7, "who": "the other device"})";
const std::string PROFILE = R"({"format_version": 1})";

// A game whose older files lie loose in its private folder.
struct LegacyGame : DataFolderGame {
    explicit LegacyGame(const TestFolder& folder) : DataFolderGame(folder) {
        files().make_folder(folder / "private");
        files().write(folder / "private/player_save.json", SAVE);
        files().write(folder / "private/network_profile.json", PROFILE);
    }
};

// A data folder of another device, marked by a synchronisation tool.
void make_other_root(const TestFolder& folder, std::string_view name) {
    DataFolderGame other(folder);
    // ASSERT_TRUE leaves just this function when it fails, and the calling test goes on.
    ASSERT_TRUE(other.data_root.create_unbound_root(folder / name).ok);
    other.files().write(other.files().exists(folder / name) ? folder / name / "player/player_save.json" : "",
                        OTHER_SAVE);
    other.files().write(folder / name / "backups/conflicts/old", "kept");
    other.files().make_folder(folder / name / ".stfolder");
}

// Everything in a folder with its content, but for what tried whether it can be written to.
std::map<std::string, std::string> content_of(const Files::Path& folder) {
    std::map<std::string, std::string> content;
    // With an error code a missing folder gives an empty map instead of an exception. The keys are
    // relative paths, so a folder can be compared with its backup elsewhere. A linked folder isn't
    // entered, and a file that can't be read looks like an empty one.
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, missing))
        if (!entry.path().filename().string().starts_with(".kelpmoor-write-"))
            content[entry.path().lexically_relative(folder)] =
                entry.is_directory() ? "(folder)" : Files().read(entry.path()).value_or("");
    return content;
}

TEST(PortableDataMigration, MovesOlderFilesIntoANewFolder) {
    for (const char* marker :
         {"", "new/.stfolder", "new"}) { // no folder, one that a tool marked, an empty one
        const TestFolder folder;
        LegacyGame game(folder);
        EXPECT_TRUE(PortableDataMigration::legacy_files_present(game.data_root));
        if (*marker) game.files().make_folder(folder / marker);
        // The slash at the end must not survive into the root path, which is compared without it
        // below.
        const DataFolderResult result =
            PortableDataMigration::migrate_legacy_to(game.data_root, folder / "new/");
        ASSERT_TRUE(result.ok) << result.message;
        EXPECT_EQ(result.message, "Player data moved successfully.");
        EXPECT_EQ(game.data_root.root_path(), folder / "new");
        EXPECT_EQ(game.read(game.data_root.path_for("player_save")), SAVE);
        EXPECT_EQ(game.read(result.recovery_path + "/player_save.json"), SAVE);
        // No working folder may stay behind next to the new one. The older files stay where they
        // were, as the move is a copy, which is why legacy_files_present still holds afterwards.
        EXPECT_EQ(game.files().list(folder.path()), (Names{"new", "private"}));
        EXPECT_EQ(game.files().list(folder / "new").size(), 6u);
        EXPECT_TRUE(PortableDataMigration::legacy_files_present(game.data_root));
        EXPECT_TRUE(DataFolderGame(folder).data_root.resolve());
    }
}

// Each case adds one file to the fixture or overwrites its save, and expects a refusal with a
// message of its own. Version 8 of the save is refused while the fixture's version 3 moves, and a
// single photo makes a folder unfit although the marker of a synchronisation tool doesn't.
TEST(PortableDataMigration, RefusesWhatItWouldLoseOrCannotRead) {
    struct Case {
        const char* what;
        std::string file, content, destination, message;
    };
    const std::string save = "private/player_save.json";
    for (const Case& c : {Case{"a newer save", save, R"({"save_version": 8})", "new",
                               "Migration failed while validating player_save.json."},
                          Case{"rubbish", "private/host_bans.json", "[]", "new",
                               "Migration failed while validating host_bans.json."},
                          Case{"another version", "private/known_players.json", R"({"format_version": 2})",
                               "new", "Migration failed while validating known_players.json."},
                          Case{"a folder in use", "new/photo", "", "new",
                               "Choose an empty folder or create a Kelpmoor subfolder."},
                          Case{"other data", "new/kelpmoor_data.json", "", "new",
                               "The selected folder already contains Kelpmoor data."}}) {
        const TestFolder folder;
        LegacyGame game(folder);
        game.files().make_folder((folder / c.file).parent_path());
        game.files().write(folder / c.file, c.content);
        // Taken after the case's file is written. The comparison at the end thus also shows that a
        // refused move made no destination folder where there was none.
        const auto before = content_of(folder.path());
        const DataFolderResult result =
            PortableDataMigration::migrate_legacy_to(game.data_root, folder / c.destination);
        EXPECT_FALSE(result.ok) << c.what;
        EXPECT_EQ(result.message, c.message) << c.what;
        EXPECT_EQ(result.requires_existing_root_decision, c.file.ends_with("kelpmoor_data.json")) << c.what;
        EXPECT_EQ(content_of(folder.path()), before) << c.what;
    }
}

TEST(PortableDataMigration, CopiesTheActiveFolderAndLeavesItAsItWas) {
    const TestFolder folder;
    DataFolderGame game(folder);
    ASSERT_TRUE(game.data_root.select_new_root(folder / "old"));
    game.files().write(folder / "old/player/player_save.json", SAVE);
    // The backup and the conflict copy belong to the old folder's own history and must not turn up
    // in the new one.
    game.files().write(folder / "old/player/player_save.json.backup", "older");
    game.files().write(folder / "old/backups/conflicts/copy", "copy");
    const auto before = content_of(folder / "old");
    std::filesystem::create_directory_symlink(folder / "old", folder / "link");

    // The active folder under its own name, through a link and by way of a subfolder. Paths have
    // to be compared by what they lead to, or replacing the folder with itself would endanger the
    // data it is copied from.
    for (const char* same : {"old", "link", "old/player/.."}) {
        const DataFolderResult result =
            PortableDataMigration::migrate_active_to(game.data_root, folder / same);
        EXPECT_TRUE(result.ok);
        EXPECT_EQ(result.message, "This data folder is already active.");
        EXPECT_TRUE(PortableDataMigration::replace_existing_with_active(game.data_root, folder / same).ok);
    }
    const DataFolderResult result = PortableDataMigration::migrate_active_to(game.data_root, folder / "new");
    ASSERT_TRUE(result.ok) << result.message;
    EXPECT_EQ(result.previous_root, folder / "old");
    EXPECT_EQ(content_of(folder / "old"), before);
    EXPECT_EQ(game.files().list(folder / "new/player"), Names{"player_save.json"});
    EXPECT_TRUE(game.files().list(folder / "new/backups/conflicts").empty());
    EXPECT_NE(game.read(folder / "new/kelpmoor_data.json"), game.read(folder / "old/kelpmoor_data.json"));
}

// This device's data in data/old, another data set in data/new, and older files in the private folder. Put
// back before each attempt.
struct MigrationTrial {
    // Members are built in this order, and the game and both paths need the folder. The second
    // one, start, keeps an untouched copy of the prepared state.
    TestFolder folder, start;
    LegacyGame game{folder};
    const std::string old_root = folder / "data/old", new_root = folder / "data/new";
    std::map<std::string, std::string> old_before, new_before;

    MigrationTrial() {
        make_other_root(folder, "data/new");
        EXPECT_TRUE(game.data_root.select_new_root(old_root));
        game.files().write(game.data_root.path_for("player_save"), SAVE);
        old_before = content_of(old_root);
        new_before = content_of(new_root);
        _copy(folder, start);
    }
    // An earlier attempt may have switched this game to another root, so it has to resolve again
    // once the files are back.
    void prepare() {
        _copy(start, folder);
        EXPECT_TRUE(game.data_root.resolve());
    }

private:
    // The old content goes first: a plain copy fails on files that exist, and leftovers of an
    // attempt, such as data/fresh, would get in the way of the next. What lies outside these two
    // folders isn't put back.
    static void _copy(const TestFolder& from, const TestFolder& to) {
        for (const char* name : {"data", "private"}) {
            std::filesystem::remove_all(to / name);
            std::filesystem::copy(from / name, to / name, std::filesystem::copy_options::recursive);
        }
    }
};

// Every way in which data moves, and to where.
struct Way {
    const char* destination;
    DataFolderResult (*migrate)(PlayerDataRoot&, const std::string&);
};
// The destination is also where the data must be found after success. The last call chooses its
// folder itself, so its lambda drops the argument, and the path is there for the comparison.
const Way WAYS[] = {{"data/fresh", PortableDataMigration::migrate_legacy_to},
                    {"data/fresh", PortableDataMigration::migrate_active_to},
                    {"data/new", PortableDataMigration::replace_existing_with_legacy},
                    {"data/new", PortableDataMigration::replace_existing_with_active},
                    {"private/portable-data", [](PlayerDataRoot& data_root, const std::string&) {
                         return PortableDataMigration::adopt_legacy_app_data(data_root);
                     }}};

TEST(PortableDataMigration, MovesEverythingOrNothingWhicheverStepFails) {
    MigrationTrial trial;
    DataFolderGame next(trial.folder);
    for (const Way& way : WAYS) {
        const std::string destination = trial.folder / way.destination;
        // Kept outside both lambdas, as the check needs what the work returned. Afterwards it
        // holds the outcome of the last attempt, which must have gone through.
        DataFolderResult result;
        const auto work = [&] { result = way.migrate(trial.game.data_root, destination); };
        const auto check = [&](int step) {
            EXPECT_FALSE(result.message.empty()) << "step " << step;
            EXPECT_EQ(content_of(trial.old_root), trial.old_before) << "step " << step;
            ASSERT_TRUE(next.data_root.resolve()) << next.data_root.error_message();
            // The report and the disk have to agree: success means that the next start finds the
            // destination, failure that it finds the old root.
            EXPECT_EQ(next.data_root.root_path(), result.ok ? destination : trial.old_root)
                << "step " << step << ": " << result.message;
            EXPECT_EQ(next.read(next.data_root.path_for("player_save")), SAVE) << "step " << step;
            // The other data set is in the backup only after a successful replacement. For
            // data/fresh, a success leaves data/new alone, so that folder itself is compared with
            // its snapshot.
            const bool is_replaced = result.ok && destination == trial.new_root;
            EXPECT_EQ(content_of(is_replaced ? result.replaced_root_backup : trial.new_root),
                      trial.new_before)
                << "step " << step << ": " << result.message;
            // The tool's marker has to be at data/new even when the set that it came with is now
            // in the backup.
            EXPECT_TRUE(next.files().exists(trial.new_root + "/.stfolder"));
        };
        const int steps = fail_each_step(
            trial.game.files(), [&] { trial.prepare(); }, work, check);
        EXPECT_TRUE(result.ok) << result.message;
        EXPECT_GT(steps, 30) << way.destination;
    }
}

TEST(PortableDataMigration, AProgramThatEndsHalfWayLosesNothing) {
    MigrationTrial trial;
    DataFolderGame next(trial.folder);
    for (const Way& way : WAYS) {
        const std::string destination = trial.folder / way.destination;
        // No result is kept, because a program that ends doesn't get to report one. The check goes
        // by the disk: the old root or the destination may be active, and this device's save must
        // be there either way.
        const auto work = [&] { way.migrate(trial.game.data_root, destination); };
        const auto check = [&](int step) {
            ASSERT_TRUE(next.data_root.resolve())
                << "step " << step << ": " << next.data_root.error_message();
            EXPECT_EQ(next.read(next.data_root.path_for("player_save")), SAVE) << "step " << step;
            EXPECT_EQ(content_of(trial.old_root), trial.old_before) << "step " << step;
            // Searches the whole test folder, since the other data set may be in its place or in a
            // backup whose path was lost with the result.
            const auto everything = content_of(trial.folder.path());
            EXPECT_TRUE(
                std::ranges::any_of(everything, [](const auto& file) { return file.second == OTHER_SAVE; }))
                << "step " << step;
        };
        end_at_each_step(
            trial.game.files(), [&] { trial.prepare(); }, work, check);
        EXPECT_EQ(next.data_root.root_path(), destination);
    }
}

TEST(PortableDataMigration, NeverReplacesAFolderThatHoldsWhatIsToBeCopied) {
    const TestFolder folder;
    DataFolderGame game(folder);
    ASSERT_TRUE(game.data_root.select_new_root(folder / "outer"));
    // The active root lies inside the first one, so replacing outer, or the folder above it, would
    // move away the very data to be copied. The link leads to outer under another name.
    ASSERT_TRUE(game.data_root.select_new_root(folder / "outer/inner"));
    // Makes the test folder itself pass for a data root. Without this file the empty destination
    // could be refused for the reason that private gets below.
    game.files().write(folder / "kelpmoor_data.json", "{}");
    std::filesystem::create_directory_symlink(folder / "outer", folder / "link");
    const auto before = content_of(folder.path());
    for (const char* destination : {"outer", "link", ""}) {
        const DataFolderResult result =
            PortableDataMigration::replace_existing_with_active(game.data_root, folder / destination);
        EXPECT_EQ(result.message, "The selected folder contains Kelpmoor's own files. Choose another one.");
    }
    EXPECT_EQ(PortableDataMigration::replace_existing_with_active(game.data_root, folder / "private").message,
              "The selected folder is not a Kelpmoor data root.");
    EXPECT_EQ(content_of(folder.path()), before);
}

TEST(PortableDataMigration, AdoptsOlderFilesButNotOverANewerDataSet) {
    const TestFolder folder;
    const std::string save = folder / "private/portable-data/player/player_save.json";
    LegacyGame game(folder);
    game.files().write(folder / "private/server_trust.json", "{}");
    EXPECT_EQ(PortableDataMigration::adopt_legacy_app_data(game.data_root).message,
              "Could not validate server_trust.json in app-data mode.");
    game.files().remove(folder / "private/server_trust.json");
    const DataFolderResult result =
        PortableDataMigration::adopt_legacy_app_data(game.data_root); // a second attempt
    EXPECT_TRUE(result.ok) << result.message;
    EXPECT_EQ(game.data_root.mode(), PlayerDataRoot::Mode::APP_DATA);
    EXPECT_EQ(game.read(save), SAVE);

    // The adopted folder now differs from the loose files, so the call has to leave the choice
    // open and the folder alone.
    game.files().write(save, OTHER_SAVE);
    EXPECT_TRUE(PortableDataMigration::adopt_legacy_app_data(game.data_root).requires_existing_root_decision);
    EXPECT_EQ(game.read(save), OTHER_SAVE);
}

TEST(PortableDataMigration, CopiesNothingWhenNoFolderIsActive) {
    const TestFolder folder;
    DataFolderGame game(folder);
    make_other_root(folder, "other");
    const auto before = content_of(folder.path());
    // This game has not chosen or resolved a root, so there is no source, even with a complete
    // data set in reach.
    for (const auto operation :
         {PortableDataMigration::migrate_active_to, PortableDataMigration::replace_existing_with_active}) {
        const DataFolderResult result = operation(game.data_root, folder / "other");
        EXPECT_FALSE(result.ok);
        EXPECT_EQ(result.message, "There is no active data folder to copy.");
    }
    EXPECT_FALSE(PortableDataMigration::migrate_active_to(game.data_root, folder / "new").ok);
    EXPECT_EQ(content_of(folder.path()), before);
}

TEST(PortableDataMigration, DoesNothingWhenTheFolderWasNamedFromOutside) {
    const TestFolder folder;
    make_other_root(folder, "named");
    make_other_root(folder, "other");
    DataFolderGame game(folder, {"--data-dir", folder / "named"});
    ASSERT_TRUE(game.data_root.resolve());
    const auto before = content_of(folder.path());
    // These four share one signature and can be listed together; adopting takes no destination and
    // is called apart.
    for (const auto operation :
         {PortableDataMigration::migrate_legacy_to, PortableDataMigration::migrate_active_to,
          PortableDataMigration::replace_existing_with_legacy,
          PortableDataMigration::replace_existing_with_active})
        EXPECT_EQ(operation(game.data_root, folder / "other").message,
                  "The data folder is controlled by a process override.");
    EXPECT_FALSE(PortableDataMigration::adopt_legacy_app_data(game.data_root).ok);
    EXPECT_EQ(content_of(folder.path()), before);
}

} // namespace
