/*
 * Checks how the player's look is loaded from its file, mended, rescued from a backup and saved
 * again. Each game here builds its own store over a test folder, so two games on one folder stand
 * for two starts or two devices. A store that finds the file changed by someone else refuses to
 * save and reports a conflict.
 */
#include "game/progression/PlayerAppearanceStore.h"

#include "engine/core/Json.h"
#include "tests/network/DataFolderGame.h"
#include "tests/system/FailingSteps.h"
#include "tests/TestContent.h"

namespace {

struct AppearanceGame : DataFolderGame {
    PlayerAppearanceStore& store;
    std::string path, backup;

    explicit AppearanceGame(const TestFolder& folder)
        : DataFolderGame(folder), store(root().add_new<PlayerAppearanceStore>("PlayerAppearanceStore")) {
        // A root is chosen only when none can be resolved yet, as a second game may be started on
        // a folder that is already in use.
        if (!data_root.resolve()) data_root.select_new_root(folder / "data");
        path = data_root.path_for("player_appearance");
        backup = Files::backup_of(path);
        store.configure_storage(path, data_root);
    }
    // Names in the file's folder besides the file itself.
    std::vector<std::string> siblings() {
        // Backups and files put aside are counted here, so a test can tell whether loading left
        // something next to the main file.
        std::vector<std::string> names = files().list(Files::Path(path).parent_path());
        std::erase(names, "player_appearance.json");
        return names;
    }
};

Dictionary look(std::string_view tail) {
    // Differs from the default in the tail only, so the tests can tell looks apart by that one
    // word.
    Dictionary look =
        game_content().get<CharacterCustomizationCatalog>("characters/options")->default_snapshot();
    look.set("tail", tail);
    return look;
}

// The version is a Value and not a number, so that cases can also write 1.5 or the text "1".
std::string file_of(const Value& version, const Value& appearance) {
    return Json::write(Dictionary{{"format_version", version}, {"appearance", appearance}});
}

TEST(PlayerAppearanceStore, ShowsTheSameAnimalAtTheNextStart) {
    const TestFolder folder;
    AppearanceGame game(folder);
    EXPECT_TRUE(game.store.load_preferences());
    EXPECT_EQ(game.store.get_snapshot(), look("none"));
    Dictionary incomplete = look("fox");
    // A snapshot has to be complete: without its scale it is refused, and no file is created.
    incomplete.erase("scale");
    EXPECT_FALSE(game.store.save_snapshot(incomplete));
    EXPECT_FALSE(game.files().exists(game.path));

    EXPECT_TRUE(game.store.save_snapshot(look("fox")));
    AppearanceGame next(folder);
    EXPECT_TRUE(next.store.load_preferences());
    EXPECT_EQ(next.store.get_snapshot(), look("fox"));

    EXPECT_TRUE(next.store.save_snapshot(look("cat"))); // on another device, as it were
    // This store last saw the fox it wrote itself, but the file now holds the cat. It must not
    // overwrite that, so gator is refused, fox stays in memory and one conflict is noted.
    EXPECT_FALSE(game.store.save_snapshot(look("gator")));
    EXPECT_EQ(game.store.get_snapshot(), look("fox"));
    EXPECT_EQ(game.conflicts.size(), 1u);
}

TEST(PlayerAppearanceStore, MakesTheBestOfEveryFile) {
    // One bad value doesn't cost the whole look. The scale 2.0 comes back as 1.5, the unknown ears
    // and species fall back to the defaults, and the fox tail is kept.
    Dictionary odd = look("fox");
    odd.set("scale", 2.0);
    odd.set("ears", "wheels");
    odd.set("species", "default");
    Dictionary mended = look("fox");
    mended.set("scale", 1.5);
    const std::string good = file_of(1, look("cat"));
    struct Case {
        const char* what;
        std::string file;
        bool has_backup;
        bool is_loaded;
        Dictionary look;
        bool can_save;
        // The siblings are counted after loading and before the save, the conflicts after both.
        size_t siblings, conflicts;
    };
    for (const Case& c : {
             // A file of version 2 is left alone even though a backup exists: the default look is
             // used and saving is refused. Damaged files do give way to the backup, and one
             // sibling remains. When there was nothing but the backup, no sibling is left, since
             // it has taken the place of the file.
             Case{"a good file", good, false, true, look("cat"), true, 0, 0},
             Case{"a half version", file_of(1.5, look("cat")), false, true, look("cat"), true, 0, 0},
             Case{"an odd look", file_of(1, odd), false, true, mended, true, 0, 0},
             Case{"a newer game's", file_of(2, look("cat")), true, false, look("none"), false, 1, 0},
             Case{"cut off", good.substr(0, 40), false, false, look("none"), false, 0, 1},
             Case{"cut off, with a backup", good.substr(0, 40), true, true, look("bear"), true, 1, 0},
             Case{"no version", file_of("1", look("cat")), true, true, look("bear"), true, 1, 0},
             Case{"version 0", file_of(0, look("cat")), true, true, look("bear"), true, 1, 0},
             Case{"no look", file_of(1, "cat"), true, true, look("bear"), true, 1, 0},
             Case{"only a backup", "", true, true, look("bear"), true, 0, 0},
         }) {
        const TestFolder folder;
        AppearanceGame game(folder);
        if (!c.file.empty()) game.files().write(game.path, c.file);
        if (c.has_backup) game.files().write(game.backup, file_of(1, look("bear")));
        EXPECT_EQ(game.store.load_preferences(), c.is_loaded) << c.what;
        EXPECT_EQ(game.store.get_snapshot(), c.look) << c.what;
        EXPECT_EQ(game.siblings().size(), c.siblings) << c.what;
        EXPECT_EQ(game.store.save_snapshot(look("gator")), c.can_save) << c.what;
        // Works in both directions: a refused save leaves the file as it was byte for byte, and an
        // accepted one has to change it.
        EXPECT_EQ(game.read(game.path) == c.file, !c.can_save) << c.what;
        EXPECT_EQ(game.conflicts.size(), c.conflicts) << c.what;
    }
}

TEST(PlayerAppearanceStore, LosesNoFileWhicheverStepOfItsRescueFails) {
    const TestFolder folder;
    AppearanceGame game(folder);
    const std::string broken = "{\"format_version\": 1, ", good = file_of(1, look("bear"));
    fail_each_step(
        game.files(),
        [&] {
            // The folder is emptied before each run, or files kept by an earlier run could hide a
            // loss in this one.
            game.files().remove(Files::Path(game.path).parent_path());
            game.files().make_folder(Files::Path(game.path).parent_path());
            game.files().write(game.path, broken);
            game.files().write(game.backup, good);
        },
        [&] { game.store.load_preferences(); },
        [&](int step) {
            // Collects contents and not names, because the rescue may move either file. Both texts
            // must still be somewhere in the folder.
            std::set<std::string> kept{game.read(game.path)};
            for (const std::string& name : game.siblings())
                kept.insert(game.read((Files::Path(game.path).parent_path() / name).string()));
            EXPECT_TRUE(kept.contains(broken) && kept.contains(good)) << "step " << step;
        });
}

} // namespace
