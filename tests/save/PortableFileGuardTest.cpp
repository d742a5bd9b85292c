/*
 * Writes files through the guard while the disk may hold something else than the store expects,
 * and checks which content survives. The caller passes the hash of the content it last knew. When
 * the disk agrees, the file is replaced and the result carries the new hash; otherwise the file
 * stays and the new bytes go to a conflict folder. Two tests use the callback for single file
 * steps to act in the middle of a write.
 */
#include "game/save/PortableFileGuard.h"

#include "engine/crypto/Crypto.h"
#include "tests/system/FailingSteps.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

namespace {

const std::string DEVICE_ID = "0123456789abcdef0123456789abcdef";

TEST(PortableFileGuard, ReplacesOnlyTheFileThatItsStoreKnows) {
    struct Case {
        const char* what;
        std::optional<std::string> on_disk;
        std::string expected_hash;
        bool writes;
    };
    const std::string other_hash = Crypto::sha256("other");
    // An empty hash means that the store knows no content, which fits a missing file and an empty
    // one but not rubbish. A file one byte over the limit can't be read, and must not pass for a
    // missing one.
    for (const Case& c :
         {Case{"a first write", std::nullopt, "", true},
          Case{"the known file", "old", Crypto::sha256("old"), true}, Case{"an empty file", "", "", true},
          Case{"changed elsewhere", "old", other_hash, false},
          Case{"deleted elsewhere", std::nullopt, other_hash, false},
          Case{"refused when it was loaded", "rubbish", "", false},
          Case{"too long to be read", std::string(Files::MOST_BYTES + 1, 'x'), "", false}}) {
        const TestFolder folder;
        TestGame game;
        const Files& files = game.instance.files();
        const std::string path = folder / "player/save.json", conflicts = folder / "conflicts";
        files.make_folder(folder / "player");
        if (c.on_disk) files.write(path, *c.on_disk);

        const auto result = PortableFileGuard::write_guarded(files, path, "new", c.expected_hash, conflicts,
                                                             DEVICE_ID, "now");
        EXPECT_EQ(result.ok, c.writes) << c.what;
        EXPECT_EQ(result.conflict, !c.writes) << c.what;
        EXPECT_EQ(result.hash, c.writes ? Crypto::sha256("new") : c.expected_hash) << c.what;
        EXPECT_EQ(files.read(path, SIZE_MAX), c.writes ? "new" : c.on_disk) << c.what;
        EXPECT_EQ(files.list(conflicts).size(), c.writes ? 0u : 1u) << c.what;
        EXPECT_EQ(files.read(result.conflict_path).value_or(""), c.writes ? "" : "new") << c.what;
    }
}

// New content takes its time to reach the disk, and a synchronisation tool doesn't wait for it.
TEST(PortableFileGuard, NoticesAChangeAtAnyStepBeforeTheFileIsReplaced) {
    const TestFolder folder;
    const std::string path = folder / "save.json";
    TestGame game;
    Files& files = game.instance.files();
    // The number of passes comes from the write itself: if each pass counts 5 steps, changed runs
    // from 0 to 4. Starting with step at 1 lets the first pass in.
    for (int changed = 0, step = 1; changed < step; ++changed) {
        ASSERT_TRUE(Files().write(path, "known"));
        step = 0;
        bool is_replaced = false;
        files.fails = [&](Files::Step what, const Files::Path& of) {
            is_replaced |= what == Files::Step::RENAME;
            // The step is counted first, before the other conditions can cut the expression short.
            // The change goes through a separate Files object, so it doesn't call this function
            // again.
            if (step++ == changed && !is_replaced && of != path) Files().write(path, "changed");
            return false;
        };
        const auto result = PortableFileGuard::write_guarded(files, path, "new", Crypto::sha256("known"),
                                                             folder / "conflicts", DEVICE_ID, "now");
        // The callback refers to variables of this pass and must be gone before they are.
        files.fails = nullptr;
        EXPECT_EQ(files.read(path), result.conflict ? "changed" : "new") << "step " << changed;
        EXPECT_EQ(files.read(result.conflict_path).value_or("new"), "new");
    }
}

TEST(PortableFileGuard, NamesEachConflictCopyAndTellsTheTruthWhenThereIsNone) {
    const TestFolder folder;
    TestGame game;
    std::tm time{};
    // Years count from 1900 and months from 0, so 125 and 2 give March 2025. Going through local
    // time keeps the expected name the same in different time zones.
    time.tm_year = 125, time.tm_mon = 2, time.tm_mday = 4, time.tm_hour = 5, time.tm_min = 6, time.tm_sec = 7,
    time.tm_isdst = -1;
    game.instance.clock().set_unix_seconds(std::mktime(&time));
    const auto write = [&](std::string_view bytes) {
        return PortableFileGuard::write_guarded(game.instance.files(), folder / "player_save.json", bytes,
                                                "known", folder / "deep/conflicts", DEVICE_ID,
                                                game.instance.clock().local_date_time());
    };
    // Both copies are made at the same set time, so the second needs a name of its own or it would
    // overwrite the first.
    const std::string first = write("first").conflict_path, second = write("second").conflict_path;
    EXPECT_EQ(first, folder / "deep/conflicts/player_save.json.local-0123456789abcdef-2025-03-04T05-06-07");
    EXPECT_EQ(game.instance.files().read(first), "first");
    EXPECT_EQ(game.instance.files().read(second), "second");
    EXPECT_NE(write("").message.find("preserved as a conflict copy."), std::string::npos);

    // With writing refused no copy can be made. The conflict still has to be reported, but without
    // a path or a claim that the content was kept.
    game.instance.files().fails = [](Files::Step step, const Files::Path&) {
        return step == Files::Step::WRITE;
    };
    const auto failed = write("third");
    EXPECT_TRUE(failed.conflict);
    EXPECT_EQ(failed.conflict_path, "");
    EXPECT_EQ(failed.message.find("preserved as a conflict copy."), std::string::npos);
}

TEST(PortableFileGuard, FindsTheConflictCopiesOfASynchronisationTool) {
    for (const auto& [name, is_found] : std::map<std::string, bool>{{"save.Sync-Conflict-2031.json", true},
                                                                    {"x.SYNCTHING.tmp", true},
                                                                    {".syncthing.save.tmp", false},
                                                                    {"save.json", false}}) {
        const TestFolder folder;
        const Files files;
        files.write(folder / name, "");
        // A folder with such a name, one level down, must not count. It is there in each case, so
        // the two names that aren't to be found would fail if it did.
        files.make_folder(folder / "below/a.sync-conflict");
        EXPECT_EQ(PortableFileGuard::has_syncthing_conflict(files, folder.path()), is_found) << name;
    }
    EXPECT_FALSE(PortableFileGuard::has_syncthing_conflict(Files(), "/no/such/folder"));
}

} // namespace
