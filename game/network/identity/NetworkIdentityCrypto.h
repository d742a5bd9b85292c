#pragma once

#include <optional>

#include "engine/crypto/SigningKey.h"

// What everybody must agree on to know each other again: how a key is written, what its fingerprint is, and
// which bytes are signed. A statement is a domain, which says what it is about, and a list of fields.
class NetworkIdentityCrypto {
public:
    static constexpr std::string_view ALGORITHM = "RSA-3072-SHA256";
    static constexpr int KEY_BITS = 3072;
    static constexpr size_t FINGERPRINT_LENGTH = 64;
    static constexpr size_t MAX_PUBLIC_KEY_BYTES = 8192;
    static constexpr size_t MAX_SIGNATURE_BYTES = 1024;
    static constexpr std::string_view DOMAIN_PREFIX = "KELPMOOR";
    static constexpr std::string_view IDENTITY_VERSION = "identity_v1";

    // ---- Keys and fingerprints

    // The one way in which a key's text is hashed, sent and stored.
    static std::string normalize_public_pem(std::string_view text);
    // Of the normalized text; empty for an empty one.
    static std::string fingerprint_public_pem(std::string_view text);
    // Only from the text that we write for it ourselves, or one key would have many fingerprints.
    static std::optional<PublicKey> load_public_key(std::string_view text);
    static bool valid_fingerprint(const Value& value);

    // "0123-4567-89AB-CDEF-0123", or "Unavailable".
    static std::string format_fingerprint(std::string_view fingerprint, int groups = 5);
    // The last six digits, or "??????".
    static std::string compact_suffix(std::string_view fingerprint);
    static std::string secure_id(int byte_count = 16);

    // ---- Signed statements

    // Empty when a field is neither a text, a whole number, a boolean nor bytes.
    static Bytes canonical_bytes(std::string_view domain, const List& fields);
    static Bytes digest(std::string_view domain, const List& fields);
    static Bytes sign_fields(const std::optional<PrivateKey>& key, std::string_view domain,
                             const List& fields);
    static bool verify_fields(const std::optional<PublicKey>& key, std::string_view domain,
                              const List& fields, const Bytes& signature);
};
