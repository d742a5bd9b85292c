/*
 * Takes UTF-8 apart into code points and puts it together again, and builds the cleaning,
 * comparing and sorting of texts upon that. next_point does all the decoding: it moves a view
 * forward, so its callers loop until the view is empty, and broken input still costs one byte a
 * step, so that they end. Texts rebuilt from its points are valid UTF-8, with U+FFFD for broken
 * bytes, while first, trim and split hand back the bytes as they were. Apart from this,
 * format_list walks a pattern and lets each FormatArgument write itself.
 */
#include "engine/core/Text.h"

#include <cwctype>

namespace {

constexpr char32_t REPLACEMENT = 0xFFFD;

// Takes one code point off the front; REPLACEMENT and one byte when there is none.
char32_t next_point(std::string_view& text, bool& valid) {
    const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    // The text must not be empty, as its first byte is read at once. That byte tells the length;
    // continuation bytes, 0xC0, 0xC1 and all from 0xF5 on can begin nothing and give 0.
    const unsigned char lead = byte(0);
    const size_t size = lead < 0x80                   ? 1
                        : lead >= 0xC2 && lead < 0xE0 ? 2
                        : lead >= 0xE0 && lead < 0xF0 ? 3
                        : lead >= 0xF0 && lead < 0xF5 ? 4
                                                      : 0;
    // Masks off the bits that tell the length: for C3 A9, 0xC3 & 0x1F is 3, and 3 << 6 | 0x29
    // makes 0xE9. A single byte is taken whole, since the mask for size 1 would drop a bit.
    char32_t point = size == 1 ? lead : lead & (0x7F >> size);
    valid = size > 0 && size <= text.size();
    for (size_t i = 1; valid && i < size; ++i) {
        valid = (byte(i) & 0xC0) == 0x80;
        point = point << 6 | (byte(i) & 0x3F);
    }
    constexpr char32_t SMALLEST[] = {0, 0, 0x80, 0x800, 0x10000};
    // Refuses a point written with more bytes than it needs, such as E0 80 80 for 0, and the
    // surrogates, which UTF-8 does not allow.
    valid = valid && point >= SMALLEST[size] && point <= 0x10FFFF && (point < 0xD800 || point > 0xDFFF);
    text.remove_prefix(valid ? size : 1);
    return valid ? point : REPLACEMENT;
}

void append_point(std::string& out, char32_t point) {
    if (point < 0x80) {
        out += char(point);
        return;
    }
    const int more = point < 0x800 ? 1 : point < 0x10000 ? 2 : 3;
    // Sets one leading 1 for each byte of the sequence: with more = 2 the mark is 0xE0, so 0x20AC
    // becomes E2 82 AC.
    out += char((0xFF00 >> (more + 1) & 0xFF) | point >> 6 * more);
    for (int i = more - 1; i >= 0; --i) out += char(0x80 | (point >> 6 * i & 0x3F));
}

// Lower case of the scripts that have two cases, without the system's locale.
char32_t lower_point(char32_t c) {
    if (c < 0x80) return c >= 'A' && c <= 'Z' ? c + 32 : c;
    if ((c >= 0xC0 && c <= 0xDE && c != 0xD7) || (c >= 0x391 && c <= 0x3AB) || (c >= 0x410 && c <= 0x42F))
        return c + 32;
    if (c >= 0x400 && c <= 0x40F) return c + 80;
    if (c >= 0x531 && c <= 0x556) return c + 48;
    if (c >= 0x10A0 && c <= 0x10C5) return c + 7264;
    if (c == 0x178) return 0xFF;
    // Must come before pairs_even, whose range holds 0x130 and would turn it into 0x131.
    if (c == 0x130) return 'i';
    if (c == 0x386) return 0x3AC;
    if (c >= 0x388 && c <= 0x38A) return c + 37;
    if (c == 0x38C) return 0x3CC;
    if (c == 0x38E || c == 0x38F) return c + 63;
    const bool pairs_even = (c >= 0x100 && c <= 0x137) || (c >= 0x14A && c <= 0x177) ||
                            (c >= 0x1DE && c <= 0x1EF) || (c >= 0x1F8 && c <= 0x21F) ||
                            (c >= 0x222 && c <= 0x233) || (c >= 0x460 && c <= 0x481) ||
                            (c >= 0x48A && c <= 0x4BF) || (c >= 0x4D0 && c <= 0x52F) ||
                            (c >= 0x1E00 && c <= 0x1E95) || (c >= 0x1EA0 && c <= 0x1EFF);
    const bool pairs_odd = (c >= 0x139 && c <= 0x148) || (c >= 0x179 && c <= 0x17E) ||
                           (c >= 0x1CD && c <= 0x1DC) || (c >= 0x4C1 && c <= 0x4CE);
    // Where capitals are even, setting the last bit turns 0x100 into 0x101 and leaves 0x101 alone;
    // where they are odd, 0x139 goes to 0x13A.
    if (pairs_even) return c | 1;
    if (pairs_odd) return c % 2 == 1 ? c + 1 : c;
    return c;
}

struct Range {
    char32_t first, last;
};
// Marks of control and direction, joiners, selectors of a form, and letters that only fill a place.
constexpr Range INVISIBLE[] = {{0x7F, 0x9F},       {0xAD, 0xAD},      {0x34F, 0x34F},   {0x61C, 0x61C},
                               {0x115F, 0x1160},   {0x17B4, 0x17B5},  {0x180B, 0x180F}, {0x200B, 0x200F},
                               {0x2028, 0x202E},   {0x2060, 0x206F},  {0x3164, 0x3164}, {0xFE00, 0xFE0F},
                               {0xFEFF, 0xFEFF},   {0xFFA0, 0xFFA0},  {0xFFF0, 0xFFFB}, {0x1BCA0, 0x1BCA3},
                               {0x1D173, 0x1D17A}, {0xE0000, 0xE0FFF}};
constexpr Range BLANK[] = {{0, 0x20},        {0xA0, 0xA0},     {0x1680, 0x1680}, {0x2000, 0x200A},
                           {0x202F, 0x202F}, {0x205F, 0x205F}, {0x2800, 0x2800}, {0x3000, 0x3000}};

bool is_in(std::span<const Range> ranges, char32_t c) {
    return std::ranges::any_of(ranges,
                               [c](const Range& range) { return c >= range.first && c <= range.last; });
}

bool is_digit(char32_t c) { return c >= '0' && c <= '9'; }

} // namespace

