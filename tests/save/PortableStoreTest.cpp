/*
 * Exercises the loading and saving that a store inherits, by way of one that keeps just a list of
 * names. Asking for the names loads the file once, adding one saves the whole list, and a refused
 * save takes the name back. Further games over the same folder play the next start or another
 * machine, and what they read is compared with what the first one holds.
 */
#include "game/save/PortableStore.h"

#include "tests/network/StoreGame.h"
#include "tests/system/FailingSteps.h"

namespace {

// The smallest store: a list of names, read when it is first asked for.
class NameStore : public PortableStore {
public:
    const List& names() {
        if (const std::optional<Dictionary> file = load_once()) {
            if (const List* names = (*file)["records"].to_list()) _names = *names;
            accept_file();
        }
        return _names;
    }
    bool add(const std::string& name) {
        // Asking for the names also loads the file, which must happen before the new one is added,
        // or loading would overwrite it.
        List before = names();
        _names.push_back(name);
        return save_or_restore(_names, std::move(before));
    }

private:
    Value content() const override { return Dictionary{{"format_version", 1}, {"records", _names}}; }

    List _names;
};

struct NameGame : StoreGame<NameStore> {
    explicit NameGame(const TestFolder& folder) : StoreGame(folder, "known_players") {}
};

TEST(PortableStore, FindsTheOldOrTheNewStateWhicheverStepOfSavingFails) {
    const TestFolder folder;
    NameGame game(folder);
    ASSERT_TRUE(game.store.add("Ada"));
    List names = game.store.names();
    // Nothing is put back between the attempts, so a success adds another Ben. Memory and disk
    // merely have to agree after each step.
    const int steps = fail_each_step(
        game.files(), [] {}, [&] { game.store.add("Ben"); },
        [&](int step) {
            names = game.store.names();
            NameGame next(folder);
            EXPECT_EQ(next.store.names(), names) << "step " << step;
        });
    EXPECT_GE(steps, 8);
    EXPECT_GE(names.size(), 2u);

    List found;
    end_at_each_step(
        game.files(), [] {}, [&] { game.store.add("Cleo"); },
        [&](int step) {
            found = NameGame(folder).store.names();
            List with_cleo = names;
            with_cleo.push_back("Cleo");
            EXPECT_TRUE(found == names || found == with_cleo) << "step " << step;
            // Puts the list without Cleo back, or the next attempt would start from a file that
            // may have her already.
            game.files().replace(game.path, Json::write(Dictionary{{"format_version", 1}, {"records", names}},
                                                        Json::Keys::SORTED));
        });
    EXPECT_EQ(found.size(), names.size() + 1);
}

TEST(PortableStore, NeverOverwritesWhatItCouldNotUse) {
    const std::string good = R"({"format_version": 1.0, "records": ["Ada"]})";
    struct Case {
        const char* what;
        std::string file;
        bool is_read;
        size_t conflict_copies;
    };
    // Text that isn't one JSON object gets a conflict copy; an object whose version doesn't fit
    // gets none. The first 30 characters of the good file end inside its second key, at "recor".
    // The four bytes need their length given, since they begin with a zero.
    for (const Case& c : {Case{"a good file", good, true, 0}, Case{"cut off", good.substr(0, 30), false, 1},
                          Case{"doubled", good + good, false, 1}, Case{"a list", "[1, 2]", false, 1},
                          Case{"very deep", std::string(1000, '[') + std::string(1000, ']'), false, 1},
                          Case{"a newer version", R"({"format_version": 2, "records": ["Ada"]})", false, 0},
                          Case{"no version", R"({"records": ["Ada"]})", false, 0},
                          Case{"a version in words", R"({"format_version": "1"})", false, 0},
                          Case{"bytes", std::string("\0\xff\xfe{", 4), false, 1}}) {
        const TestFolder folder;
        NameGame game(folder);
        game.files().write(game.path, c.file);
        EXPECT_EQ(game.store.names(), c.is_read ? List{"Ada"} : List{}) << c.what;
        EXPECT_EQ(game.store.add("Ben"), c.is_read) << c.what;
        EXPECT_EQ(game.store.names(), c.is_read ? (List{"Ada", "Ben"}) : List{}) << c.what;
        EXPECT_EQ(game.read(game.path) == c.file, !c.is_read) << c.what;
        EXPECT_EQ(game.conflicts.size(), c.conflict_copies) << c.what;
    }
}

TEST(PortableStore, KeepsABackupThatItCannotBringBack) {
    const TestFolder folder;
    {
        NameGame game(folder);
        game.store.add("Ada");
        game.files().move(game.path, Files::backup_of(game.path)); // as a crash may leave it
    }
    {
        NameGame game(folder);
        game.files().fails = [](Files::Step step, const Files::Path&) { return step == Files::Step::RENAME; };
        EXPECT_TRUE(game.store.names().empty());
        game.files().fails = nullptr;
        // Renaming works again, but the earlier failure must still count. Saving now would put a
        // list with just Ben in front of the backup that holds Ada.
        EXPECT_FALSE(game.store.add("Ben"));
    }
    EXPECT_EQ(NameGame(folder).store.names(), List{"Ada"});
}

TEST(PortableStore, TwoMachinesWithOneFolderNeverLoseAName) {
    const TestFolder folder;
    NameGame first(folder), second(folder);
    ASSERT_TRUE(first.store.add("Ada"));
    // The second store loads here for the first time, so it knows Ada before it adds Ben. The
    // first one still knows the file with Ada alone, so its next save must become a conflict copy
    // with its complete list.
    EXPECT_EQ(second.store.names(), List{"Ada"}); // in turn
    ASSERT_TRUE(second.store.add("Ben"));

    EXPECT_FALSE(first.store.add("Cleo")); // at once
    ASSERT_EQ(first.conflicts.size(), 1u);
    EXPECT_TRUE(first.conflicts[0].starts_with(first.data_root.conflict_directory()));
    EXPECT_EQ(Json::parse(first.read(first.conflicts[0])),
              Value(Dictionary{{"format_version", 1}, {"records", List{"Ada", "Cleo"}}}));
    EXPECT_EQ(NameGame(folder).store.names(), (List{"Ada", "Ben"}));
}

} // namespace
