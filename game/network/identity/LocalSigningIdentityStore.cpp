/*
 * Holds one signing key pair in memory and on disk as three files, private key, public key and
 * metadata, whose names begin with the configured prefix. configure() must come first;
 * load_or_create() or load_existing() then brings the key into memory, where sign() and
 * export_identity_material() use it. New sets go through _write(), which gathers them in a folder
 * of their own before they take their places, and _has_files() completes a move that was cut
 * short. Replacing an identity archives the old files first and puts them back when a later step
 * fails.
 */
#include "game/network/identity/LocalSigningIdentityStore.h"

#include "engine/core/Instance.h"
#include "engine/core/Json.h"
#include "game/network/identity/NetworkIdentityCrypto.h"

using Crypto = NetworkIdentityCrypto;

namespace {

constexpr size_t MOST_BYTES = 1 << 20;

// Whether two halves belong together.
bool passes_test(const std::optional<PrivateKey>& key, const std::string& public_pem, std::string_view domain,
                 const std::string& fingerprint) {
    const List fields{fingerprint};
    return Crypto::verify_fields(Crypto::load_public_key(public_pem), domain, fields,
                                 Crypto::sign_fields(key, domain, fields));
}

} // namespace

void LocalSigningIdentityStore::configure(const std::string& prefix, bool generation_allowed) {
    _prefix = prefix;
    _generation_allowed = generation_allowed;
}

// Sets up the key maker before the key is needed; _generate() takes it over. Files that are there,
// even damaged ones, make it pointless, since load_or_create() then only loads.
void LocalSigningIdentityStore::prepare() {
    if (_generation_allowed && !_maker && !is_ready() && !_has_files())
        _maker = std::make_unique<KeyMaker>(Crypto::KEY_BITS);
}

Files& LocalSigningIdentityStore::_files() const { return instance().files(); }

Files::Path LocalSigningIdentityStore::_file(std::string_view ending) const {
    return instance().private_folder() / (_prefix + std::string(ending));
}

// More than a question: it first finishes an interrupted write and repairs each file, so the loop
// mustn't stop at the first hit. One file of the three is enough for true, which keeps
// load_or_create() from making a new identity over the rest of an old one.
bool LocalSigningIdentityStore::_has_files() const {
    _finish_writing();
    bool found = false;
    for (const char* ending : ENDINGS) {
        _files().repair(_file(ending));
        found = _files().exists(_file(ending)) || found;
    }
    return found;
}

bool LocalSigningIdentityStore::_fail(const char* message) {
    error_message = message;
    return false;
}

bool LocalSigningIdentityStore::load_or_create() {
    if (_prefix.empty()) return _fail("Identity storage is not configured.");
    if (_has_files()) return _load();
    return _generation_allowed && _generate();
}

// Without files it returns false and leaves error_message as it was, since having no identity yet
// is no problem to report.
bool LocalSigningIdentityStore::load_existing() { return !_prefix.empty() && _has_files() && _load(); }

bool LocalSigningIdentityStore::is_ready() const {
    return _private_key && Crypto::valid_fingerprint(fingerprint);
}

std::string LocalSigningIdentityStore::get_problem() const {
    if (is_ready() || error_message.empty()) return {};
    if (!_has_files()) return error_message + "\nMake room on the disk and try again.";
    return format("%s\nImport its backup in the data settings, or delete %s.* in %s to get a new identity.",
                  error_message, _prefix, instance().private_folder().string());
}

