/*
 * Checks how the player's key is made, stored, loaded and replaced, above all when something goes
 * wrong on the way. A Device is one start of the game over a folder, and another Device over the
 * same folder is the next start, which has just the files to go by. Through the fails hook of its
 * Files, single steps on the disk can be made to fail. Two tests lead this hook through the steps
 * of a replacement and then look at what a fresh start finds.
 */
#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "tests/network/TestIdentities.h"
#include "tests/system/FailingSteps.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

namespace {

// A start of the game on a device whose folder may hold an identity already.
struct Device : TestGame {
    // With a number, that test identity is on the disk before the store is made. Without one, the
    // folder stays as it is.
    explicit Device(const TestFolder& folder, std::optional<size_t> number = {})
        : TestGame(Instance::Options{.private_folder = folder.path()}) {
        if (number) TestIdentities::install(instance, "player_identity", *number);
        store = &root().add_new<PlayerIdentityStore>("PlayerIdentityStore");
    }
    // All three parts come from the same test identity, so they fit together.
    auto install(size_t number) {
        return store->install_identity_material(TestIdentities::private_pem(number),
                                                TestIdentities::public_pem(number),
                                                TestIdentities::fingerprint(number));
    }
    PlayerIdentityStore* store;
};

// Asks the files through a new start and not a running store. It uses load_existing() because
// load_or_create() would make a key in an empty folder and hide that there was none.
std::string loaded_fingerprint(const TestFolder& folder) {
    Device next_start(folder);
    return next_start.store->load_existing() ? next_start.store->fingerprint : "none";
}

TEST(LocalSigningIdentityStore, MakesAKeyOnceThatOnlyItsOwnerCanRead) {
    const TestFolder folder;
    { Device closed_at_once(folder); } // its key is still being made
    EXPECT_TRUE(Files().list(folder.path()).empty());
    std::string fingerprint;
    {
        // The block ends this start, so the fingerprint compared after it must come from the
        // files.
        Device device(folder);
        ASSERT_TRUE(device.store->load_or_create()) << device.store->error_message;
        fingerprint = device.store->fingerprint;
        EXPECT_EQ(device.store->identity_type(), "player");
        const Bytes signature = device.store->sign("chat_send", {"hello"});
        EXPECT_TRUE(device.store->verify("chat_send", {"hello"}, signature));
    }
    EXPECT_EQ(loaded_fingerprint(folder), fingerprint);
    // 0600 is octal: the owner may read and write, group and others may do nothing.
    EXPECT_EQ(std::filesystem::status(folder / "player_identity.key").permissions(),
              std::filesystem::perms(0600));
}

TEST(LocalSigningIdentityStore, TriesAgainWhenTheDiskWasFull) {
    const TestFolder folder;
    {
        Device device(folder);
        // Writes fail for any path with .json in it, also when more follows that ending, while
        // other files can still be written.
        device.instance.files().fails = [](Files::Step step, const Files::Path& file) {
            return step == Files::Step::WRITE && file.string().find(".json") != std::string::npos;
        };
        EXPECT_FALSE(device.store->load_or_create());
        EXPECT_EQ(device.store->get_problem(),
                  "The signing identity could not be stored.\nMake room on the disk and try again.");
    }
    // The new device has Files without the hook. What the failed try left behind must not count as
    // a damaged identity, which would ask for recovery.
    Device next_start(folder);
    EXPECT_TRUE(next_start.store->load_or_create()) << next_start.store->error_message;
}

TEST(LocalSigningIdentityStore, LeavesDamagedFilesAloneAndSaysWhatIsWrong) {
    const auto change = [](const char* name, const std::string& from, const std::string& to) {
        // Copies its captures, since the texts passed in may be gone when the step runs. If from
        // isn't in the file, find() gives npos and replace() throws, so no case can pass without
        // doing its damage.
        return [=](Device& device) {
            const Files::Path file = device.instance.private_folder() / name;
            std::string text = *device.instance.files().read(file);
            text.replace(text.find(from), from.size(), to);
            device.instance.files().write(file, text);
        };
    };
    struct Case {
        std::function<void(Device&)> damage;
        const char* message;
    };
    // The heading of a public PEM file has no A, so the first one that is changed lies in the key
    // itself. The last case puts in a whole key of another identity, which can be read and fails
    // only when it is compared with the public half.
    const Case cases[] = {
        {[](Device& device) {
             device.instance.files().remove(device.instance.private_folder() / "player_identity.json");
         },
         "Identity recovery is required. An identity file is missing."},
        {change("player_identity.json", "{", "["),
         "Identity recovery is required. Identity metadata is damaged."},
        {change("player_identity.json", "\"format_version\": 1", "\"format_version\": 2"),
         "Identity recovery is required. Identity files do not match."},
        {change("player_identity.json", "3072", "4096"),
         "Identity recovery is required. Identity files do not match."},
        {change("player_identity.pub", "A", "B"),
         "Identity recovery is required. Identity files do not match."},
        {change("player_identity.key", "BEGIN PRIVATE", "BEGIN BROKEN"),
         "Identity recovery is required. The private key is damaged."},
        {[](Device& device) {
             device.instance.files().write(device.instance.private_folder() / "player_identity.key",
                                           TestIdentities::private_pem(1));
         },
         "Identity recovery is required. The key pair does not match."},
    };
    for (const Case& c : cases) {
        const TestFolder folder;
        Device device(folder, 0);
        c.damage(device);
        // The listing must be the same afterwards: a refused load neither removes files nor sets
        // them aside nor adds new ones.
        const auto before = device.instance.files().list(folder.path());
        EXPECT_FALSE(device.store->load_or_create());
        EXPECT_EQ(device.store->error_message, c.message);
        EXPECT_TRUE(device.store->get_problem().ends_with("player_identity.* in " + folder.path().string() +
                                                          " to get a new identity."));
        EXPECT_EQ(device.instance.files().list(folder.path()), before);
    }
}

TEST(LocalSigningIdentityStore, KeepsWhatItReplacesAlsoWhenItWasNotLoadedYet) {
    const TestFolder folder;
    Device device(folder, 0);
    device.instance.clock().set_unix_seconds(1'800'000'000); // both within one second
    // Nothing was loaded before, so the first call has to find key 0 on the disk by itself. Were
    // archives named by the second alone, both would get one name, and key 0 could be covered by
    // key 1.
    const auto first = device.install(1), second = device.install(2);
    ASSERT_TRUE(first.ok && second.ok);
    EXPECT_NE(first.archive_path, second.archive_path);
    const Files& files = device.instance.files();
    EXPECT_EQ(files.read(first.archive_path + "/player_identity.key"), TestIdentities::private_pem(0));
    EXPECT_EQ(files.read(second.archive_path + "/player_identity.key"), TestIdentities::private_pem(1));
    EXPECT_EQ(std::filesystem::status(first.archive_path + "/player_identity.key").permissions(),
              std::filesystem::perms(0600));
    EXPECT_TRUE(device.install(2).same);
    EXPECT_EQ(loaded_fingerprint(folder), TestIdentities::fingerprint(2));
    // The public half and the fingerprint fit each other, but the private half belongs to 3, so
    // this is refused.
    EXPECT_FALSE(device.store
                     ->install_identity_material(TestIdentities::private_pem(3),
                                                 TestIdentities::public_pem(4),
                                                 TestIdentities::fingerprint(4))
                     .ok);
}

// Half an identity would keep the player out of every game.
TEST(LocalSigningIdentityStore, HasAWholeIdentityOrNoneWhenTheProgramEndsHalfWay) {
    // Once for the first identity in an empty folder, once for the replacement of key 0.
    for (const bool is_first : {true, false}) {
        std::optional<TestFolder> folder;
        std::optional<Device> device;
        Files lent; // hands the end on to the device of the moment
        std::string found;
        const int steps = end_at_each_step(
            lent,
            [&] {
                // The device goes first, because emplace() then destroys the folder it was using
                // and makes a new one.
                device.reset();
                device.emplace(folder.emplace(), 0);
                // The device was set up with key 0, so for a first identity those files are taken
                // out again.
                if (is_first)
                    for (const std::string& name : Files().list(folder->path()))
                        Files().remove(*folder / name);
            },
            [&] {
                // The loop works on one Files object, but each round has a new device with its
                // own, so the hook is copied over before the install.
                device->instance.files().fails = lent.fails;
                device->install(1);
            },
            [&](int step) {
                Device next_start(*folder);
                const bool is_loaded = next_start.store->load_existing();
                found = next_start.store->fingerprint;
                EXPECT_EQ(next_start.store->error_message, "") << "step " << step;
                // To find no identity is allowed just for a first one, and whatever loads there
                // must be key 1. In a replacement a whole key must load whichever step was the
                // last.
                EXPECT_EQ(is_loaded, !is_first || found == TestIdentities::fingerprint(1)) << "step " << step;
            });
        // Makes sure that the loop really went through the steps, and that its last round found
        // the new key.
        EXPECT_GE(steps, 12);
        EXPECT_EQ(found, TestIdentities::fingerprint(1));
    }
}

TEST(LocalSigningIdentityStore, NeverLosesAKeyWhicheverStepFails) {
    std::optional<TestFolder> folder;
    std::optional<Device> device;
    bool ok = false;
    Files* files = nullptr;
    Device runner(folder.emplace(), 0); // only lends its Files to the loop
    files = &runner.instance.files();
    const int steps = fail_each_step(
        *files,
        [&] {
            folder.emplace();
            device.emplace(*folder, 0);
            // Loads key 0 into the running store, so that its memory can be compared as well as
            // the disk.
            device->store->load_or_create();
        },
        [&] {
            device->instance.files().fails = files->fails;
            ok = device->install(1).ok;
            // Just the one install meets the failure. After it the device's files work again.
            device->instance.files().fails = nullptr;
        },
        [&](int step) {
            // The result must tell the truth: after a success the disk and the running store both
            // have key 1, after a failure both still have key 0. A failed install that had changed
            // one of them would show here.
            EXPECT_EQ(loaded_fingerprint(*folder), TestIdentities::fingerprint(ok ? 1 : 0))
                << "step " << step;
            EXPECT_EQ(device->store->fingerprint, TestIdentities::fingerprint(ok ? 1 : 0)) << "step " << step;
        });
    EXPECT_GE(steps, 20);
}

} // namespace
