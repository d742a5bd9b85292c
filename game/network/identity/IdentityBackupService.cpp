/*
 * Writes an identity's key pair as signed JSON into a passphrase-locked file and brings it back
 * from there. inspect_backup() is the one judge of such a file: an export runs it on what it has
 * just written, an import before it touches the store. Loading, making and replacing keys is left
 * to the two stores, which _store() picks by type. Exports and finished imports report through
 * _finish(), while an import that needs the player's consent returns without a signal.
 */
#include "game/network/identity/IdentityBackupService.h"

#include "engine/core/Instance.h"
#include "engine/core/Json.h"
#include "engine/crypto/Crypto.h"
#include "engine/crypto/Strongbox.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/save/PlayerDataRoot.h"

namespace {

constexpr size_t MOST_PRIVATE_PEM = 128 << 10, MOST_PUBLIC_PEM = 32 << 10;

// Both ends count: 12 and 256 pass, 11 and 257 don't. Opening a backup asks the same as making
// one, so narrowing the range would shut out backups made under the wider one.
bool is_passphrase(const std::string& text) {
    const size_t length = Text::length(text);
    return length >= IdentityBackupService::MIN_PASSPHRASE_LENGTH &&
           length <= IdentityBackupService::MAX_PASSPHRASE_LENGTH;
}

} // namespace

IdentityBackupService::IdentityBackupService(PlayerDataRoot& data_root,
                                             LocalSigningIdentityStore& player_identity,
                                             LocalSigningIdentityStore& host_identity)
    : _data_root(data_root), _player_identity(player_identity), _host_identity(host_identity) {}

// Only these two exact words are known. Anything else gives null, which callers must turn into a
// failure before they use the store.
LocalSigningIdentityStore* IdentityBackupService::_store(std::string_view identity_type) const {
    return identity_type == "player" ? &_player_identity
           : identity_type == "host" ? &_host_identity
                                     : nullptr;
}

bool IdentityBackupService::_finish(bool success, const std::string& message) {
    operation_finished.emit(success, message);
    return success;
}

std::string IdentityBackupService::get_problem(std::string_view identity_type) const {
    LocalSigningIdentityStore* store = _store(identity_type);
    if (!store) return {};
    if (!store->is_ready()) store->load_existing(); // which looks at it without making one
    return store->get_problem();
}

std::string IdentityBackupService::default_export_path(std::string_view identity_type) {
    LocalSigningIdentityStore* store = _store(identity_type);
    if (!store || (!store->is_ready() && !store->load_or_create())) return {};
    return _data_root.identity_backup_directory() +
           format("/%s-%s-%s.kmidentity", identity_type,
                  NetworkIdentityCrypto::compact_suffix(store->fingerprint),
                  instance().clock().local_date_time());
}

bool IdentityBackupService::export_backup(std::string_view identity_type, const std::string& path,
                                          const std::string& passphrase, const std::string& confirmation) {
    const Files& files = instance().files();
    if (!is_passphrase(passphrase) || passphrase != confirmation)
        return _finish(false, "Passphrases must match and contain at least 12 characters.");
    // An existing file is refused, not overwritten. The cleanup after a failed check below relies
    // on it, because it deletes whatever is at this path.
    if (files.exists(path)) return _finish(false, "Choose a new backup filename.");
    LocalSigningIdentityStore* store = _store(identity_type);
    if (!store || (!store->is_ready() && !store->load_or_create()))
        return _finish(false, "The active identity is unavailable.");

    // The store gives no material unless it is ready, so this dereference depends on the check
    // above.
    const LocalSigningIdentityStore::Material material = *store->export_identity_material();
    // The type is signed along with the fingerprint, so a player's backup relabelled as a host's
    // fails in inspect_backup(), which verifies the same two fields in the same order.
    const Bytes signature = store->sign("identity_backup_self_test", {identity_type, material.fingerprint});
    const Dictionary backup{{"magic", MAGIC},
                            {"format_version", FORMAT_VERSION},
                            {"identity_type", identity_type},
                            {"algorithm", NetworkIdentityCrypto::ALGORITHM},
                            {"private_pem", material.private_pem},
                            {"public_pem", material.public_pem},
                            {"fingerprint", material.fingerprint},
                            {"created_at_unix", instance().clock().unix_seconds()},
                            {"source_device_id", _data_root.device_id()},
                            {"self_signature", Crypto::to_base64(signature)}};
    const std::string box = Strongbox::lock(Json::write_compact(backup), passphrase);
    if (box.empty() || !files.make_folder(Files::Path(path).parent_path()) ||
        !files.write(path, box, Files::Readers::OWNER))
        return _finish(false, "Could not write this identity backup.");
    // Reads the file back from disk with the same passphrase and type, so that success means an
    // import would get through the same checks.
    if (!inspect_backup(path, passphrase, identity_type)) {
        files.remove(path);
        return _finish(false, "Could not verify this identity backup.");
    }
    return _finish(true, "Encrypted identity backup created.");
}