// The key, public_pem and fingerprint change only after the last check, so a failed load leaves
// them as they were and sets just error_message.
bool LocalSigningIdentityStore::_load() {
    std::array<std::string, 3> texts;
    for (size_t i = 0; i < ENDINGS.size(); ++i)
        if (!_files().exists(_file(ENDINGS[i])))
            return _fail("Identity recovery is required. An identity file is missing.");
    for (size_t i = 0; i < ENDINGS.size(); ++i) {
        const std::optional<std::string> text = _files().read(_file(ENDINGS[i]), MOST_BYTES);
        if (!text) return _fail("Identity recovery is required. Identity files could not be read.");
        texts[i] = *text;
    }
    const std::optional<Dictionary> about = Json::parse_dictionary(texts[2]);
    if (!about) return _fail("Identity recovery is required. Identity metadata is damaged.");
    const std::string pem = Crypto::normalize_public_pem(texts[1]),
                      derived = Crypto::fingerprint_public_pem(pem);
    const Dictionary& metadata = *about;
    if (metadata["format_version"].to_number() != FORMAT_VERSION ||
        metadata["algorithm"] != Crypto::ALGORITHM || metadata["fingerprint"] != derived)
        return _fail("Identity recovery is required. Identity files do not match.");
    std::optional<PrivateKey> key = PrivateKey::from_pem(texts[0]);
    if (!key) return _fail("Identity recovery is required. The private key is damaged.");
    // Metadata and public key can agree while the private key is from another pair; signing with
    // one half and verifying with the other shows it.
    if (!passes_test(key, pem, "identity_self_test", derived))
        return _fail("Identity recovery is required. The key pair does not match.");

    _private_key = std::move(key);
    public_pem = pem;
    fingerprint = derived;
    error_message.clear();
    _maker.reset();
    return true;
}

bool LocalSigningIdentityStore::_generate() {
    const std::unique_ptr<KeyMaker> maker =
        _maker ? std::move(_maker) : std::make_unique<KeyMaker>(Crypto::KEY_BITS);
    const std::optional<PrivateKey> key = maker->take();
    if (!key) return _fail("A signing identity could not be generated.");
    const std::string pem = Crypto::normalize_public_pem(key->public_key().to_pem()),
                      derived = Crypto::fingerprint_public_pem(pem);
    if (!Crypto::valid_fingerprint(derived) || !passes_test(key, pem, "identity_self_test", derived))
        return _fail("The generated signing identity failed verification.");
    if (!_write(key->to_pem(), pem, derived)) {
        _put_back(std::nullopt); // a part of them would keep the next start from making a whole one
        return _fail("The signing identity could not be stored.");
    }
    // Reads the set back instead of keeping the key at hand, so this run uses just what the next
    // start will find.
    return _load();
}

bool LocalSigningIdentityStore::_write(const std::string& private_pem, const std::string& public_pem,
                                       const std::string& fingerprint) {
    const Dictionary metadata{{"format_version", FORMAT_VERSION},
                              {"algorithm", Crypto::ALGORITHM},
                              {"fingerprint", fingerprint},
                              {"created_at_unix", instance().clock().unix_seconds()}};
    // The three belong together: they only take their places once all of them are there.
    const Files& files = _files();
    const Files::Path made = _file(".new");
    files.remove(made);
    // The files bear their final names here already, such as host_identity.key for the prefix
    // host_identity, because _finish_writing() moves them by name. The move to COMPLETE comes
    // last: up to then the old files are untouched, and after it the set can be finished even by a
    // later run.
    const bool is_made = files.make_folder(made, Files::Readers::OWNER) &&
                         files.write(made / _file(".key").filename(), private_pem, Files::Readers::OWNER) &&
                         files.write(made / _file(".pub").filename(), public_pem) &&
                         files.write(made / _file(".json").filename(), Json::write(metadata)) &&
                         files.move(made, _file(COMPLETE));
    if (!is_made) files.remove(made);
    return is_made && _finish_writing();
}

// Can be repeated: files that were moved are no longer listed, and a failed move keeps the folder
// for the next call. It counts on move() replacing a file of the same name, as an install leaves
// the old ones in place.
bool LocalSigningIdentityStore::_finish_writing() const {
    const Files::Path complete = _file(COMPLETE);
    for (const std::string& name : _files().list(complete))
        if (!_files().move(complete / name, complete.parent_path() / name)) return false;
    _files().remove(complete);
    return true;
}

