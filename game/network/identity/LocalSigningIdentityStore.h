#pragma once

#include <memory>

#include "engine/core/Node.h"
#include "engine/crypto/KeyMaker.h"
#include "engine/system/Files.h"

// A key pair of this device, by whose fingerprint others know its owner. It lies in three files of the
// private folder and is tested whenever it is loaded. Damaged files are never written over: they wait for a
// backup.
class LocalSigningIdentityStore : public Node {
public:
    static constexpr int FORMAT_VERSION = 1;

    std::string fingerprint, public_pem; // empty until a key is loaded
    std::string error_message;           // of the last failure

    // Names the files.
    void configure(const std::string& prefix, bool generation_allowed = true);
    // Begins to make a key when there is none yet, because the identity will soon be needed.
    void prepare();
    bool load_or_create();
    // Never makes a key.
    bool load_existing();
    bool is_ready() const;
    // Why it can't be used, and on a second line what the player can do about it. Empty when nothing is
    // wrong.
    std::string get_problem() const;

    Bytes sign(std::string_view domain, const List& fields) const;
    bool verify(std::string_view domain, const List& fields, const Bytes& signature) const;

    struct Material {
        std::string private_pem, public_pem, fingerprint;
    };
    // For a backup; nothing when no key is loaded.
    std::optional<Material> export_identity_material() const;

    struct InstallResult {
        bool ok = false, same = false;
        std::string archive_path{}; // where the identity that was replaced is kept
    };
    // Puts another identity in the place of this one, or leaves everything as it was.
    InstallResult install_identity_material(const std::string& private_pem, const std::string& public_pem,
                                            const std::string& expected_fingerprint);

    // "player" or "host".
    std::string identity_type() const;

private:
    static constexpr std::array<const char*, 3> ENDINGS{".key", ".pub", ".json"};
    // Names a folder with new files on their way to their places.
    static constexpr const char* COMPLETE = ".complete";

    Files& _files() const;
    Files::Path _file(std::string_view ending) const;
    bool _has_files() const;
    bool _fail(const char* message);
    bool _load();
    bool _generate();
    bool _write(const std::string& private_pem, const std::string& public_pem,
                const std::string& fingerprint);
    // Also what a crash cut short.
    bool _finish_writing() const;
    std::optional<Files::Path> _archive();
    void _put_back(const std::optional<Files::Path>& archive);

    std::string _prefix;
    bool _generation_allowed = true;
    std::optional<PrivateKey> _private_key;
    std::unique_ptr<KeyMaker> _maker;
};
