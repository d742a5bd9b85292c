#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"
#include "engine/interface/Font.h"

enum class TextAlign { LEFT, CENTER, RIGHT };

// A text in any script, broken into lines and ready to draw. Characters are counted as code points.
class TextLayout {
public:
    struct Glyph {
        uint32_t face, index;
        uint32_t character; // the first one that it stands for
        Vec2 position;      // on the baseline
        float size;         // how many times as large as the others it is drawn
    };
    struct Line {
        size_t first, end; // characters
        size_t first_glyph, end_glyph;
        float baseline, left, width;
        bool is_backwards; // it runs from right to left
    };

    TextLayout() = default;
    // With a width, lines are broken between words and stand in that width. Paragraphs that an earlier layout
    // has too are taken from there. Lines are as high as the font wants, unless they are told. Those that
    // were broken off may stand in, so that only a new paragraph begins at the edge.
    TextLayout(std::string_view text, std::shared_ptr<const Font> font, float font_size, float width = 0,
               TextAlign align = TextAlign::LEFT, const TextLayout* earlier = nullptr, float line_height = 0,
               float indent = 0);
    // Not broken: one that would be wider ends early, with "…".
    static TextLayout shortened(std::string_view text, const std::shared_ptr<const Font>& font,
                                float font_size, float width);

    std::string text() const;
    const std::shared_ptr<const Font>& font() const { return _font; }
    float font_size() const { return _font_size; }
    Vec2 size() const { return _size; }
    float line_height() const { return _line_height; }
    size_t character_count() const { return _places.empty() ? 0 : _places.size() - 1; }
    const std::vector<Glyph>& glyphs() const { return _glyphs; }
    const std::vector<Line>& lines() const { return _lines; }

    // The top of the caret before a character, and the character nearest to a point.
    Vec2 caret(size_t character) const;
    // The line that a caret before this character stands on.
    const Line& line_of(size_t character) const;
    // The last character of a line before which a caret stands there: where a line was broken, the place
    // after its last one belongs to the next line.
    size_t last_stop(const Line& line) const;
    // Marks that stand on the character before them and can't be parted from it.
    static bool joins_previous(char32_t character);
    size_t character_at(Vec2 point) const;
    // What a selection covers. In a line that runs in both directions that may be several parts.
    std::vector<Rect> rectangles(size_t first, size_t end) const;

private:
    struct Run;
    struct Place {
        Vec2 caret;        // before the character
        float left, right; // what the character itself covers
    };

    void _break_paragraph(std::u32string_view paragraph, size_t offset, float width, TextAlign align);
    // The first line of an equal paragraph, looked for from a line on; as many as there are lines for none.
    size_t _find_paragraph(std::u32string_view paragraph, size_t from) const;
    // Returns the line behind it there.
    size_t _copy_paragraph(const TextLayout& earlier, size_t first_line, size_t offset);

    std::u32string _text;
    std::shared_ptr<const Font> _font;
    float _font_size = 0, _line_height = 0, _width = 0, _indent = 0;
    TextAlign _align = TextAlign::LEFT;
    Vec2 _size{0, 0};
    std::vector<Glyph> _glyphs;
    std::vector<Line> _lines;
    std::vector<Place> _places; // of each character, and of the end
};
