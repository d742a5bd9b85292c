/*
 * Turns a statement into one exact run of bytes, hashes it and signs or checks the hash, and
 * brings public keys to one written form so that their fingerprints can be compared. Signing and
 * checking both go through canonical_bytes and digest, so the two sides meet on the same hash.
 * Failure travels along that path as an empty result, which each step tests before it goes on.
 * Nothing is kept between calls.
 */
#include "game/network/identity/NetworkIdentityCrypto.h"

#include "engine/core/Text.h"
#include "engine/crypto/Crypto.h"

namespace {

// These numbers go into the signed bytes, so renumbering them would make existing signatures fail.
enum Kind : uint8_t { TEXT = 1, INTEGER, BOOLEAN, BYTES };

// The highest byte first.
void append_number(Bytes& out, uint64_t number, int size) {
    // With size 4, 300 becomes 00 00 01 2C, whatever the byte order of the machine.
    for (int shift = 8 * (size - 1); shift >= 0; shift -= 8) out.push_back(uint8_t(number >> shift));
}

// The length in front keeps neighbours apart: without it the texts "ab", "c" and "a", "bc" would
// give the same bytes.
template <class Range>
void append_counted(Bytes& out, const Range& bytes) {
    append_number(out, bytes.size(), 4);
    out.insert(out.end(), bytes.begin(), bytes.end());
}

struct FieldWriter {
    Bytes& out;

    bool operator()(const std::string& text) const {
        out.push_back(TEXT);
        append_counted(out, text);
        return true;
    }
    bool operator()(int64_t number) const {
        out.push_back(INTEGER);
        // A negative number goes out in two's complement, so -1 is eight bytes of FF.
        append_number(out, uint64_t(number), 8);
        return true;
    }
    bool operator()(bool value) const {
        out.insert(out.end(), {BOOLEAN, uint8_t(value)});
        return true;
    }
    bool operator()(const Bytes& bytes) const {
        out.push_back(BYTES);
        append_counted(out, bytes);
        return true;
    }
    // Takes any type without an overload of its own. A double would land here too, because the
    // template fits it exactly and so wins over a conversion to int64_t.
    template <class Other>
    bool operator()(const Other&) const {
        return false;
    }
};

std::string upper_hex(std::string_view digits) {
    std::string text(digits);
    for (char& c : text)
        if (c >= 'a') c = char(c - 'a' + 'A');
    return text;
}

} // namespace

// Makes every line end a single \n, and ends the text with exactly one: "A\r\nB\rC" becomes
// "A\nB\nC\n". Text that is blank after trimming stays empty, which callers take as having no key.
std::string NetworkIdentityCrypto::normalize_public_pem(std::string_view text) {
    std::string lines;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\r')
            lines += text[i];
        else if (i + 1 == text.size() || text[i + 1] != '\n')
            lines += '\n';
    }
    lines = Text::trim(lines);
    return lines.empty() ? lines : lines + '\n';
}

std::string NetworkIdentityCrypto::fingerprint_public_pem(std::string_view text) {
    const std::string normalized = normalize_public_pem(text);
    return normalized.empty() ? std::string() : Crypto::sha256(normalized);
}

std::optional<PublicKey> NetworkIdentityCrypto::load_public_key(std::string_view text) {
    const std::string normalized = normalize_public_pem(text);
    if (normalized.empty() || normalized.size() > MAX_PUBLIC_KEY_BYTES) return std::nullopt;
    const std::optional<PublicKey> key = PublicKey::from_pem(normalized);
    // Writing the key out again and comparing turns down text that parses but is laid out
    // differently.
    return key && key->to_pem() == normalized ? key : std::nullopt;
}

bool NetworkIdentityCrypto::valid_fingerprint(const Value& value) {
    const std::string* text = value.to_text();
    return text && Text::is_hex(*text, FINGERPRINT_LENGTH);
}

std::string NetworkIdentityCrypto::format_fingerprint(std::string_view fingerprint, int groups) {
    if (!valid_fingerprint(fingerprint)) return "Unavailable";
    std::string text;
    // At most 8 groups, so 32 of the 64 digits; a count of 0 or less still shows one group.
    for (int group = 0; group < std::clamp(groups, 1, 8); ++group)
        text += (group ? "-" : "") + upper_hex(fingerprint.substr(size_t(group) * 4, 4));
    return text;
}

std::string NetworkIdentityCrypto::compact_suffix(std::string_view fingerprint) {
    return valid_fingerprint(fingerprint) ? upper_hex(fingerprint.substr(FINGERPRINT_LENGTH - 6)) : "??????";
}

std::string NetworkIdentityCrypto::secure_id(int byte_count) { return Crypto::random_id(size_t(byte_count)); }

// The prefix, version and domain come first, so a signature made for one domain doesn't fit
// another. They give at least 12 bytes of lengths, so an empty result can only mean a field that
// can't be written.
Bytes NetworkIdentityCrypto::canonical_bytes(std::string_view domain, const List& fields) {
    Bytes out;
    for (const std::string_view piece : {DOMAIN_PREFIX, IDENTITY_VERSION, domain}) append_counted(out, piece);
    for (const Value& field : fields)
        if (!field.visit(FieldWriter{out})) return {};
    return out;
}

Bytes NetworkIdentityCrypto::digest(std::string_view domain, const List& fields) {
    const Bytes bytes = canonical_bytes(domain, fields);
    return bytes.empty() ? Bytes() : Crypto::sha256_bytes(bytes);
}

Bytes NetworkIdentityCrypto::sign_fields(const std::optional<PrivateKey>& key, std::string_view domain,
                                         const List& fields) {
    // Without a key the hash stays empty, so the key is not touched below.
    const Bytes hash = key ? digest(domain, fields) : Bytes();
    return hash.empty() ? Bytes() : key->sign(hash);
}

bool NetworkIdentityCrypto::verify_fields(const std::optional<PublicKey>& key, std::string_view domain,
                                          const List& fields, const Bytes& signature) {
    if (!key || signature.empty() || signature.size() > MAX_SIGNATURE_BYTES) return false;
    const Bytes hash = digest(domain, fields);
    return !hash.empty() && key->verify(hash, signature);
}