std::optional<LocalSigningIdentityStore::Material>
IdentityBackupService::inspect_backup(const std::string& path, const std::string& passphrase,
                                      std::string_view expected_type) const {
    using Identity = NetworkIdentityCrypto;
    // Each step runs only if the one before gave something, so a bad passphrase length, an
    // unreadable file, a failed unlock and broken JSON all end in the one test of content.
    const std::optional<std::string> box =
        is_passphrase(passphrase) ? instance().files().read(path, MAX_BACKUP_BYTES) : std::nullopt;
    const std::optional<std::string> text = box ? Strongbox::unlock(*box, passphrase) : std::nullopt;
    const std::optional<Dictionary> content = text ? Json::parse_dictionary(*text) : std::nullopt;
    if (!content) return std::nullopt;
    const Dictionary& backup = *content;
    if (backup["magic"] != MAGIC || backup["format_version"].to_number() != FORMAT_VERSION ||
        backup["identity_type"] != expected_type || backup["algorithm"] != Identity::ALGORITHM)
        return std::nullopt;

    // The public key is normalized first because the fingerprint is taken from that form, here and
    // in the store. The fingerprint in the file is then compared with one computed anew.
    const LocalSigningIdentityStore::Material material{
        backup["private_pem"].text_or(""), Identity::normalize_public_pem(backup["public_pem"].text_or("")),
        backup["fingerprint"].text_or("")};
    if (Text::length(material.private_pem) > MOST_PRIVATE_PEM ||
        Text::length(material.public_pem) > MOST_PUBLIC_PEM ||
        Identity::fingerprint_public_pem(material.public_pem) != material.fingerprint)
        return std::nullopt;
    const std::optional<PrivateKey> private_key = PrivateKey::from_pem(material.private_pem);
    const std::optional<PublicKey> public_key = Identity::load_public_key(material.public_pem);
    const std::optional<Bytes> signature = Crypto::from_base64(backup["self_signature"].text_or(""));
    const List fields{material.fingerprint};
    // Two proofs are needed. The stored signature ties the public key to the expected type; a
    // fresh one, made now with the private key, shows that the two halves belong together. The
    // test of signature must come first, since it is dereferenced after.
    const bool is_sound =
        signature &&
        Identity::verify_fields(public_key, "identity_backup_self_test",
                                {expected_type, material.fingerprint}, *signature) &&
        Identity::verify_fields(public_key, "identity_import_self_test", fields,
                                Identity::sign_fields(private_key, "identity_import_self_test", fields));
    return is_sound ? std::optional(material) : std::nullopt;
}

IdentityBackupService::ImportResult IdentityBackupService::import_backup(std::string_view identity_type,
                                                                         const std::string& path,
                                                                         const std::string& passphrase,
                                                                         bool replacement_confirmed) {
    LocalSigningIdentityStore* store = _store(identity_type);
    const std::optional<LocalSigningIdentityStore::Material> incoming =
        store ? inspect_backup(path, passphrase, identity_type) : std::nullopt;
    // incoming is only set when the type was known, so store can't be null from here on.
    if (!incoming) return {.ok = _finish(false, "Could not open this identity backup.")};
    // The host's identity is not loaded before a game is hosted, but the player must know what he would
    // replace.
    if (!store->is_ready()) store->load_existing();
    if (store->fingerprint == incoming->fingerprint)
        return {.ok = _finish(true, "This identity is already active."), .same = true};
    // An unconfirmed call ends here with both fingerprints and installs nothing. The caller asks
    // the player and calls again with replacement_confirmed, which opens and checks the file anew.
    if (!replacement_confirmed)
        return {.requires_confirmation = true,
                .current_fingerprint = store->fingerprint,
                .incoming_fingerprint = incoming->fingerprint};

    const auto installed =
        store->install_identity_material(incoming->private_pem, incoming->public_pem, incoming->fingerprint);
    _finish(installed.ok, installed.ok ? "Identity imported. Restart Kelpmoor before multiplayer."
                                       : "Could not install this identity backup.");
    return {.ok = installed.ok, .same = installed.same, .archive_path = installed.archive_path};
}
