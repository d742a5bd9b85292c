/*
 * Lays out a text with a font: breaks it into lines, puts the glyphs in the order in which they
 * are seen and records where each character stands. The constructor goes paragraph by paragraph.
 * One that is found in an earlier layout with the same settings is copied and moved; another goes
 * through _break_paragraph, where FriBidi gives the directions and HarfBuzz the glyphs. The
 * questions about carets, points and selections are then answered from the stored lines and
 * places. Characters count code points, and there is one place more than characters, for the caret
 * at the end.
 */
#include "engine/interface/TextLayout.h"

#include <fribidi.h>
#include <hb.h>

#include "engine/core/Text.h"

namespace {

constexpr float UNIT = 65536; // of the shaper
constexpr int MOST_MARKS = 3; // on one character; a pile of them would cover other lines
constexpr char32_t NO_MARK = 0x34F;

bool is_space(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000; }

// The invisible marks that tell which way a text runs, such as those of Text::embedded.
bool tells_direction(char32_t c) { return c == 0x200E || c == 0x200F || c == 0x2068 || c == 0x2069; }

// Scripts that may be broken after any character.
bool is_ideograph(char32_t c) {
    return (c >= 0x2E80 && c <= 0xA4CF) || (c >= 0xAC00 && c <= 0xD7AF) || (c >= 0xF900 && c <= 0xFAFF) ||
           (c >= 0xFF00 && c <= 0xFF60) || (c >= 0x20000 && c <= 0x3FFFF);
}

} // namespace

// Characters that one typeface draws in one direction.
struct TextLayout::Run {
    // Both count within the paragraph, and end is the first one outside. An odd level runs from
    // right to left.
    size_t first, end;
    size_t face;
    FriBidiLevel level;
    struct Shaped {
        uint32_t index;
        size_t character;
        Vec2 offset;
        float advance, size;
    };
    std::vector<Shaped> glyphs; // from left to right
};

TextLayout::TextLayout(std::string_view text, std::shared_ptr<const Font> font, float font_size, float width,
                       TextAlign align, const TextLayout* earlier, float line_height, float indent)
    : _text(Text::code_points(text)), _font(std::move(font)), _font_size(font_size), _width(width),
      _indent(indent), _align(align) {
    // Without a font there are no lines or places; caret and character_at then answer 0.
    if (!_font) return;
    _line_height = line_height > 0 ? line_height : std::ceil(Font::LINE_HEIGHT * font_size);
    _places.resize(_text.size() + 1);
    // Without a width, where a line stands depends on the others.
    const bool is_alike = earlier && earlier->_font == _font && earlier->_font_size == font_size &&
                          earlier->_width == width && earlier->_align == align &&
                          earlier->_line_height == _line_height && earlier->_indent == indent &&
                          (width > 0 || align == TextAlign::LEFT);
    const size_t known_lines = is_alike ? earlier->_lines.size() : 0;
    // The <= gives an empty text one line, and a text such as "a\n" a second, empty one for the
    // caret.
    for (size_t start = 0, next_known = 0; start <= _text.size();) {
        const size_t end = std::min(_text.find(U'\n', start), _text.size());
        const std::u32string_view paragraph = std::u32string_view(_text).substr(start, end - start);
        const size_t known = known_lines > 0 ? earlier->_find_paragraph(paragraph, next_known) : 0;
        if (known < known_lines)
            next_known = _copy_paragraph(*earlier, known, start);
        else
            _break_paragraph(paragraph, start, width, align);
        start = end + 1;
    }
    for (const Line& line : _lines) _size.x = std::max(_size.x, line.width);
    _size.y = _line_height * float(_lines.size());
    if (width == 0 && align != TextAlign::LEFT) {
        // Without a given width, lines stand beside the longest.
        for (Line& line : _lines) {
            const float shift = (_size.x - line.width) * (align == TextAlign::CENTER ? 0.5f : 1.0f);
            line.left += shift;
            for (size_t i = line.first_glyph; i < line.end_glyph; ++i) _glyphs[i].position.x += shift;
            // Without a width no line was broken, so line.end is a line break or the end of the
            // text and no other line shares it. That is why each place shifts just once, even with
            // <=.
            for (size_t i = line.first; i <= line.end; ++i) {
                _places[i].caret.x += shift;
                _places[i].left += shift;
                _places[i].right += shift;
            }
        }
    }
}

