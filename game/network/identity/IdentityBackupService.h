#pragma once

#include "game/network/identity/LocalSigningIdentityStore.h"

class PlayerDataRoot;

// Carries an identity to another device, or keeps it safe, in a file locked with a passphrase.
class IdentityBackupService : public Node {
public:
    static constexpr std::string_view MAGIC = "KELPMOOR_IDENTITY_BACKUP";
    static constexpr int FORMAT_VERSION = 1;
    static constexpr size_t MAX_BACKUP_BYTES = 256 << 10;
    static constexpr size_t MIN_PASSPHRASE_LENGTH = 12, MAX_PASSPHRASE_LENGTH = 256;

    IdentityBackupService(PlayerDataRoot& data_root, LocalSigningIdentityStore& player_identity,
                          LocalSigningIdentityStore& host_identity);

    // The outcome of an export or an import, in words for the player.
    Signal<bool, const std::string&> operation_finished;

    // Why an identity can't be used and what the player can do about it. Empty when nothing is wrong.
    std::string get_problem(std::string_view identity_type) const;

    // Identity types are "player" and "host". The suggested file; empty without an identity. May make one.
    std::string default_export_path(std::string_view identity_type);
    bool export_backup(std::string_view identity_type, const std::string& path, const std::string& passphrase,
                       const std::string& confirmation);

    // What is in a backup that passes every check; nothing for any other file.
    std::optional<LocalSigningIdentityStore::Material> inspect_backup(const std::string& path,
                                                                      const std::string& passphrase,
                                                                      std::string_view expected_type) const;

    struct ImportResult {
        bool ok = false, same = false;
        // The player must agree to lose the current identity; then import again, confirmed.
        bool requires_confirmation = false;
        std::string current_fingerprint{}, incoming_fingerprint{};
        std::string archive_path{}; // where the replaced identity is kept
    };
    ImportResult import_backup(std::string_view identity_type, const std::string& path,
                               const std::string& passphrase, bool replacement_confirmed);

private:
    LocalSigningIdentityStore* _store(std::string_view identity_type) const;
    bool _finish(bool success, const std::string& message);

    PlayerDataRoot& _data_root;
    LocalSigningIdentityStore &_player_identity, &_host_identity;
};