namespace Text {

std::u32string code_points(std::string_view text) {
    std::u32string points;
    bool valid;
    while (!text.empty()) points += next_point(text, valid);
    return points;
}

std::string from_code_points(std::u32string_view points) {
    std::string out;
    for (const char32_t point : points) append_point(out, point);
    return out;
}

size_t length(std::string_view text) {
    size_t count = 0;
    for (bool valid; !text.empty(); ++count) next_point(text, valid);
    return count;
}

// A value that is no text fails even when least is 0.
bool has_length(const Value& value, size_t least, size_t most) {
    const std::string* text = value.to_text();
    const size_t count = text ? length(*text) : 0;
    return text && count >= least && count <= most;
}

std::string first(std::string_view text, size_t count) {
    std::string_view rest = text;
    for (bool valid; count > 0 && !rest.empty(); --count) next_point(rest, valid);
    // What next_point has left in rest is cut off, so no code point is split and broken bytes are
    // copied unchanged.
    return std::string(text.substr(0, text.size() - rest.size()));
}

// The casts matter where char is signed: bytes from 0x80 on would be negative there and be trimmed
// like blanks.
std::string trim(std::string_view text) {
    while (!text.empty() && static_cast<unsigned char>(text.front()) <= 32) text.remove_prefix(1);
    while (!text.empty() && static_cast<unsigned char>(text.back()) <= 32) text.remove_suffix(1);
    return std::string(text);
}

std::string lower(std::string_view text) {
    std::string out;
    bool valid;
    while (!text.empty()) append_point(out, lower_point(next_point(text, valid)));
    return out;
}

std::string visible(std::string_view text) {
    if (std::ranges::all_of(text, [](char c) { return c >= 0x20 && c < 0x7F; })) return trim(text);
    std::u32string points = code_points(text);
    std::erase_if(points, [](char32_t c) { return is_in(INVISIBLE, c); });
    std::ranges::replace_if(
        points, [](char32_t c) { return is_in(BLANK, c); }, U' ');
    // Trimming comes last, as only now are all blanks plain spaces, with no invisible mark outside
    // them to stop it.
    return trim(from_code_points(points));
}

// The marks are U+2068 and U+2069, which visible removes, so a name is cleaned first and embedded
// afterwards.
std::string embedded(std::string_view text) { return "\u2068" + std::string(text) + "\u2069"; }

bool look_alike(std::string_view a, std::string_view b) { return lower(visible(a)) == lower(visible(b)); }

std::vector<std::string> split(std::string_view text, char at) {
    std::vector<std::string> parts;
    for (;;) {
        const size_t end = text.find(at);
        parts.emplace_back(text.substr(0, end));
        if (end == text.npos) return parts;
        text.remove_prefix(end + 1);
    }
}

std::vector<Line> lines(std::string_view text) {
    std::vector<Line> lines;
    int number = 0;
    for (const std::string& raw : split(text, '\n')) {
        // Counts skipped lines as well, so that messages name the line as an editor shows it.
        ++number;
        const std::string line = trim(raw);
        if (!line.empty() && !line.starts_with('#'))
            lines.push_back({number, raw.find_first_not_of(" \t"), line});
    }
    return lines;
}

bool is_valid_utf8(std::string_view text) {
    bool valid = true;
    while (valid && !text.empty()) next_point(text, valid);
    return valid;
}

std::string valid_utf8(std::string_view text) {
    return is_valid_utf8(text) ? std::string(text) : from_code_points(code_points(text));
}

std::string to_hex(std::span<const uint8_t> bytes) {
    constexpr char DIGITS[] = "0123456789abcdef";
    std::string out;
    out.reserve(bytes.size() * 2);
    for (const uint8_t byte : bytes) {
        out += DIGITS[byte >> 4];
        out += DIGITS[byte & 15];
    }
    return out;
}

bool is_hex(std::string_view text, size_t digits) {
    return text.size() == digits && text.find_first_not_of("0123456789abcdef") == text.npos;
}

bool natural_less(std::string_view a, std::string_view b) {
    const std::u32string x = code_points(lower(visible(a))), y = code_points(lower(visible(b)));
    size_t i = 0, j = 0;
    while (i < x.size() && j < y.size()) {
        // Runs of digits compare as numbers without being converted, so no length overflows:
        // leading zeros go, then the longer run is greater, then the digits decide. "fish 9" comes
        // before "fish 10" because one digit is fewer than two.
        if (is_digit(x[i]) && is_digit(y[j])) {
            while (i < x.size() && x[i] == '0') ++i;
            while (j < y.size() && y[j] == '0') ++j;
            size_t end_i = i, end_j = j;
            while (end_i < x.size() && is_digit(x[end_i])) ++end_i;
            while (end_j < y.size() && is_digit(y[end_j])) ++end_j;
            if (end_i - i != end_j - j) return end_i - i < end_j - j;
            const int order = x.compare(i, end_i - i, y, j, end_j - j);
            if (order != 0) return order < 0;
            i = end_i;
            j = end_j;
        } else if (x[i] != y[j]) {
            return x[i] < y[j];
        } else {
            ++i;
            ++j;
        }
    }
    // At least one side has ended, and the lesser is the one that ran out first. Whole sizes would
    // mislead after skipped zeros: "a007" comes before "a7b". "7" and "07" come out equal, neither
    // less.
    return x.size() - i < y.size() - j;
}

} // namespace Text

