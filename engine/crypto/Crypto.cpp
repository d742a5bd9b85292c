/*
 * Draws randomness from the system, hashes with SHA-256 and turns bytes into hex or base64, with
 * libcrypto doing the hashing and the base64. Nothing is kept between calls. Both forms of
 * random_id rest on random_bytes and both forms of sha256 on sha256_bytes.
 */
#include "engine/crypto/Crypto.h"

#include <cstdio>
#include <cstdlib>

#include <openssl/evp.h>

#include "engine/core/Random.h"
#include "engine/core/Text.h"

namespace Crypto {

Bytes random_bytes(size_t count) {
    Bytes bytes = secure_random_bytes(count);
    if (bytes.size() == count) return bytes;
    std::fputs("The system gives no secure random numbers.\n", stderr);
    std::abort();
}

std::string random_id(size_t bytes) { return Text::to_hex(random_bytes(bytes)); }
std::string random_id(std::string_view kind) { return format("%s:%s", kind, random_id()); }

Bytes sha256_bytes(std::span<const uint8_t> bytes) {
    Bytes hash(32);
    EVP_Digest(bytes.data(), bytes.size(), hash.data(), nullptr, EVP_sha256(), nullptr);
    return hash;
}

std::string sha256(std::span<const uint8_t> bytes) { return Text::to_hex(sha256_bytes(bytes)); }

std::string sha256(std::string_view text) {
    return sha256(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

std::string to_base64(std::span<const uint8_t> bytes) {
    // Every 3 bytes begun become 4 characters, and EVP_EncodeBlock writes a zero byte behind them.
    // So 4 bytes need room for 9, and resize cuts that to 8.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(
        size_t(EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), int(bytes.size()))));
    return text;
}

std::optional<Bytes> from_base64(std::string_view text) {
    if (text.size() % 4 != 0) return std::nullopt;
    Bytes bytes(text.size() / 4 * 3);
    if (EVP_DecodeBlock(bytes.data(), reinterpret_cast<const uint8_t*>(text.data()), int(text.size())) < 0)
        return std::nullopt;
    // EVP_DecodeBlock counts padding as zero bytes: "TQ==" gives 3, of which 2 go here.
    const int filled = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    bytes.erase(bytes.end() - filled, bytes.end());
    return bytes;
}

} // namespace Crypto
