/*
 * Draws repeatable numbers from a seed, fetches unforeseeable bytes from OpenSSL and hashes text.
 * integer() and pick() take their randomness from next(), so an extra draw anywhere shifts all
 * answers that follow.
 */
#include "engine/core/Random.h"

#include <bit>
#include <cstring>
#include <numeric>
#include <random>

#include <openssl/rand.h>

// xoshiro256**, filled by splitmix64.
void Random::set_seed(uint64_t seed) {
    // Each part mixes a different value, and the mixing never maps two values to one, so at most
    // one part is zero. A state of zeros alone would give zeros for ever.
    for (uint64_t& part : _state) {
        uint64_t mixed = seed += 0x9E3779B97F4A7C15;
        mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
        part = mixed ^ mixed >> 31;
    }
}

uint64_t Random::next() {
    const uint64_t result = std::rotl(_state[1] * 5, 7) * 9, shifted = _state[1] << 17;
    _state[2] ^= _state[0];
    _state[3] ^= _state[1];
    _state[1] ^= _state[2];
    _state[0] ^= _state[3];
    _state[2] ^= shifted;
    _state[3] = std::rotl(_state[3], 45);
    return result;
}

int64_t Random::integer(int64_t least, int64_t most) {
    if (most <= least) return least;
    const uint64_t count = uint64_t(most) - uint64_t(least) + 1;
    // The full range has 2^64 numbers, which wraps to 0; any draw fits it.
    if (count == 0) return int64_t(next());
    // For ten numbers this is 6, the remainder of 2^64 by 10: draws of 0 to 5 are repeated, and
    // the count of those left divides evenly by ten.
    const uint64_t uneven = (0 - count) % count; // below it the draws would favour the first numbers
    uint64_t draw = next();
    while (draw < uneven) draw = next();
    return int64_t(uint64_t(least) + draw % count);
}

std::optional<size_t> Random::pick(std::span<const double> weights) {
    const double total = std::accumulate(weights.begin(), weights.end(), 0.0);
    // Written this way round, the test refuses a NaN total too.
    if (!(total > 0)) return std::nullopt;
    const double drawn = real() * total;
    double sum = 0;
    for (size_t i = 0; i < weights.size(); ++i)
        if ((sum += weights[i]) >= drawn) return i;
    return weights.size() - 1; // rounding left a crumb
}

std::vector<uint8_t> secure_random_bytes(size_t count) {
    std::vector<uint8_t> bytes(count);
    if (RAND_bytes(bytes.data(), int(count)) != 1) bytes.clear();
    return bytes;
}

uint64_t secure_random_seed() {
    uint64_t seed = 0;
    const std::vector<uint8_t> bytes = secure_random_bytes(sizeof seed);
    if (bytes.empty()) return std::random_device()();
    std::memcpy(&seed, bytes.data(), sizeof seed);
    return seed;
}

// FNV-1a.
uint32_t text_hash(std::string_view text) {
    uint32_t hash = 2166136261u;
    // The cast gives bytes above 127 the same value whether char is signed or not.
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return hash;
}