// The kind of the value counts before the letter: a text ignores it, an integer heeds x and f, and
// a real heeds only f and otherwise takes the shortest form that reads back the same.
void FormatArgument::append_to(std::string& out, std::string_view flags, char letter) const {
    const size_t point = flags.find('.');
    const auto number = [](std::string_view digits) {
        int value = 0;
        std::from_chars(digits.data(), digits.data() + digits.size(), value);
        return value;
    };
    // For "+08.2" this is "+08": the sign is taken off first, then the leading 0 sets the fill,
    // and "08" still reads as 8.
    std::string_view width_text = flags.substr(0, point);
    const bool sign = width_text.starts_with('+');
    if (sign) width_text.remove_prefix(1);
    const char fill = width_text.starts_with('0') ? '0' : ' ';
    const size_t width = number(width_text);
    const int precision = point == flags.npos ? 6 : number(flags.substr(point + 1));

    std::string text;
    char digits[400];
    const auto real = std::get_if<double>(&_value);
    const auto integer = std::get_if<int64_t>(&_value);
    if (const auto words = std::get_if<std::string_view>(&_value)) {
        text = *words;
    } else if (letter == 'f') {
        const double value = real ? *real : double(*integer);
        const auto end =
            std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed, precision).ptr;
        text.assign(digits, end);
    } else if (real) {
        text.assign(digits, std::to_chars(digits, digits + sizeof digits, *real).ptr);
    } else {
        text.assign(digits,
                    std::to_chars(digits, digits + sizeof digits, *integer, letter == 'x' ? 16 : 10).ptr);
    }
    if (sign && !text.starts_with('-')) text.insert(0, 1, '+');
    // Zeros go between sign and digits, so "%+05d" makes "+0042" of 42; spaces go in front of the
    // sign.
    const size_t after_sign = fill == '0' && (text.starts_with('-') || text.starts_with('+')) ? 1 : 0;
    if (text.size() < width) text.insert(after_sign, width - text.size(), fill);
    out += text;
}

std::string format_list(std::string_view pattern, std::span<const FormatArgument> arguments) {
    std::string out;
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] != '%') {
            out += pattern[i];
        } else if (i + 1 < pattern.size() && pattern[i + 1] == '%') {
            out += '%';
            ++i;
        } else {
            // Everything up to the next of these letters counts as flags, so a literal percent
            // sign is written "%%".
            const size_t letter = pattern.find_first_of("sdxf", i);
            if (letter == pattern.npos || arguments.empty()) {
                // With no letter or no argument left, the % is copied like any other character.
                // Arguments left over are ignored.
                out += pattern[i];
                continue;
            }
            arguments.front().append_to(out, pattern.substr(i + 1, letter - i - 1), pattern[letter]);
            arguments = arguments.subspan(1);
            i = letter;
        }
    }
    return out;
}