TextLayout TextLayout::shortened(std::string_view text, const std::shared_ptr<const Font>& font,
                                 float font_size, float width) {
    TextLayout whole(text, font, font_size);
    if (whole._size.x <= width) return whole;
    // Gives up spaces before the … and doesn't part a letter from its marks, so it may keep fewer
    // than count.
    const auto shorter = [&](size_t count) {
        while (count > 0 && (is_space(whole._text[count - 1]) || joins_previous(whole._text[count]))) --count;
        return TextLayout(Text::from_code_points(whole._text.substr(0, count) + U'…'), font, font_size);
    };
    // Halves the range between a count that fits and one that doesn't. 0 itself is never tried, so
    // where not even the … fits, it is returned all the same.
    size_t fitting = 0;
    for (size_t too_many = whole._text.size(); too_many - fitting > 1;) {
        const size_t middle = (fitting + too_many) / 2;
        (shorter(middle)._size.x <= width ? fitting : too_many) = middle;
    }
    return shorter(fitting);
}

std::string TextLayout::text() const { return Text::from_code_points(_text); }

bool TextLayout::joins_previous(char32_t character) {
    const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
    return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK || character == 0x200D ||
           (character >= 0xFE00 && character <= 0xFE0F);
}

void TextLayout::_break_paragraph(std::u32string_view paragraph, size_t offset, float width,
                                  TextAlign align) {
    // Indices count from the start of the paragraph here; offset is added wherever something is
    // stored for the whole text.
    const size_t count = paragraph.size();

    // A character that no typeface has is seen as a box.
    std::u32string text(paragraph);
    int marks = 0;
    for (char32_t& c : text) {
        marks = joins_previous(c) ? marks + 1 : 0;
        // Replaced, not removed, so each index still fits the paragraph.
        if (marks > MOST_MARKS) c = NO_MARK;
        if (marks == 0 && c >= ' ' && !tells_direction(c) && !_font->has(c)) c = U'□';
    }

    // Which way each character runs.
    std::vector<FriBidiChar> characters(text.begin(), text.end());
    std::vector<FriBidiCharType> types(count);
    std::vector<FriBidiBracketType> brackets(count);
    std::vector<FriBidiLevel> levels(count);
    // Lets the text itself decide. The answer comes back in direction and tells whether the lines
    // run backwards; an empty paragraph counts as forward.
    FriBidiParType direction = FRIBIDI_PAR_ON;
    if (count > 0) {
        fribidi_get_bidi_types(characters.data(), FriBidiStrIndex(count), types.data());
        fribidi_get_bracket_types(characters.data(), FriBidiStrIndex(count), types.data(), brackets.data());
        if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), FriBidiStrIndex(count),
                                                &direction, levels.data()) == 0)
            std::ranges::fill(levels, FriBidiLevel(0));
    }

    // Runs of one typeface, script and direction, each shaped as a whole.
    std::vector<Run> runs;
    hb_script_t script = HB_SCRIPT_COMMON;
    for (size_t i = 0; i < count; ++i) {
        const bool joins = !runs.empty() &&
                           (joins_previous(text[i]) || (is_space(text[i]) && levels[i] == runs.back().level));
        const size_t face = joins                      ? runs.back().face
                            : tells_direction(text[i]) ? 0
                                                       : _font->face_for(text[i]);
        const hb_script_t own = hb_unicode_script(hb_unicode_funcs_get_default(), text[i]);
        const bool is_neutral = own == HB_SCRIPT_COMMON || own == HB_SCRIPT_INHERITED;
        // Neutral signs don't end a run by their script: in "ab, вг", with one typeface, the comma
        // and the space stay with ab, and в begins the second run, as Cyrillic differs from Latin.
        if (runs.empty() || face != runs.back().face || levels[i] != runs.back().level ||
            (!is_neutral && script != HB_SCRIPT_COMMON && own != script)) {
            runs.push_back({i, i, face, levels[i], {}});
            script = HB_SCRIPT_COMMON;
        }
        if (!is_neutral) script = own;
        runs.back().end = i + 1;
    }
    std::vector<float> advances(count);
    hb_buffer_t* buffer = hb_buffer_create();
    for (Run& run : runs) {
        hb_buffer_clear_contents(buffer);
        hb_buffer_set_flags(buffer, HB_BUFFER_FLAG_REMOVE_DEFAULT_IGNORABLES);
        // The whole paragraph goes in with the run marked inside it, so letters at its edges are
        // shaped knowing their neighbours, and clusters count from the start of the paragraph.
        hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), int(count),
                            unsigned(run.first), int(run.end - run.first));
        // Set before the guess, which fills in only what is still open, here script and language.
        hb_buffer_set_direction(buffer, run.level % 2 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_guess_segment_properties(buffer);
        auto* shaper = static_cast<hb_font_t*>(_font->face(run.face).shaper);
        hb_shape(shaper, buffer, nullptr, 0);
        unsigned glyph_count;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &glyph_count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &glyph_count);
        const float scale = _font_size / UNIT;
        for (unsigned i = 0; i < glyph_count; ++i) {
            if (infos[i].codepoint == 0) continue; // a mark that the typeface lacks
            const Font::Correction correction = _font->face(run.face).correction(text[infos[i].cluster]);
            const float advance =
                places[i].x_advance * scale * correction.size + correction.more_room * _font_size;
            Vec2 offset = Vec2(places[i].x_offset, -places[i].y_offset) * scale;
            if (correction.size != 1) {
                // It grows about its own middle.
                hb_glyph_extents_t ink{};
                hb_font_get_glyph_extents(shaper, infos[i].codepoint, &ink);
                // Ink with its middle 10 above the baseline would rise to 12 at a size of 1.2, so
                // the glyph is lowered by 2.
                offset.y += (float(ink.y_bearing) + float(ink.height) / 2) * scale * (correction.size - 1);
            }
            run.glyphs.push_back({infos[i].codepoint, infos[i].cluster, offset, advance, correction.size});
            // HarfBuzz names the first character for a glyph that several share. The others keep
            // an advance of 0, which is how they are found below.
            advances[infos[i].cluster] += advance;
        }
    }
    hb_buffer_destroy(buffer);

    size_t start = 0;
    // Runs at least once, so an empty paragraph has its line too.
    do {
        // As many words as fit; a word that is too long alone is cut.
        size_t end = count, last_chance = start;
        const float indent = start > 0 ? _indent : 0;
        float used = indent;
        for (size_t i = start; width > 0 && i < count; ++i) {
            used += advances[i];
            // With a width of 50 and characters of 10, "abc defg" passes it at e, and the line
            // ends after the space. i > start lets each line take at least one character, without
            // which the loop would not end.
            if (used > width && !is_space(text[i]) && i > start) {
                end = last_chance > start ? last_chance : i;
                break;
            }
            if (is_space(text[i]) || text[i] == '-' || is_ideograph(text[i])) last_chance = i + 1;
        }

        Line line{offset + start, offset + end, _glyphs.size(), 0, 0, 0, 0, direction == FRIBIDI_PAR_RTL};
        line.baseline = _line_height * (float(_lines.size()) + 0.5f) + Font::MIDDLE_TO_BASELINE * _font_size;
        size_t seen_end = end;
        while (seen_end > start && is_space(text[seen_end - 1]))
            --seen_end; // what hangs out at the end has no width
        for (size_t i = start; i < seen_end; ++i) line.width += advances[i];
        const float aside = align == TextAlign::CENTER                       ? 0.5f
                            : align == TextAlign::RIGHT || line.is_backwards ? 1.0f
                                                                             : 0.0f;
        // With a width of 100, a line of 60 and an indent of 10, left is 10, centred 20 and at the
        // right 30. So the indent lies on the side where the line begins, and centring ignores it.
        if (width > 0) line.left = (width - line.width) * aside + indent * (1 - 2 * aside);

        // Runs in the order in which they are seen: from the highest level down, what runs backwards is
        // turned round.
        std::vector<const Run*> order;
        FriBidiLevel highest = 0;
        for (const Run& run : runs)
            if (run.first < end && run.end > start) {
                order.push_back(&run);
                highest = std::max(highest, run.level);
            }
        // With levels 0, 1, 2, 1 the pass for 2 turns one run alone, and the pass for 1 turns the
        // last three, so the runs are seen as first, fourth, third, second.
        for (FriBidiLevel level = highest; level > 0; --level)
            for (size_t i = 0; i < order.size(); ++i) {
                size_t j = i;
                while (j < order.size() && order[j]->level >= level) ++j;
                std::reverse(order.begin() + long(i), order.begin() + long(j));
                i = std::max(i, j);
            }

        float x = line.left;
        const float top = _line_height * float(_lines.size());
        for (size_t i = start; i <= end; ++i) _places[offset + i] = {{line.left, top}, INFINITY, -INFINITY};
        for (const Run* run : order)
            for (const Run::Shaped& glyph : run->glyphs) {
                // A run may reach over several lines; each takes only its own glyphs, without the
                // spaces that hang out.
                if (glyph.character < start || glyph.character >= seen_end) continue;
                Place& place = _places[offset + glyph.character];
                place.left = std::min(place.left, x);
                place.right = std::max(place.right, x + glyph.advance);
                // The caret stands where reading enters the character, which is at the right in a
                // run of odd level.
                place.caret.x = run->level % 2 ? place.right : place.left;
                _glyphs.push_back({uint32_t(run->face), glyph.index, uint32_t(offset + glyph.character),
                                   Vec2(x, line.baseline) + glyph.offset, glyph.size});
                x += glyph.advance;
            }
        float caret_end = line.is_backwards ? line.left : x;
        // Hanging spaces get places after the text, or to the left of it in a backwards line.
        // Where the line is broken, the next one begins with the character at end and sets that
        // place anew.
        for (size_t i = seen_end; i <= end; ++i) {
            const float before = caret_end, width = i < end ? advances[i] : 0;
            caret_end += line.is_backwards ? -width : width;
            _places[offset + i] = {{before, top}, std::min(before, caret_end), std::max(before, caret_end)};
        }
        // Characters that share a glyph with the one before stand where it ends.
        for (size_t i = end; i-- > start + 1;)
            if (advances[i] == 0 && !is_space(text[i])) {
                // Going from the back, the next character's place is already settled, so in one
                // glyph for three letters the second and third both get the caret behind it.
                const float x = _places[offset + i + 1].caret.x;
                _places[offset + i] = {{x, top}, x, x};
            }
        line.end_glyph = _glyphs.size();
        _lines.push_back(line);
        start = end;
    } while (start < count);
}

