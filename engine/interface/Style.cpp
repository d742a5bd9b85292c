/*
 * Reads the words in which scenes and themes write margins, corners and whole box styles. The
 * reader of StateStyle splits the text and takes words from the front: a fill if there is one,
 * then parts that begin with a name. The reader of Style goes through that one and keeps only the
 * box.
 */
#include "engine/interface/Style.h"

#include "engine/core/Fields.h"

namespace {

// Numbers from a place in a list of words, as many as there are.
std::vector<float> numbers_at(std::span<const std::string> words) {
    // Stops at the first word that is no number, so the caller learns from the count how far it
    // got.
    std::vector<float> numbers;
    for (const std::string& word : words) {
        float number;
        if (!read_field(word, number)) break;
        numbers.push_back(number);
    }
    return numbers;
}

// Three numbers fit no pattern and are refused, as are none.
bool make_sides(const std::vector<float>& numbers, Sides& sides) {
    if (numbers.size() == 1)
        sides = Sides(numbers[0]);
    else if (numbers.size() == 2)
        sides = Sides(numbers[0], numbers[1]);
    else if (numbers.size() == 4)
        sides = Sides(numbers[0], numbers[1], numbers[2], numbers[3]);
    else
        return false;
    return true;
}

bool make_corners(const std::vector<float>& numbers, Corners& corners) {
    if (numbers.size() == 1)
        corners = numbers[0];
    else if (numbers.size() == 4)
        corners = {numbers[0], numbers[1], numbers[2], numbers[3]};
    else
        return false;
    return true;
}

} // namespace

Style Style::from(std::string_view text) {
    Style style;
    return read_field(text, style) ? style : Style();
}

bool read_field(std::string_view text, Sides& value) {
    std::vector<std::string> words;
    read_field(text, words);
    const std::vector<float> numbers = numbers_at(words);
    // Comparing the counts refuses a stray word: "8 wide" has two words but one number.
    return numbers.size() == words.size() && make_sides(numbers, value);
}

bool read_field(std::string_view text, Style& value) {
    StateStyle with_caption;
    if (!read_field(text, with_caption) || text.find("text") != text.npos) return false;
    // Written only once the whole has been read, so a failure leaves value as it was.
    value = with_caption.box;
    return true;
}

bool read_field(std::string_view text, StateStyle& value) {
    value = {};
    Style& box = value.box;
    std::vector<std::string> all;
    read_field(text, all);
    std::span<const std::string> words = all;
    if (!words.empty() && read_field(words[0], box.fill))
        words = words.subspan(1);
    else
        box.fill = {0, 0, 0, 0};

    while (!words.empty()) {
        const std::string& name = words[0];
        words = words.subspan(1);
        // A colour may look like a number, so each part takes only as many as it knows.
        const bool has_four = name == "margins" || name == "radius";
        const size_t most = has_four ? 4 : name == "shadow" ? 3 : name == "text" ? 0 : 1;
        // In "shadow 2 0 4 00000044" the limit of three leaves 00000044 for the colour. In
        // "margins 8 border 3 f2fcfc" the word border ends the numbers after one.
        const std::vector<float> numbers = numbers_at(words.first(std::min(most, words.size())));
        words = words.subspan(numbers.size());
        if (name == "margins") {
            if (!make_sides(numbers, box.margins)) return false;
            continue;
        }
        if (name == "radius") {
            if (!make_corners(numbers, box.corner_radius)) return false;
            continue;
        }
        // An unknown name gets this far too: it is read like a border and fails at the last
        // branch.
        if (numbers.size() != most) return false;
        Color color;
        if (words.empty() || !read_field(words[0], color)) return false;
        words = words.subspan(1);
        if (name == "border") {
            box.border_width = numbers[0];
            box.border = color;
        } else if (name == "shadow") {
            box.shadow_size = numbers[0];
            box.shadow_offset = {numbers[1], numbers[2]};
            box.shadow = color;
        } else if (name == "text") {
            value.text = color;
        } else {
            return false;
        }
    }
    return true;
}
