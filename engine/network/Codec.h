#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/Value.h"

// The same without what nobody can see of places and shares, but which would cost some bytes each.
Value rounded_for_the_wire(const Value& value);

// Turns values into few bytes and back, bit for bit. Both ends must know the same keys.
class Codec {
public:
    // What a sender may make us build.
    struct Limits {
        size_t values = 1 << 20;
        int depth = 16;
    };

    Codec() = default;
    Codec(Codec&&) = default;
    Codec& operator=(Codec&&) = default;
    // Keys that repeat in many records travel as their place in this list. Add new ones at its end.
    explicit Codec(std::vector<std::string> known_keys);

    void write(const Value& value, Bytes& out) const;
    // Nothing unless the bytes are exactly one well-formed value within the limits.
    std::optional<Value> read(std::span<const uint8_t> bytes, const Limits& limits) const;
    std::optional<Value> read(std::span<const uint8_t> bytes) const { return read(bytes, Limits()); }

private:
    class Writer;
    class Reader;

    std::vector<std::string> _keys;
    std::unordered_map<std::string_view, size_t> _key_numbers;
};