size_t TextLayout::_find_paragraph(std::u32string_view paragraph, size_t from) const {
    for (size_t i = 0; i < _lines.size(); ++i) {
        // Begins where the last copied paragraph ended and goes round, so text that kept its order
        // is found at the first try.
        const size_t line = (from + i) % _lines.size(), start = _lines[line].first;
        const auto rest = std::u32string_view(_text).substr(start);
        // Only a whole paragraph counts: "ab" isn't found in "abc", as c is no line break.
        if ((start == 0 || _text[start - 1] == '\n') && rest.starts_with(paragraph) &&
            (rest.size() == paragraph.size() || rest[paragraph.size()] == '\n'))
            return line;
    }
    return _lines.size();
}

size_t TextLayout::_copy_paragraph(const TextLayout& earlier, size_t first_line, size_t offset) {
    const size_t start = earlier._lines[first_line].first;
    const float down = _line_height * (float(_lines.size()) - float(first_line));
    size_t next = first_line;
    do {
        Line line = earlier._lines[next];
        for (size_t i = line.first; i <= line.end; ++i) {
            Place& place = _places[i - start + offset] = earlier._places[i];
            place.caret.y += down;
        }
        const size_t first_glyph = _glyphs.size();
        for (size_t i = line.first_glyph; i < line.end_glyph; ++i) {
            Glyph glyph = earlier._glyphs[i];
            glyph.character = uint32_t(glyph.character - start + offset);
            glyph.position.y += down;
            _glyphs.push_back(glyph);
        }
        line.first = line.first - start + offset;
        line.end = line.end - start + offset;
        line.first_glyph = first_glyph;
        line.end_glyph = _glyphs.size();
        line.baseline += down;
        _lines.push_back(line);
        // Broken lines of one paragraph meet, while the next paragraph begins one character later,
        // after the line break.
        ++next;
    } while (next < earlier._lines.size() && earlier._lines[next].first == earlier._lines[next - 1].end);
    return next;
}

