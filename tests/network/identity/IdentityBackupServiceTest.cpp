/*
 * Locks an identity into a backup file and brings it back, on devices that each live in a folder
 * of their own. A Device puts two identity stores and the backup service over its folder and keeps
 * the service's latest report in outcome. The first test carries a host key to another device and
 * follows the question that comes before a key is replaced. The second writes unfit backups to one
 * path and expects the same refusal for each.
 */
#include "game/network/identity/IdentityBackupService.h"

#include "engine/crypto/Strongbox.h"
#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "tests/network/DataFolderGame.h"
#include "tests/network/TestIdentities.h"

namespace {

// Twelve characters, the fewest that are allowed.
const std::string PASSPHRASE = "zwölf Fische";

struct Device : DataFolderGame {
    explicit Device(const TestFolder& folder, size_t number) : DataFolderGame(folder) {
        // Test identities are chosen by number: device 0 gets 0 for the player and 1 for the host,
        // device 2 gets 2 and 3. They are on the disk before the stores are made, as if left by an
        // earlier start.
        TestIdentities::install(instance, "player_identity", number);
        TestIdentities::install(instance, "host_identity", number + 1);
        data_root.select_new_root(folder / "data");
        player = &root().add_new<PlayerIdentityStore>("PlayerIdentityStore");
        host = &root().add_new<HostIdentityStore>("HostIdentityStore");
        service = &root().add_new<IdentityBackupService>("IdentityBackupService", data_root, *player, *host);
        service->operation_finished.connect([this](bool success, const std::string& message) {
            outcome = (success ? "yes: " : "no: ") + message;
        });
    }
    // Empties outcome as it reads it, so an empty result means that nothing was reported since the
    // last call.
    std::string take_outcome() { return std::exchange(outcome, ""); }
    PlayerIdentityStore* player;
    HostIdentityStore* host;
    IdentityBackupService* service;
    std::string outcome;
};

TEST(IdentityBackupService, CarriesAnIdentityToAnotherDevice) {
    const TestFolder old_folder, new_folder;
    Device old_device(old_folder, 0), new_device(new_folder, 2);
    const std::string path = old_device.service->default_export_path("host");
    EXPECT_TRUE(path.starts_with(old_device.data_root.identity_backup_directory() + "/host-")) << path;
    EXPECT_TRUE(old_device.service->export_backup("host", path, PASSPHRASE, PASSPHRASE));
    EXPECT_EQ(old_device.take_outcome(), "yes: Encrypted identity backup created.");
    // A PEM key has the word KEY in its first and last lines, so a key stored in the open would be
    // found by it.
    EXPECT_EQ(old_device.files().read(path)->find("KEY"), std::string::npos);
    // A file that exists is not written over, not even with the same identity and passphrase.
    EXPECT_FALSE(old_device.service->export_backup("host", path, PASSPHRASE, PASSPHRASE));
    EXPECT_EQ(old_device.take_outcome(), "no: Choose a new backup filename.");
    EXPECT_TRUE(old_device.service->import_backup("host", path, PASSPHRASE, false).same);

    // Right after the start the host's own key is not loaded, but it must not get lost.
    const auto asked = new_device.service->import_backup("host", path, PASSPHRASE, false);
    // Without the confirming true, the import just asks and reports nothing as done. 3 is the host
    // key of this device, 1 the one in the backup.
    EXPECT_TRUE(asked.requires_confirmation);
    EXPECT_EQ(asked.current_fingerprint, TestIdentities::fingerprint(3));
    EXPECT_EQ(asked.incoming_fingerprint, TestIdentities::fingerprint(1));
    EXPECT_EQ(new_device.take_outcome(), "");
    const auto done = new_device.service->import_backup("host", path, PASSPHRASE, true);
    EXPECT_TRUE(done.ok);
    EXPECT_EQ(new_device.take_outcome(), "yes: Identity imported. Restart Kelpmoor before multiplayer.");
    // The replaced key 3 is kept in the archive folder, while the running store already shows the
    // fingerprint of key 1.
    EXPECT_EQ(new_device.files().read(done.archive_path + "/host_identity.key"),
              TestIdentities::private_pem(3));
    EXPECT_EQ(new_device.host->fingerprint, TestIdentities::fingerprint(1));
}

TEST(IdentityBackupService, OpensOnlyASoundBackupOfTheRightKind) {
    const TestFolder folder;
    Device device(folder, 0);
    const std::string path = folder / "copy.kmidentity";
    // 11 characters are one too few and 257 are too many. Each is passed twice alike, so a
    // mismatch can't be the cause.
    for (const std::string& passphrase : {std::string("eleven char"), std::string(257, 'x')}) {
        EXPECT_FALSE(device.service->export_backup("player", path, passphrase, passphrase));
        EXPECT_EQ(device.take_outcome(), "no: Passphrases must match and contain at least 12 characters.");
    }
    ASSERT_TRUE(device.service->export_backup("player", path, PASSPHRASE, PASSPHRASE));
    const std::string sound = *device.files().read(path);
    device.take_outcome();

    // Both texts are changed in the open and locked again with the right passphrase, so only a
    // look at the contents can refuse them. stolen is copied before the version changes, so each
    // is wrong in one thing.
    std::string other_version = *Strongbox::unlock(sound, PASSPHRASE), stolen = other_version;
    // 18 is the length of the text searched for: 16 for the quoted name and 2 for the colon and
    // the 1.
    other_version.replace(other_version.find("\"format_version\":1"), 18, "\"format_version\":2");
    const std::string own = TestIdentities::fingerprint(0);
    stolen.replace(stolen.find(own), own.size(), TestIdentities::fingerprint(5));
    std::string damaged = sound;
    // Flips one bit in the middle and leaves the length as it was.
    damaged[damaged.size() / 2] ^= 1;
    const std::tuple<const char*, std::string, std::string, std::string> cases[] = {
        {"another type", sound, PASSPHRASE, "host"},
        {"another passphrase", sound, "zwölf Fishes", "player"},
        {"a damaged bit", damaged, PASSPHRASE, "player"},
        {"too large", std::string(IdentityBackupService::MAX_BACKUP_BYTES + 1, 'x'), PASSPHRASE, "player"},
        {"another version", Strongbox::lock(other_version, PASSPHRASE), PASSPHRASE, "player"},
        {"another fingerprint", Strongbox::lock(stolen, PASSPHRASE), PASSPHRASE, "player"},
    };
    for (const auto& [what, bytes, passphrase, type] : cases) {
        device.files().write(path, bytes);
        // The import is confirmed, so a refusal can't be just the question before a replacement.
        // The message is the same for each cause and doesn't tell which check failed.
        EXPECT_FALSE(device.service->import_backup(type, path, passphrase, true).ok) << what;
        EXPECT_EQ(device.take_outcome(), "no: Could not open this identity backup.") << what;
    }
}

} // namespace
