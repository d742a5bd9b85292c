#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

// A seeded generator whose answers are the same on every machine, for ever: job boards and tests rely on it.
class Random {
public:
    explicit Random(uint64_t seed = 1) { set_seed(seed); }
    void set_seed(uint64_t seed);

    uint64_t next();
    // From the least to the most, both included.
    int64_t integer(int64_t least, int64_t most);
    // From 0 to below 1.
    double real() { return double(next() >> 11) * 0x1p-53; }
    double real(double least, double most) { return least + (most - least) * real(); }

    // The place of one of these weights, the likelier the greater it is. Nothing, and no draw, when they add
    // up to nothing. A draw on a boundary goes to the lower place.
    std::optional<size_t> pick(std::span<const double> weights);

    // From the last place down, each changes with one at or before it.
    template <class T>
    void shuffle(std::vector<T>& items) {
        for (size_t i = items.size(); i-- > 1;) std::swap(items[i], items[size_t(integer(0, int64_t(i)))]);
    }

private:
    uint64_t _state[4];
};

// Bytes that nobody can foresee; none when the system has none to give.
std::vector<uint8_t> secure_random_bytes(size_t count);
// A seed that nobody can foresee.
uint64_t secure_random_seed();

// A small fixed hash of a text, the same on every machine, for ever.
uint32_t text_hash(std::string_view text);
