#pragma once

#include "engine/core/Value.h"

// JSON as text for files and signed records. Reals read back bit for bit, and 3.0 stays a real.
namespace Json {

struct Limits {
    size_t bytes = 64u << 20;
    int depth = 64;
};

// Nothing when the text is not JSON, too long or too deep. Never throws.
std::optional<Value> parse(std::string_view text, const Limits& limits = {});
// Nothing also when it is JSON but no dictionary, which is what every file of the game holds.
std::optional<Dictionary> parse_dictionary(std::string_view text, const Limits& limits = {});

enum class Keys { AS_ADDED, SORTED };

// Indented with tabs.
std::string write(const Value& value, Keys keys = Keys::AS_ADDED);
// On one line, without spaces.
std::string write_compact(const Value& value, Keys keys = Keys::AS_ADDED);

// A text as it is, anything else as write_compact gives it.
std::string text_of(const Value& value);

} // namespace Json
