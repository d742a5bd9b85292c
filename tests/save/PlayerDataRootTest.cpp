/*
 * Checks how the game chooses a folder for the player's data, remembers it and opens it again,
 * with real files in a temporary folder. A data folder is known by its manifest, which holds an
 * id; a pointer in the private folder names the path and the id expected there. Selecting a folder
 * writes the pointer, and a later game over the same temporary folder resolves it. So many tests
 * select with one game, damage or change something on disk, and start another game to see what it
 * finds.
 */
#include "game/save/PlayerDataRoot.h"

#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "game/save/PortableDataMigration.h"
#include "tests/network/DataFolderGame.h"
#include "tests/system/FailingSteps.h"

namespace {

using Mode = PlayerDataRoot::Mode;
using PathClass = PlayerDataRoot::PathClass;
using Names = std::vector<std::string>;

const std::string ID = "11112222333344445555666677778888";

// The defaults make a manifest that is accepted. The version is a Value so that a case can put the
// text "1" in place of the number.
std::string manifest(std::string_view application = "kelpmoor", std::string_view root_id = ID,
                     const Value& version = 1) {
    return Json::write(Dictionary{{"format_version", version},
                                  {"layout_version", 1.0},
                                  {"application", application},
                                  {"root_id", root_id}});
}

// The device id here has letters beyond f, while ids made by the game are 32 hex digits. Finding
// this one in a game therefore proves that it was read from the pointer.
std::string pointer(const std::string& path, std::string_view expected_id, const Value& version = 1) {
    return Json::write(Dictionary{{"format_version", version},
                                  {"selected_absolute_path", path},
                                  {"expected_root_id", expected_id},
                                  {"device_id", "abcdefghijklmnopqrstuvwxyz012345"}});
}

// Writes just the manifest, which is enough for a folder to count as a data folder. The subfolders
// of a freshly laid out one aren't there.
void make_root(const Files& files, const Files::Path& folder, const std::string& content = manifest()) {
    files.make_folder(folder);
    files.write(folder / "kelpmoor_data.json", content);
}

TEST(PlayerDataRoot, LaysOutAFreshFolderAndFindsItAgainAtTheNextStart) {
    const TestFolder folder;
    std::string root_id, device_id;
    {
        DataFolderGame game(folder);
        // Failing without a message is how a first start, where nothing has been chosen yet,
        // differs from a start where something is wrong.
        EXPECT_FALSE(game.data_root.resolve());
        EXPECT_EQ(game.data_root.error_message(), "");
        // The folder isn't quite empty, but a hidden entry must not keep it from being taken as a
        // new one. The slash at the end of the chosen path is deliberate as well.
        game.files().make_folder(folder / "sync/.marker");
        ASSERT_TRUE(game.data_root.select_new_root(folder / "sync/")) << game.data_root.error_message();
        EXPECT_EQ(game.messages, Names{"Data folder ready."});
        EXPECT_EQ(game.files().list(folder / "sync"), (Names{"README.txt", "backups", "identity-backups",
                                                             "kelpmoor_data.json", "player", "social"}));
        EXPECT_EQ(game.files().list(folder / "sync/backups"), (Names{"conflicts", "migrations", "saves"}));
        EXPECT_EQ(game.read(folder / "sync/README.txt").size(), 373u);
        root_id = game.data_root.root_id();
        device_id = game.data_root.device_id();
        EXPECT_TRUE(Text::is_hex(root_id, 32) && Text::is_hex(device_id, 32));
    }
    // The first game is gone by now, so the ids and the mode can only come from what it left on
    // disk.
    DataFolderGame game(folder);
    ASSERT_TRUE(game.data_root.resolve());
    EXPECT_EQ(game.data_root.mode(), Mode::SELECTED_FOLDER);
    EXPECT_EQ(game.data_root.root_id(), root_id);
    EXPECT_EQ(game.data_root.device_id(), device_id);
    EXPECT_EQ(game.data_root.path_for("host_bans"), folder / "sync/social/host_bans.json");
    EXPECT_EQ(game.data_root.path_for("no_store"), "");
}

TEST(PlayerDataRoot, ResolvesCommandLineThenEnvironmentThenPointer) {
    const TestFolder folder;
    const std::string a = folder / "a", b = folder / "b";
    make_root(Files(), a);
    make_root(Files(), b);
    Files().make_folder(folder / "private");
    const std::string relative = "KELPMOOR_DATA_DIR must be an absolute path.";
    struct Case {
        Names arguments;
        std::map<std::string, std::string> environment;
        Mode mode;
        std::string root, error;
    };
    const std::string variable = "KELPMOOR_DATA_DIR";
    // The first --data-dir with a value after it beats the environment. An empty "--data-dir="
    // ends the search, although a good argument follows, and a --data-dir at the very end has no
    // value, so the environment decides. A variable that is set but empty still counts as an
    // override, and then fails because its path isn't absolute.
    for (const Case& c : {Case{{"--data-dir=" + a}, {{variable, b}}, Mode::COMMAND_LINE_OVERRIDE, a, ""},
                          Case{{"x", "--data-dir", a}, {}, Mode::COMMAND_LINE_OVERRIDE, a, ""},
                          Case{{"--data-dir=", "--data-dir", a}, {}, Mode::UNRESOLVED, "", ""},
                          Case{{"--data-dir"}, {{variable, b}}, Mode::ENVIRONMENT_OVERRIDE, b, ""},
                          Case{{}, {{variable, "a"}}, Mode::ENVIRONMENT_OVERRIDE, "", relative},
                          Case{{}, {{variable, ""}}, Mode::ENVIRONMENT_OVERRIDE, "", relative}}) {
        DataFolderGame game(folder, c.arguments, c.environment);
        EXPECT_EQ(game.data_root.resolve(), !c.root.empty());
        EXPECT_EQ(game.data_root.mode(), c.mode);
        EXPECT_EQ(game.data_root.root_path(), c.root);
        EXPECT_EQ(game.data_root.error_message(), c.error);
        // Here no override is in force, so the refusals below don't apply. They do apply where the
        // override itself failed: a bad variable still locks the choice of folder.
        if (c.mode == Mode::UNRESOLVED) continue;
        EXPECT_FALSE(game.data_root.select_new_root(folder / "c"));
        EXPECT_FALSE(game.data_root.use_existing_root(b));
        EXPECT_EQ(game.data_root.error_message(), "The data folder is controlled by a process override.");
    }
}

TEST(PlayerDataRoot, TellsWhatIsWrongWithThePointerOrItsFolder) {
    const std::string malformed = "The Kelpmoor data-folder manifest is malformed.";
    const std::string good_pointer = "(good)", unavailable = "The selected data folder is unavailable.";
    const std::string unreadable = "The data-folder pointer could not be read.";
    struct Case {
        const char* what;
        std::string pointer, backup, manifest, error;
    };
    const TestFolder folder;
    const std::string root = folder / "data", good = pointer(root, ID);
    // A backup replaces a pointer that is missing or can't be parsed, but not one of another
    // version, which is readable and must be reported. An empty expected id matches any manifest.
    // The application name is compared with its case. The pointer behind 65536 spaces would be
    // valid JSON and is refused for its length.
    for (const Case& c : {
             Case{"good", good, "", manifest(), ""},
             Case{"rubbish beside a good backup", "rubbish", good, manifest(), ""},
             Case{"only a backup, as after a crash", "", good, manifest(), ""},
             Case{"another version, whatever the backup", pointer(root, ID, 2), good, manifest(),
                  "The data-folder pointer uses an unsupported version."},
             Case{"no path", pointer("", ID), "", manifest(), "The data-folder pointer is incomplete."},
             Case{"any id will do", pointer(root, ""), "", manifest(), ""},
             Case{"another data set", pointer(root, std::string(32, 'a')), "", manifest(),
                  "The selected data folder does not match this device pointer."},
             Case{"no manifest", good, "", "", "The selected folder is not a Kelpmoor data folder."},
             Case{"another program", good, "", manifest("Kelpmoor"), malformed},
             Case{"a short id", good, "", manifest("kelpmoor", ID.substr(1)), malformed},
             Case{"a version in words", good, "", manifest("kelpmoor", ID, "1"), malformed},
             Case{"a missing folder", pointer(folder / "gone", ID), "", manifest(), unavailable},
             Case{"a pointer of 64 KiB", std::string(65536, ' ') + good, "", manifest(), unreadable},
             Case{"rubbish", "rubbish", "", manifest(), unreadable},
             Case{"cut off, twice", good.substr(0, 60), "{", manifest(), unreadable},
         }) {
        const Files files;
        // The cases share one temporary folder, so what the last one left must go, or an old
        // backup could rescue a pointer that is meant to fail.
        files.remove(root);
        files.remove(folder / "private");
        files.make_folder(folder / "private");
        if (!c.manifest.empty())
            make_root(files, root, c.manifest);
        else
            files.make_folder(root);
        if (!c.pointer.empty()) files.write(folder / "private/data_root_bootstrap.json", c.pointer);
        if (!c.backup.empty()) files.write(folder / "private/data_root_bootstrap.json.backup", c.backup);

        DataFolderGame game(folder);
        EXPECT_EQ(game.data_root.resolve(), c.error.empty()) << c.what;
        EXPECT_EQ(game.data_root.error_message(), c.error) << c.what;
        // The device id is taken even from a pointer that is then refused for its version, its
        // path or its folder. It is lost only when neither pointer nor backup could be read.
        EXPECT_EQ(game.data_root.device_id() == "abcdefghijklmnopqrstuvwxyz012345", c.error != unreadable)
            << c.what;
        // Resolving leaves the private folder as it was. With just a backup there the count is 0 +
        // 1, so the pointer isn't written anew from it, and no damaged file is put aside yet.
        EXPECT_EQ(game.files().list(folder / "private").size(),
                  size_t(!c.pointer.empty()) + !c.backup.empty())
            << c.what;
    }
}

// Nobody begins a new life while his old one still lies somewhere.
TEST(PlayerDataRoot, TellsWhereDataLiesThatItCannotOpen) {
    const TestFolder folder;
    const std::string elsewhere = folder / "data", usual = folder / "private/portable-data";
    const std::string whole = pointer(elsewhere, ID), away = folder / "away";
    // Data also lies in the usual place, so it can be named when the pointer no longer tells a
    // path.
    make_root(Files(), usual);
    make_root(Files(), elsewhere);
    struct Case {
        const char* what;
        std::string pointer, missing_path;
    };
    // As long as the whole path can still be found in the damaged text, that path is reported. Cut
    // five characters into the path, or with nothing but zeros, the pointer gives none, and the
    // usual folder is named instead.
    for (const Case& c : {Case{"its folder is gone", pointer(away, ID), away},
                          Case{"without its end", whole.substr(0, whole.size() - 3), elsewhere},
                          Case{"cut off in the path", whole.substr(0, whole.find(elsewhere) + 5), usual},
                          Case{"a newer game's", pointer(elsewhere, ID, 2), elsewhere},
                          Case{"zeros", std::string(200, '\0'), usual}}) {
        DataFolderGame game(folder);
        game.files().write(folder / "private/data_root_bootstrap.json", c.pointer);
        EXPECT_FALSE(game.data_root.resolve()) << c.what;
        EXPECT_NE(game.data_root.error_message(), "") << c.what;
        EXPECT_EQ(game.data_root.missing_path(), c.missing_path) << c.what;
    }
    // Once the player has chosen, the damaged pointer is still kept.
    DataFolderGame game(folder);
    // The pointer on disk is still that of the last case, 200 zero bytes, and the checks below
    // count on it.
    EXPECT_FALSE(game.data_root.resolve());
    ASSERT_TRUE(game.data_root.select_new_root("", true));
    EXPECT_EQ(game.data_root.missing_path(), "");
    const Names names = game.files().list(folder / "private");
    // The names come sorted, so the kept copy of the damaged pointer stands at index 1, between
    // data_root_bootstrap.json and portable-data.
    ASSERT_EQ(names.size(), 3u); // with the pointer and the data
    EXPECT_EQ(game.read(folder / "private" / names[1]), std::string(200, '\0'));
    EXPECT_TRUE(DataFolderGame(folder).data_root.resolve());
}

TEST(PlayerDataRoot, TakesAFolderAgainWhoseManifestIsDamaged) {
    // None of these texts holds the id the folder was given, as manifest() uses the fixed ID. When
    // the id is the same afterwards, it can't have come from the manifest.
    for (const std::string& damaged : {std::string(), std::string("{"), manifest().substr(0, 40),
                                       std::string("{}"), manifest("kelpmoor", "short")}) {
        const TestFolder folder;
        std::string id;
        {
            DataFolderGame game(folder);
            ASSERT_TRUE(game.data_root.select_new_root(folder / "data"));
            id = game.data_root.root_id();
            game.files().write(game.data_root.path_for("player_save"), "precious");
            game.files().write(folder / "data/kelpmoor_data.json", damaged);
        }
        DataFolderGame game(folder);
        EXPECT_FALSE(game.data_root.resolve());
        EXPECT_EQ(game.data_root.missing_path(), folder / "data");
        EXPECT_TRUE(game.data_root.select_new_root(folder / "data")) << game.data_root.error_message();
        EXPECT_EQ(game.data_root.root_id(), id); // other devices know the folder by it
        EXPECT_EQ(game.read(game.data_root.path_for("player_save")), "precious");
        const Names names = game.files().list(folder / "data");
        // The six entries of a fresh folder and the damaged manifest, which is kept under a name
        // that sorts right after kelpmoor_data.json and so stands at index 4.
        ASSERT_EQ(names.size(), 7u);
        EXPECT_EQ(game.read(folder / "data" / names[4]), damaged);
        EXPECT_TRUE(DataFolderGame(folder).data_root.resolve());

        game.files().remove(folder / "data/kelpmoor_data.json"); // and when nothing of it is left
        EXPECT_FALSE(DataFolderGame(folder).data_root.resolve());
        EXPECT_TRUE(game.data_root.select_new_root(folder / "data"));
    }
}

TEST(PlayerDataRoot, OpensTheKnownFolderOnAFullDiskButChoosesNoneThere) {
    const TestFolder folder;
    ASSERT_TRUE(DataFolderGame(folder).data_root.select_new_root(folder / "data"));
    DataFolderGame game(folder);
    // Fails each write and lets the other steps through, as a full disk would. Resolving must
    // therefore not depend on a write that succeeds.
    game.files().fails = [](Files::Step step, const Files::Path&) { return step == Files::Step::WRITE; };
    EXPECT_TRUE(game.data_root.resolve()) << game.data_root.error_message();
    // Even the folder already in use is refused here, because choosing a folder, unlike opening
    // the known one, needs to write.
    for (const char* chosen : {"data", "other"}) {
        EXPECT_FALSE(game.data_root.select_new_root(folder / chosen));
        EXPECT_EQ(game.data_root.error_message(), "The Kelpmoor data folder is unavailable or unwritable.");
    }
}

TEST(PlayerDataRoot, RefusesAFolderThatThePointerCannotName) {
    const TestFolder folder;
    DataFolderGame game(folder);
    // The byte 0xFC alone isn't valid UTF-8, so the path can't be put into a JSON pointer. The
    // escape ends before the s because that is no hex digit; a letter from a to f there would
    // become part of it.
    const std::string odd = folder / "m\xfcsli";
    ASSERT_TRUE(game.data_root.select_new_root(folder / "data"));
    EXPECT_FALSE(game.data_root.select_new_root(odd));
    EXPECT_EQ(game.data_root.error_message(), PlayerDataRoot::UNWRITABLE_NAME);
    EXPECT_FALSE(game.data_root.use_existing_root(odd));
    EXPECT_EQ(PortableDataMigration::migrate_active_to(game.data_root, odd + "/new").message,
              PlayerDataRoot::UNWRITABLE_NAME);
    // The refusal must come before anything is created: there is no odd folder on disk, and the
    // earlier choice stays in force.
    EXPECT_EQ(game.files().list(folder.path()), (Names{"data", "private"}));
    EXPECT_EQ(game.data_root.root_path(), folder / "data");
}

TEST(PlayerDataRoot, TellsTwoRunningGamesOfEachOther) {
    const TestFolder folder;
    DataFolderGame first(folder);
    std::vector<bool> told;
    // Collects the changes in order. A repeated report of the same state would show up as an extra
    // entry in the comparisons below.
    first.data_root.open_elsewhere_changed.connect([&](bool is_open) { told.push_back(is_open); });
    ASSERT_TRUE(first.data_root.select_new_root(folder / "data"));
    first.run(2);
    EXPECT_TRUE(told.empty());
    {
        DataFolderGame second(folder);
        ASSERT_TRUE(second.data_root.resolve());
        second.step();
        EXPECT_FALSE(second.data_root.is_open_elsewhere()); // the first could be one that ends just now
        second.run(1.1);
        EXPECT_TRUE(second.data_root.is_open_elsewhere());
        first.run(1.1);
        EXPECT_EQ(told, std::vector<bool>{true});
        // Leaving the shared folder must end the warning in both games, and coming back must start
        // it again. Each side needs some running time to notice, hence the runs after each change.
        ASSERT_TRUE(second.data_root.select_new_root(folder / "other"));
        first.run(1.1);
        second.run(1.1);
        EXPECT_FALSE(first.data_root.is_open_elsewhere() || second.data_root.is_open_elsewhere());
        ASSERT_TRUE(second.data_root.select_new_root(folder / "data"));
        first.run(1.1);
    }
    // The second game has ended with its block, without choosing another folder first, and the
    // first must notice that too.
    first.run(1.1);
    EXPECT_EQ(told, (std::vector<bool>{true, false, true, false}));
}

TEST(PlayerDataRoot, TakesOnlyFoldersThatAreEmptyOrHoldData) {
    const TestFolder folder;
    DataFolderGame game(folder);
    const Files& files = game.files();
    make_root(files, folder / "data");
    make_root(files, folder / "broken", manifest("kelpmoor", ID, 2));
    files.make_folder(folder / "full/of/photos");
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    // The content folder beside the program may be a link, and canonical follows it, so the parent
    // is the real project folder.
    const std::string project = std::filesystem::canonical(program + "/content").parent_path();
    // The path with /x/.. shows that paths are brought into normal form before they are compared
    // with the project folder. A manifest of version 2 counts as malformed, not as absent.
    for (const auto& [path, error] : std::map<std::string, std::string>{
             {"", "Choose an absolute filesystem folder."},
             {"relative", "Choose an absolute filesystem folder."},
             {"C:/Games",
              "Choose an absolute filesystem folder."}, // no drives here: it would be a folder named "C:"
             {project + "/x/..", "The project folder cannot be used as the player data folder."},
             {folder / "broken", "The selected folder has a malformed Kelpmoor manifest."},
             {folder / "full", "Choose an empty folder or an existing Kelpmoor data folder."},
             {"/proc/no", "The selected data folder is unavailable."}}) {
        EXPECT_FALSE(game.data_root.select_new_root(path));
        EXPECT_EQ(game.data_root.error_message(), error) << path;
        EXPECT_EQ(game.messages.back(), error);
    }
    // Using an existing root never lays one out: a folder that isn't there is an error here, while
    // select_new_root would create it.
    EXPECT_FALSE(game.data_root.use_existing_root(folder / "new"));
    EXPECT_EQ(game.data_root.error_message(), "The selected folder is not a Kelpmoor data folder.");
    EXPECT_EQ(game.data_root.root_path(), "");

    EXPECT_TRUE(game.data_root.select_new_root(folder / "data"));
    EXPECT_EQ(game.data_root.root_id(), ID);
    EXPECT_EQ(files.list(folder / "data"), Names{"kelpmoor_data.json"}); // adopted as it is
    EXPECT_EQ(game.data_root.storage_mode_text(), "Selected folder");
    // With true as the second argument the path isn't looked at, not even to refuse it for being
    // relative, and the data goes into the private folder.
    EXPECT_TRUE(game.data_root.select_new_root("ignored", true));
    EXPECT_EQ(game.data_root.root_path(), folder / "private/portable-data");
    EXPECT_EQ(game.data_root.storage_mode_text(), "App data");
    EXPECT_TRUE(DataFolderGame(folder).data_root.resolve());
}

TEST(PlayerDataRoot, StoresStillHaveAPlaceForConflictCopiesWhenThePointerCannotBeWritten) {
    const TestFolder folder;
    DataFolderGame game(folder);
    make_root(game.files(), folder / "other");
    ASSERT_TRUE(game.data_root.select_new_root(folder / "data"));
    // Pointers are written to a .tmp name first. Failing just that file lets the rest of the
    // selection work and stops it at the point where it would be remembered.
    game.files().fails = [](Files::Step, const Files::Path& path) {
        return path.filename() == "data_root_bootstrap.json.tmp";
    };
    EXPECT_FALSE(game.data_root.use_existing_root(folder / "other"));
    EXPECT_EQ(game.data_root.error_message(),
              format("The data-folder pointer could not be saved.\nKelpmoor must be able to write in %s.",
                     (folder / "private").string()));
    // No root is active now, but stores may still have to put a conflict copy somewhere, so the
    // directory of the last good root stays in use until another one is selected.
    EXPECT_EQ(game.data_root.root_path(), "");
    EXPECT_EQ(game.data_root.conflict_directory(), folder / "data/backups/conflicts");
    game.files().fails = nullptr;
    EXPECT_TRUE(game.data_root.use_existing_root(folder / "other"));
    EXPECT_EQ(game.data_root.conflict_directory(), folder / "other/backups/conflicts");
}

TEST(PlayerDataRoot, NeverHalfSelectsAFolder) {
    const TestFolder folder;
    DataFolderGame game(folder);
    bool selected = false;
    // Puts back the same start for each round. The old folder isn't removed, so from the second
    // round on it is adopted again, while the pointer to it is written afresh. The lambda must
    // return nothing, because ASSERT_TRUE leaves it with a plain return.
    const auto prepare = [&] {
        game.files().remove(folder / "new");
        game.files().remove(folder / "private");
        ASSERT_TRUE(game.data_root.select_new_root(folder / "old"));
    };
    const auto work = [&] { selected = game.data_root.select_new_root(folder / "new"); };
    // After a failure at any step the running game must be on exactly one of the two folders, in
    // line with the result it returned, and a new start must resolve to that same one. Memory and
    // pointer may not disagree.
    fail_each_step(game.files(), prepare, work, [&](int step) {
        EXPECT_EQ(game.data_root.root_path(), folder / (selected ? "new" : "old")) << "step " << step;
        DataFolderGame next(folder);
        EXPECT_TRUE(next.data_root.resolve()) << "step " << step << ": " << next.data_root.error_message();
        EXPECT_EQ(next.data_root.root_path(), game.data_root.root_path()) << "step " << step;
    });
    // The last round must get through, or the loop would have shown failures alone.
    EXPECT_TRUE(selected);
}

// An impatient player starts the game twice, for the first time in his life.
TEST(PlayerDataRoot, TwoFirstStartsAtOnceAgreeOnOneFolder) {
    for (int attempt = 0; attempt < 50; ++attempt) {
        const TestFolder folder;
        DataFolderGame first(folder), second(folder);
        std::vector<pid_t> children;
        for (DataFolderGame* game : {&first, &second}) {
            // Each process gets its own seed, repeatable from run to run: attempt 3 gives 7 to the
            // first game and 6 to the second.
            Random random(uint64_t(2 * attempt + (game == &first)));
            // The hook serves as a delay of up to 300 microseconds per step and returns false, so
            // no step fails. This shifts the two processes against each other in a new way at each
            // attempt. The lambda is mutable because drawing a number changes its copy of the
            // generator.
            game->files().fails = [random](Files::Step, const Files::Path&) mutable {
                ::usleep(useconds_t(random.integer(0, 300))); // a slow disk
                return false;
            };
            children.push_back(::fork());
            // The child must leave here with _exit, which runs no destructors. Otherwise it would
            // go on with the loop, or clean up objects that the parent still uses.
            if (children.back() == 0) ::_exit(game->data_root.select_new_root("", true) ? 0 : 1);
        }
        for (const pid_t child : children) {
            int status = 0;
            ::waitpid(child, &status, 0);
            // A status of 0 means a normal end with exit code 0, so a child killed by a signal
            // fails this too.
            EXPECT_EQ(status, 0) << "attempt " << attempt;
        }
        // The parent's game knows nothing of what the children did and reads it from disk.
        // Resolving compares the pointer's id with the manifest's, so it would fail if one process
        // had left its pointer beside the other's manifest.
        EXPECT_TRUE(first.data_root.resolve())
            << "attempt " << attempt << ": " << first.data_root.error_message();
    }
}

TEST(PlayerDataRoot, ReportsConflictsAndTheCopiesOfASynchronisationTool) {
    const TestFolder folder;
    DataFolderGame game(folder);
    ASSERT_TRUE(game.data_root.select_new_root(folder / "data"));
    game.messages.clear();
    // Listeners must hear of the conflict before the message appears, which is why no message may
    // be there yet when this runs.
    game.data_root.conflict_detected.connect(
        [&](const std::string&, const std::string&) { EXPECT_TRUE(game.messages.empty()); });
    game.data_root.report_conflict("Changed.", "/copy");
    EXPECT_EQ(game.conflicts, Names{"/copy"});
    EXPECT_EQ(game.messages, Names{"Changed."});
    EXPECT_EQ(game.data_root.error_message(), "Changed.");

    // The file name alone gives a copy away, as the files are empty. One lies in player and one in
    // social, so both folders have to be searched.
    for (const char* copy : {"data/player/save.sync-conflict-1.json", "data/social/bans.syncthing.json"}) {
        game.messages.clear();
        game.files().write(folder / copy, "");
        EXPECT_TRUE(game.data_root.use_existing_root(folder / "data"));
        EXPECT_EQ(game.messages, Names{"Syncthing conflict copies were found. Review the data folder."});
        game.files().remove(folder / copy);
    }
}

TEST(PlayerDataRoot, BringsPathsOfEverySystemIntoOneForm) {
    // This works on the text alone. A ".." can't climb above the root but is kept at the start of
    // a relative path, and a bare drive keeps its slash, since "C:" without it would mean
    // something else.
    for (const auto& [path, normal] :
         std::map<std::string, std::string>{{"C:\\Games\\KELPMOOR\\", "C:/Games/KELPMOOR"},
                                            {"/home/a/../b//c/", "/home/b/c"},
                                            {"/", "/"},
                                            {"/..", "/"},
                                            {"C:\\", "C:/"},
                                            {"a/./b", "a/b"},
                                            {"../a/../b", "../b"},
                                            {"", ""}})
        EXPECT_EQ(PlayerDataRoot::normal_path(path), normal) << path;

    // The arguments are the candidate, the project folder, the installation folder and whether
    // case is ignored. Whole path parts are compared, so /opt/gamedata isn't inside /opt/game. The
    // project is looked at before the installation, which decides the third case, where both
    // contain the path. A project folder of "/" doesn't forbid the entire disk, and relative paths
    // match nothing.
    const auto classify = PlayerDataRoot::classify_candidate_path;
    EXPECT_EQ(classify("/opt/game/data", "", "/opt/game", false), PathClass::INSTALLATION);
    EXPECT_EQ(classify("/opt/gamedata", "/opt/game", "/opt/game", false), PathClass::ALLOWED);
    EXPECT_EQ(classify(" /opt/game/ ", "/opt/game", "/opt", false), PathClass::SOURCE_PROJECT);
    EXPECT_EQ(classify("/anything", "/", "C:/", false), PathClass::ALLOWED);
    EXPECT_EQ(classify("C:/Games/Data", "", "c:/games", true), PathClass::INSTALLATION);
    EXPECT_EQ(classify("C:/Games/Data", "", "c:/games", false), PathClass::ALLOWED);
    EXPECT_EQ(classify("data", "data", "data", false), PathClass::ALLOWED);
}

} // namespace
