#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Value.h"

// Helpers for UTF-8 text. Lengths count code points.
namespace Text {

size_t length(std::string_view text);
// Whether a value is a text of such a length, both limits included.
bool has_length(const Value& value, size_t least, size_t most);
// At most so many code points from the beginning.
std::string first(std::string_view text, size_t count);
// Without code points up to 32 at both ends.
std::string trim(std::string_view text);
// Lower case in every script that has one.
std::string lower(std::string_view text);
// What one sees of a text: every blank a plain one, none at its ends, and nothing that takes no room or turns
// the rest of the line around.
std::string visible(std::string_view text);
// The same of no more than its beginning, when somebody else wrote it.
inline std::string visible(std::string_view text, size_t most) { return visible(first(text, most)); }
// For a name within a sentence: in whichever direction it runs, the words around it stay where they are.
std::string embedded(std::string_view text);
// Whether people would take one name for the other.
bool look_alike(std::string_view a, std::string_view b);
std::vector<std::string> split(std::string_view text, char at);
// What people wrote into a file, without empty lines and those that begin with '#'.
struct Line {
    int number;    // in the file, from 1 on
    size_t indent; // how far in it begins
    std::string text;
};
std::vector<Line> lines(std::string_view text);
bool is_valid_utf8(std::string_view text);
// The text with whatever is not UTF-8 replaced.
std::string valid_utf8(std::string_view text);
std::u32string code_points(std::string_view text);
std::string from_code_points(std::u32string_view points);

std::string to_hex(std::span<const uint8_t> bytes);
// True for that many lower-case hex digits and nothing else.
bool is_hex(std::string_view text, size_t digits);

// As people sort: without regard to case, and "fish 9" before "fish 10".
bool natural_less(std::string_view a, std::string_view b);

} // namespace Text

// One argument of format().
class FormatArgument {
public:
    template <std::integral T>
    FormatArgument(T value) : _value(int64_t(value)) {}
    FormatArgument(double value) : _value(value) {}
    FormatArgument(std::string_view value) : _value(value) {}
    FormatArgument(const std::string& value) : _value(std::string_view(value)) {}
    FormatArgument(const char* value) : _value(std::string_view(value)) {}

    // Appends this as told by what stands between % and the letter.
    void append_to(std::string& out, std::string_view flags, char letter) const;

private:
    std::variant<int64_t, double, std::string_view> _value;
};

std::string format_list(std::string_view pattern, std::span<const FormatArgument> arguments);

// "%s caught %d fish": %s, %d, %x and %f with width, 0, + and precision, always with a decimal point.
template <class... Arguments>
std::string format(std::string_view pattern, const Arguments&... arguments) {
    const std::array<FormatArgument, sizeof...(Arguments)> list{FormatArgument(arguments)...};
    return format_list(pattern, list);
}