Bytes LocalSigningIdentityStore::sign(std::string_view domain, const List& fields) const {
    return Crypto::sign_fields(_private_key, domain, fields);
}

bool LocalSigningIdentityStore::verify(std::string_view domain, const List& fields,
                                       const Bytes& signature) const {
    return Crypto::verify_fields(Crypto::load_public_key(public_pem), domain, fields, signature);
}

std::optional<LocalSigningIdentityStore::Material>
LocalSigningIdentityStore::export_identity_material() const {
    if (!is_ready()) return std::nullopt;
    return Material{_private_key->to_pem(), public_pem, fingerprint};
}

LocalSigningIdentityStore::InstallResult
LocalSigningIdentityStore::install_identity_material(const std::string& private_pem,
                                                     const std::string& new_public_pem,
                                                     const std::string& expected_fingerprint) {
    // Fingerprint and key pair are tested before the current identity is touched, so a bad import
    // changes nothing.
    const std::string pem = Crypto::normalize_public_pem(new_public_pem),
                      derived = Crypto::fingerprint_public_pem(pem);
    const std::optional<PrivateKey> key = PrivateKey::from_pem(private_pem);
    if (derived != expected_fingerprint || !key ||
        !passes_test(key, pem, "identity_import_self_test", derived))
        return {};

    // An identity that was not needed yet in this run is as precious as a loaded one.
    if (!is_ready()) load_existing();
    if (derived == fingerprint) return {.ok = true, .same = true};
    std::optional<Files::Path> archive;
    // Nothing is overwritten unless the old files were copied. Where there were none, archive
    // stays empty, and _put_back() takes that to mean that no file is to remain.
    if ((is_ready() || _has_files()) && !(archive = _archive())) return {};
    if (!_write(private_pem, pem, derived) || !_load() || fingerprint != derived) {
        _put_back(archive);
        load_existing();
        return {};
    }
    return {.ok = true,
            .archive_path = archive ? std::filesystem::absolute(*archive).string() : std::string()};
}

// Keeps the bytes of all files there are, sound or not. Archives are never deleted.
std::optional<Files::Path> LocalSigningIdentityStore::_archive() {
    const Files::Path folder = _files().free_name(instance().private_folder() / "identity-recovery" /
                                                  (_prefix + "-" + instance().clock().local_date_time()));
    if (!_files().make_folder(folder, Files::Readers::OWNER)) return std::nullopt;
    for (const char* ending : ENDINGS) {
        const Files::Path file = _file(ending);
        // For a ready identity a missing or empty file makes the archive fail, because the copy
        // would be incomplete. One that could not be loaded is kept as it is: if only two of the
        // three files exist, two are copied.
        if (!_files().exists(file) && !is_ready()) continue;
        const std::optional<std::string> bytes = _files().read(file, MOST_BYTES);
        if (!bytes || (bytes->empty() && is_ready()) ||
            !_files().write(folder / file.filename(), *bytes, Files::Readers::OWNER))
            return std::nullopt;
    }
    return folder;
}

// As it was before: the archived files, and none where there was none.
void LocalSigningIdentityStore::_put_back(const std::optional<Files::Path>& archive) {
    // Must go first, or the next _has_files() would move the rest of the failed set over the
    // restored files.
    _files().remove(_file(COMPLETE));
    for (const char* ending : ENDINGS) {
        const Files::Path file = _file(ending);
        // No archive means removing the whole set, as after a failed write in _generate().
        if (!archive || !_files().exists(*archive / file.filename())) {
            _files().remove(file);
        } else if (const std::optional<std::string> bytes =
                       _files().read(*archive / file.filename(), MOST_BYTES)) {
            _files().replace(file, *bytes, Files::Readers::OWNER);
        }
    }
}

// Gives the words that IdentityBackupService::_store() knows. Any prefix but player_identity
// counts as host.
std::string LocalSigningIdentityStore::identity_type() const {
    return _prefix == "player_identity" ? "player" : "host";
}
