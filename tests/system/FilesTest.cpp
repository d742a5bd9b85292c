/*
 * Checks that a file keeps its whole old or whole new content when a step fails, the program ends
 * or is killed, or several programs work on it at once. Many tests hook files.fails, which is told
 * the kind and path of a step and lets it fail by answering true; others only watch through it and
 * answer false. Where a program has to die, a child process does the work and the parent judges by
 * the files left behind. The rest is about reading, access rights, whole folders and a file whose
 * mount goes away.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/system/Files.h"
#include "engine/system/FileUse.h"
#include "tests/system/FailingSteps.h"
#include "tests/TestFolder.h"

namespace {

using Step = Files::Step;
using Names = std::vector<std::string>;

TEST(Files, ReplacingLeavesTheOldOrTheNewContentWhicheverStepFails) {
    const TestFolder folder;
    Files files;
    const Files::Path file = folder / "deep/in/save.json";
    // Different letters and lengths, so that neither a mixture nor a cut-off file can pass for one
    // of them.
    const std::string old_content(5000, 'o'), new_content(9000, 'n');
    bool replaced = false;
    const auto prepare = [&] {
        ASSERT_TRUE(files.replace(file, old_content));
        // A stale backup beside a good file: repair() must clear it away and not put it over the
        // file.
        ASSERT_TRUE(files.write(Files::backup_of(file), "left over"));
    };
    // Keeps the answer of replace(), because the check depends on it: true must mean the new
    // content, false the old one, even before any repair.
    const auto work = [&] { replaced = files.replace(file, new_content); };
    const int steps = fail_each_step(files, prepare, work, [&](int step) {
        EXPECT_EQ(files.read(file), replaced ? new_content : old_content) << "step " << step;
        files.repair(file);
        EXPECT_EQ(files.read(file), replaced ? new_content : old_content) << "step " << step;
        EXPECT_EQ(files.list(file.parent_path()), Names{"save.json"});
    });
    // The last round is the one in which no step failed, so it counts them all and must have
    // succeeded.
    EXPECT_GE(steps, 6);
    EXPECT_TRUE(replaced);
}

// A crash before has left the old content under its other name, and nobody has repaired that yet.
TEST(Files, ReplacingWhatACrashLeftLosesNothingEither) {
    const TestFolder folder;
    Files files;
    const Files::Path file = folder / "pointer.json";
    bool replaced = false;
    const auto prepare = [&] {
        // The round before may have left a file; only the backup may be there at the start.
        files.remove(file);
        ASSERT_TRUE(files.write(Files::backup_of(file), "old"));
    };
    const auto work = [&] { replaced = files.replace(file, "new"); };
    const auto check = [&](int step) {
        files.repair(file);
        const std::optional<std::string> content = files.read(file);
        // The new content may be there although replace() answered false, when a step failed after
        // the file took its place. The old one is allowed only without a reported success.
        EXPECT_TRUE(content == "new" || (content == "old" && !replaced)) << "step " << step;
    };
    fail_each_step(files, prepare, work, check);
    EXPECT_TRUE(replaced);
    // The child changes only its own copy. Left at true from the rounds above, this would make the
    // check refuse the old content.
    replaced = false; // in the other process nobody is told
    end_at_each_step(files, prepare, work, check);
}

TEST(Files, NewContentIsOnTheDiskBeforeItTakesItsPlace) {
    const TestFolder folder;
    Files files;
    const Files::Path file = folder / "save.json";
    ASSERT_TRUE(files.replace(file, "old"));
    std::vector<std::pair<Step, std::string>> steps;
    // Answers false throughout, so nothing fails and the steps are only noted down in their order.
    files.fails = [&](Step step, const Files::Path& path) {
        steps.emplace_back(step, path.filename());
        return false;
    };
    ASSERT_TRUE(files.replace(file, "new"));
    const auto synced = std::ranges::find(steps, std::pair(Step::SYNC, std::string("save.json.tmp")));
    const auto renamed = std::ranges::find(steps, std::pair(Step::RENAME, std::string("save.json.tmp")));
    // The folder is synced as well, since the renaming is an entry in the folder and not part of
    // the file.
    const auto settled = std::ranges::find(steps, std::pair(Step::SYNC, folder.path().filename().string()));
    EXPECT_LT(synced, renamed);
    EXPECT_LT(renamed, settled);
    // find() gives end() for a step that never came. With this line the two comparisons above also
    // prove that all three steps were found.
    EXPECT_NE(settled, steps.end());
}

TEST(Files, AKilledProgramLeavesAWholeFile) {
    const TestFolder folder;
    Files files;
    const Files::Path file = folder / "save.json";
    ASSERT_TRUE(files.replace(file, "0"));
    // Each content repeats a single character, so a second one betrays a mixture of two writings.
    // An empty file is not whole either.
    const auto is_whole = [](const std::string& content) {
        return !content.empty() && content.find_first_not_of(content[0]) == content.npos;
    };
    Random random;
    for (int round = 0; round < 100; ++round) {
        // The child counts on in its own copy; here it stays at the number of the round.
        int i = round;
        ASSERT_TRUE(kill_at_any_moment(random, [&] {
            // Neighbours differ in sign and length: for i = 8 it is 1 + 1 * 3000 = 3001 times '8',
            // for i = 13 it is 18001 times '3'.
            files.replace(file, std::string(size_t(1 + i % 7 * 3000), char('0' + i % 10)));
            ++i;
        }));
        // The kill may have come while the content lay under another name, so repair comes before
        // reading. Afterwards no helper file may be left.
        files.repair(file);
        const std::optional<std::string> content = files.read(file);
        ASSERT_TRUE(content && is_whole(*content)) << "round " << round;
        ASSERT_EQ(files.list(folder.path()), Names{"save.json"});
    }
}

// A second game starts at any moment of the first one's writing.
TEST(Files, NobodyWhoLooksDisturbsARunningWriter) {
    const TestFolder folder;
    Files files;
    const Files::Path file = folder / "save.json";
    for (const std::string content : {"old", "new", "newer"}) {
        // Nothing in the first round, so there a missing file is a right answer until the new one
        // is in place.
        const std::optional<std::string> before = files.read(file);
        // Called in the middle of replace(), so the second game meets the files as they are at
        // that step. It has a Files of its own without a hook, hence this one does not call
        // itself.
        files.fails = [&](Step step, const Files::Path&) {
            const Files second;
            second.repair(file);
            const std::optional<std::string> found = second.read(file);
            EXPECT_TRUE(found == before || found == content) << int(step) << found.value_or(" gone");
            return false;
        };
        // Fails if the second game's repair took away a file that the writer still needed.
        EXPECT_TRUE(files.replace(file, content));
        files.fails = nullptr;
        EXPECT_EQ(files.read(file), content);
    }
}

TEST(Files, SeveralProgramsMayReplaceOneFileAtOnce) {
    const TestFolder folder;
    const Files::Path file = folder / "save.json";
    ASSERT_TRUE(Files().replace(file, "0"));
    std::vector<pid_t> children;
    for (char sign = '1'; sign <= '3'; ++sign) {
        children.push_back(::fork());
        // The parent goes on to the next child; each child writes only its own digit and never
        // leaves the loop below by returning.
        if (children.back() != 0) continue;
        ::alarm(20);
        bool is_written = true;
        for (size_t i = 0; i < 300; ++i)
            is_written &= Files().replace(file, std::string(1 + i % 7 * 3000, sign));
        ::_exit(is_written ? 0 : 1);
    }
    // Repairs and reads while the children write: the file must be neither gone nor mixed at any
    // look.
    for (int i = 0; i < 3000; ++i) {
        Files().repair(file);
        const std::string content = Files().read(file).value_or("");
        ASSERT_FALSE(content.empty());
        ASSERT_EQ(content.find_first_not_of(content[0]), content.npos);
    }
    for (const pid_t child : children) {
        int status = 0;
        ::waitpid(child, &status, 0);
        // The raw status is 0 only after _exit(0), so a failed replace() and a child ended by its
        // alarm both show here.
        EXPECT_EQ(status, 0);
    }
    EXPECT_EQ(Files().list(folder.path()), Names{"save.json"});
}

TEST(Files, RepairingBringsTheBackupBackAndMayKeepOneThatIsNotNeeded) {
    struct Case {
        bool has_file;
        Files::Backup backup;
        Names left;
        std::string content;
    };
    // The half-written a.tmp goes in every case. Without a file the backup becomes the file, so
    // KEEP has nothing left to keep.
    for (const Case& c : {Case{true, Files::Backup::REMOVE, {"a"}, "file"},
                          Case{true, Files::Backup::KEEP, {"a", "a.backup"}, "file"},
                          Case{false, Files::Backup::REMOVE, {"a"}, "backup"},
                          Case{false, Files::Backup::KEEP, {"a"}, "backup"}}) {
        const TestFolder folder;
        const Files files;
        if (c.has_file) files.write(folder / "a", "file");
        files.write(folder / "a.backup", "backup");
        files.write(folder / "a.tmp", "half");
        // Answers true only when the backup was brought back.
        EXPECT_EQ(files.repair(folder / "a", c.backup), !c.has_file);
        EXPECT_EQ(files.list(folder.path()), c.left);
        EXPECT_EQ(files.read(folder / "a"), c.content);
    }
}

TEST(Files, ReadsNoMoreThanAskedForAndNothingButFiles) {
    const TestFolder folder;
    const Files files;
    files.write(folder / "ten", "0123456789");
    files.write(folder / "empty", "");
    ::mkfifo((folder / "pipe").c_str(), 0600);
    EXPECT_EQ(files.read(folder / "ten", 10), "0123456789");
    // One byte too many gives nothing at all, not the first nine bytes.
    EXPECT_EQ(files.read(folder / "ten", 9), std::nullopt);
    EXPECT_EQ(files.read(folder / "empty"), "");
    // Opening a pipe without a writer normally waits for one, so a careless read would hang here.
    EXPECT_EQ(files.read(folder / "pipe"), std::nullopt);
    EXPECT_EQ(files.read(folder.path()), std::nullopt);
    EXPECT_EQ(files.read(folder / "none"), std::nullopt);
}

TEST(Files, OwnersFilesAreClosedToOthersFromTheStart) {
    const TestFolder folder;
    Files files;
    const auto access = [&](std::string_view name) {
        struct stat about {};
        ::stat((folder / name).c_str(), &about);
        return about.st_mode & 0777;
    };
    // The file exists with ordinary rights first, so it has to be closed to others before the
    // secret goes in, not only when it is created.
    files.write(folder / "key", "open to all");
    // Stays 0 if no WRITE step is reported, and then the check for 0600 fails.
    mode_t while_writing = 0;
    files.fails = [&](Step step, const Files::Path&) {
        if (step == Step::WRITE) while_writing = access("key");
        return false;
    };
    ASSERT_TRUE(files.write(folder / "key", "secret", Files::Readers::OWNER));
    EXPECT_EQ(while_writing, 0600u);
    EXPECT_EQ(access("key"), 0600u);
    ASSERT_TRUE(files.replace(folder / "key", "another", Files::Readers::OWNER));
    EXPECT_EQ(access("key"), 0600u);
}

TEST(Files, FoldersAreCopiedAndRemovedWithoutFollowingLinks) {
    const TestFolder folder;
    Files files;
    files.make_folder(folder / "from/.hidden/deep");
    files.write(folder / "outside", "precious");
    files.write(folder / "from/.hidden/deep/big", std::string(200'000, 'b'));
    std::filesystem::create_symlink(folder / "outside", folder / "from/link");
    // Leads back to the folder that holds "from", so a copy that followed it would find itself
    // again and again.
    std::filesystem::create_directory_symlink(folder.path(), folder / "from/up");

    bool copied = false;
    // Also clears what a failed copy left. In the first round there is no "to" yet, and removing
    // nothing must count as success.
    const auto prepare = [&] { ASSERT_TRUE(files.remove(folder / "to")); };
    const auto work = [&] { copied = files.copy(folder / "from", folder / "to"); };
    fail_each_step(files, prepare, work, [&](int step) {
        const bool is_whole = files.read(folder / "to/.hidden/deep/big") == std::string(200'000, 'b') &&
                              std::filesystem::is_symlink(folder / "to/link") &&
                              std::filesystem::is_symlink(folder / "to/up");
        // A failed copy may leave a part behind, but it must not claim to be whole.
        EXPECT_TRUE(is_whole || !copied) << "step " << step;
    });
    EXPECT_TRUE(copied);
    // The target exists by now, and copying onto it is refused.
    EXPECT_FALSE(files.copy(folder / "from", folder / "to"));
    EXPECT_TRUE(files.remove(folder / "from"));
    EXPECT_EQ(files.list(folder.path()), (Names{"outside", "to"}));
    EXPECT_EQ(files.read(folder / "outside"), "precious");
}

// The system lets go of a stick that is pulled out. Of the file's place only the part on the stick is left
// then, as if it lay in "/data".
TEST(FileUse, KnowsNoPlaceOnAStickThatIsPulledOut) {
    const TestFolder folder;
    const auto pull_out = [&] {
        const Files::Path stick = folder / "stick", file = stick / "data/file";
        std::filesystem::create_directory(stick);
        // Asked before unshare(), because in a new user namespace without a map these ids no
        // longer read as the real ones.
        const auto user = ::getuid(), group = ::getgid();
        if (::unshare(CLONE_NEWUSER | CLONE_NEWNS) != 0) std::_Exit(0); // not everybody may try this
        // The kernel takes a gid_map from an ordinary user only after setgroups is denied.
        std::ofstream("/proc/self/setgroups") << "deny";
        std::ofstream("/proc/self/uid_map") << "0 " << user << " 1";
        std::ofstream("/proc/self/gid_map") << "0 " << group << " 1";
        if (::mount("none", stick.c_str(), "tmpfs", 0, nullptr) != 0) std::_Exit(0);
        std::filesystem::create_directory(file.parent_path());
        std::ofstream(file) << "fish";
        const FileUse use(file);
        const bool is_found = use.place() == file;
        ::umount2(stick.c_str(), MNT_DETACH);
        // MNT_DETACH takes the mount out of the tree even while a file on it is in use. The place
        // must be right before that and empty after.
        std::_Exit(is_found && use.place().empty() ? 0 : 1);
    };
    // Runs pull_out() in a child process, so the new namespaces and the mount never touch the
    // other tests.
    EXPECT_EXIT(pull_out(), testing::ExitedWithCode(0), "");
}

} // namespace
