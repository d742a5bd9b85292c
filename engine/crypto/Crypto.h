#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/core/Value.h"

// Chance that nobody can foresee, and hashes that nobody can forge.
namespace Crypto {

// Ends the program when the system has none to give: what can be guessed would be worse than no game.
Bytes random_bytes(size_t count);
// Lower-case hex of so many random bytes.
std::string random_id(size_t bytes = 16);
std::string random_id(std::string_view kind); // such as "letter:9f02…"

// 64 lower-case hex digits.
std::string sha256(std::span<const uint8_t> bytes);
std::string sha256(std::string_view text);
// The 32 bytes themselves.
Bytes sha256_bytes(std::span<const uint8_t> bytes);

// With "=" at its end.
std::string to_base64(std::span<const uint8_t> bytes);
// Nothing when it is none.
std::optional<Bytes> from_base64(std::string_view text);

} // namespace Crypto
