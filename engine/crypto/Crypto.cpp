#include "engine/crypto/Crypto.h"

#include <cstdio>
#include <cstdlib>

#include <openssl/evp.h>
#include <openssl/rand.h>

#include "engine/core/Text.h"

namespace Crypto {

Bytes random_bytes(size_t count) {
    Bytes bytes(count);
    if (RAND_bytes(bytes.data(), int(count)) == 1) return bytes;
    // Ids that can be guessed would be worse than no game.
    std::fputs("The system gives no secure random numbers.\n", stderr);
    std::abort();
}

std::string random_id(size_t bytes) { return Text::to_hex(random_bytes(bytes)); }

std::string sha256(std::span<const uint8_t> bytes) {
    std::array<uint8_t, 32> hash;
    EVP_Digest(bytes.data(), bytes.size(), hash.data(), nullptr, EVP_sha256(), nullptr);
    return Text::to_hex(hash);
}

std::string sha256(std::string_view text) {
    return sha256(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

} // namespace Crypto