Vec2 TextLayout::caret(size_t character) const {
    return _places.empty() ? Vec2(0) : _places[std::min(character, _places.size() - 1)].caret;
}

const TextLayout::Line& TextLayout::line_of(size_t character) const {
    static constexpr Line NONE{};
    // Finds the last line that begins at or before the character, so a place at a break belongs to
    // the later line. NONE is static because a reference to it goes out.
    const auto after = std::ranges::upper_bound(_lines, character, {}, &Line::first);
    return after == _lines.begin() ? NONE : *(after - 1);
}

size_t TextLayout::last_stop(const Line& line) const {
    // The line must be one of this layout's own, since its address leads to the next. When "abc
    // defg" breaks at 4, the last stop is 3, as 4 is shown on the next line.
    const bool is_broken = !_lines.empty() && &line != &_lines.back() && (&line + 1)->first == line.end;
    return is_broken ? line.end - 1 : line.end;
}

size_t TextLayout::character_at(Vec2 point) const {
    if (_lines.empty()) return 0;
    // A point above or below the text takes the first or last line.
    const Line& line = _lines[size_t(std::clamp(point.y / _line_height, 0.0f, float(_lines.size() - 1)))];
    size_t nearest = line.first;
    const auto distance = [&](size_t i) { return std::abs(_places[i].caret.x - point.x); };
    for (size_t i = line.first; i <= last_stop(line); ++i)
        if (distance(i) < distance(nearest)) nearest = i;
    return nearest;
}

std::vector<Rect> TextLayout::rectangles(size_t first, size_t end) const {
    constexpr float TOUCHING = 0.01f;
    std::vector<Rect> result;
    for (const Line& line : _lines) {
        // A selection in text of both directions can lie in pieces: parts 0 to 10, 10 to 18 and 30
        // to 40 give one rectangle up to 18 and another from 30. TOUCHING allows for rounding in
        // the sums of advances.
        std::vector<std::pair<float, float>> parts;
        for (size_t i = std::max(first, line.first); i < std::min(end, line.end); ++i)
            parts.emplace_back(_places[i].left, _places[i].right);
        std::ranges::sort(parts);
        for (size_t i = 0; i < parts.size();) {
            auto [left, right] = parts[i];
            for (++i; i < parts.size() && parts[i].first <= right + TOUCHING; ++i)
                right = std::max(right, parts[i].second);
            if (right > left)
                result.push_back({{left, _places[line.first].caret.y}, {right - left, _line_height}});
        }
    }
    return result;
}
