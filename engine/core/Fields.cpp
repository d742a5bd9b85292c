/*
 * Turns the text of a scene field into a typed value, with one read_field() for each type that
 * Fields::add() can meet. Numbers must fill their whole text, and vectors are split into words
 * first. On false the value may already be altered; Fields::add() therefore reads into a local and
 * touches the node only on success.
 */
#include "engine/core/Fields.h"

#include "engine/core/Text.h"

namespace {

// Words between spaces; "two words" in quotes are one.
std::vector<std::string> words_of(std::string_view text) {
    std::vector<std::string> words;
    while (true) {
        const size_t start = text.find_first_not_of(" \t");
        if (start == text.npos) return words;
        text.remove_prefix(start);
        const bool quoted = text.front() == '"';
        // A quote that is never closed runs to the end of the text. One in the middle of a word
        // opens nothing: a"b c" gives two words.
        const size_t end = quoted ? std::min(text.find('"', 1), text.size())
                                  : std::min(text.find_first_of(" \t"), text.size());
        words.emplace_back(text.substr(quoted, end - quoted));
        text.remove_prefix(std::min(end + quoted, text.size()));
    }
}

template <class Number>
bool read_number(std::string_view text, Number& value) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // from_chars() stops at the first character that doesn't fit, so "12px" reads 12 but is
    // refused for what remains. Leading spaces and a plus sign are refused too.
    return error == std::errc() && end == text.data() + text.size();
}

template <class Vector>
bool read_vector(std::string_view text, Vector& value) {
    const std::vector<std::string> words = words_of(text);
    // The count must match exactly: "10 20 30" is no Vec2.
    if (int(words.size()) != Vector::length()) return false;
    for (int i = 0; i < Vector::length(); ++i)
        if (!read_number(words[size_t(i)], value[i])) return false;
    return true;
}

} // namespace

bool read_field(std::string_view text, bool& value) {
    value = text == "true";
    return value || text == "false";
}

bool read_field(std::string_view text, int& value) { return read_number(text, value); }
bool read_field(std::string_view text, int64_t& value) { return read_number(text, value); }
bool read_field(std::string_view text, float& value) { return read_number(text, value); }
bool read_field(std::string_view text, double& value) { return read_number(text, value); }
bool read_field(std::string_view text, Vec2& value) { return read_vector(text, value); }
bool read_field(std::string_view text, Vec2i& value) { return read_vector(text, value); }
bool read_field(std::string_view text, Vec3& value) { return read_vector(text, value); }

bool read_field(std::string_view text, std::string& value) {
    value.clear();
    if (!text.starts_with('"')) {
        value = text;
        return true;
    }
    for (size_t i = 1; i < text.size(); ++i) {
        // The closing quote must be the last character; anything after it makes the text invalid.
        if (text[i] == '"') return i + 1 == text.size();
        // \n becomes a line break, and any other escaped character stands for itself, so \" puts a
        // quote inside the text.
        if (text[i] == '\\' && i + 1 < text.size()) {
            ++i;
            value += text[i] == 'n' ? '\n' : text[i];
        } else {
            value += text[i];
        }
    }
    return false;
}

bool read_field(std::string_view text, std::vector<std::string>& value) {
    value = words_of(text);
    return true;
}

bool read_field(std::string_view text, Color& value) {
    const size_t times = text.find('*');
    float opacity = 1;
    if (times != text.npos && !read_number(text.substr(times + 1), opacity)) return false;
    text = text.substr(0, times);
    value = Color::from_hex(text);
    // Multiplies the opacity that the hex digits gave: "ffd16680*0.5" ends at about a quarter.
    value.a *= opacity;
    return (text.size() == 6 || text.size() == 8) &&
           text.find_first_not_of("0123456789abcdefABCDEF") == text.npos;
}
