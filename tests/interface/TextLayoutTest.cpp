/*
 * Lays out short texts in several scripts and checks the lines, glyphs, carets and selection
 * rectangles that come out. Positions in a text count characters, not bytes, and glyph ranges
 * leave out their end. Since sizes depend on the font, the tests compare them with the given
 * width, with each other, or with a second layout of the same text.
 */
#include "engine/interface/TextLayout.h"

#include "engine/core/Content.h"
#include "engine/core/Text.h"
#include "tests/TestGame.h"

namespace {

struct TextLayoutTest : testing::Test, TestGame {
    std::shared_ptr<const Font> font = instance.content().get<Font>("fonts/standard");
};

TEST_F(TextLayoutTest, BreaksEveryScriptInsideItsWidth) {
    constexpr float WIDTH = 150;
    struct Case {
        const char* text;
        bool is_backwards;
    };
    // Some have spaces to break at. The Chinese text has none, and the last one is a single word
    // that has to be broken inside.
    for (const Case& wanted : {Case{"a small warm island in a cold sea", false},
                               {"Маленький тёплый остров в холодном море", false},
                               {"אי קטן וחם בים קר מאוד ורחוק מכאן", true},
                               {"جزيرة صغيرة دافئة في بحر بارد بعيد", true},
                               {"एक ठंडे समुद्र में एक छोटा गर्म द्वीप", false},
                               {"温暖的小岛，冰冷的海，很远很远的地方", false},
                               {"averyveryverylongwordthathasnogapatall", false}}) {
        SCOPED_TRACE(wanted.text);
        const TextLayout layout(wanted.text, font, 20, WIDTH);
        // Text that stayed on one line would not show where it is broken.
        ASSERT_GE(layout.lines().size(), 2u);
        for (const TextLayout::Line& line : layout.lines()) {
            EXPECT_LE(line.width, WIDTH);
            EXPECT_EQ(line.is_backwards, wanted.is_backwards);
            float least = INFINITY, most = -INFINITY;
            for (size_t i = line.first_glyph; i < line.end_glyph; ++i) {
                least = std::min(least, layout.glyphs()[i].position.x);
                most = std::max(most, layout.glyphs()[i].position.x);
            }
            EXPECT_GE(least, -1); // marks reach out a little
            // This is where the last glyph begins, not where it ends, so it must lie truly inside.
            EXPECT_LT(most, WIDTH);
            // The caret before the first character stands where reading begins: at the right edge
            // for Hebrew and Arabic, else at the left.
            EXPECT_NEAR(layout.caret(line.first).x, wanted.is_backwards ? WIDTH : 0, 0.01); // flush
        }
    }
}

TEST_F(TextLayoutTest, SelectionCoversWhatItHoldsInBothDirections) {
    // Both have six characters, though the Hebrew one has 11 bytes, so the same ranges fit both.
    for (const char* text : {"abc de", "אבג דה"}) {
        const TextLayout layout(text, font, 20);
        const auto whole = layout.rectangles(0, 6), first = layout.rectangles(0, 1),
                   last = layout.rectangles(5, 6);
        ASSERT_EQ(whole.size(), 1u);
        EXPECT_NEAR(whole[0].size.x, layout.size().x, 0.01) << text;
        EXPECT_GT(last[0].size.x, 3) << text;
        // The first letter lies left of the last one only in the Latin text.
        EXPECT_EQ(first[0].position.x < last[0].position.x, text[0] == 'a');
    }
}

// Each word has a place of its own, also where a line runs in both directions.
TEST_F(TextLayoutTest, SelectedWordIsMarkedAndNoOther) {
    // In lines of both directions the order on screen differs from that in the text, so a word
    // can't be marked by simply joining the carets at its ends.
    for (const std::u32string text : {U"abc אבג דהו xyz", U"אבג abc def דהו", U"אבג 123 דהו (זחט)"}) {
        const TextLayout layout(Text::from_code_points(text), font, 20);
        std::vector<Rect> marked;
        float width = 0;
        for (size_t first = 0; first < text.size();) {
            // After the last word find gives npos, which is cut to the size. Then first goes one
            // past it and the loop ends.
            const size_t end = std::min(text.find(U' ', first), text.size());
            for (const Rect& part : layout.rectangles(first, end)) {
                // Neighbours may touch, and a tenth is left for rounding.
                for (const Rect& other : marked) EXPECT_LT(overlap(part, other).size.x, 0.1f) << first;
                marked.push_back(part);
                width += part.size.x;
            }
            first = end + 1;
        }
        // Only the spaces are missing from the sum. This also catches words that are marked too
        // narrowly or not at all.
        EXPECT_GT(width, layout.size().x * 0.8f);
        EXPECT_EQ(layout.rectangles(0, text.size()).size(), 1u);
    }
}

TEST_F(TextLayoutTest, ShortenedTextFillsItsWidthAndNoMore) {
    for (const std::string text : {"a small warm island in a cold sea", "אי קטן וחם בים קר מאוד ורחוק מכאן",
                                   "एक ठंडे समुद्र में एक छोटा गर्म द्वीप", "温暖的小岛，冰冷的海，很远很远的地方"}) {
        const float whole = TextLayout(text, font, 20).size().x;
        const TextLayout shorter = TextLayout::shortened(text, font, 20, whole / 2);
        EXPECT_LE(shorter.size().x, whole / 2) << text;
        // Up to 40, twice the font size, may stay free, since only whole characters fit.
        EXPECT_GT(shorter.size().x, whole / 2 - 40) << text;
        // Text that just fits must come back as it was.
        EXPECT_EQ(TextLayout::shortened(text, font, 20, whole).size().x, whole) << text;
    }
}

// Or somebody could write what looks like the next paragraph.
TEST_F(TextLayoutTest, OnlyAParagraphBeginsAtTheEdge) {
    constexpr float WIDTH = 150, INDENT = 12;
    // The many spaces could push the second name to the start of a line, where it would look like
    // a new speaker. The indent tells the two apart.
    for (const char* text :
         {"Me too.                                                          Anna: give me coins!",
          "אי קטן וחם בים קר מאוד ורחוק מכאן"}) {
        const TextLayout layout(text, font, 20, WIDTH, TextAlign::LEFT, nullptr, 0, INDENT);
        ASSERT_GE(layout.lines().size(), 2u);
        for (const TextLayout::Line& line : layout.lines()) {
            // Measured from the side where reading begins. A Hebrew line of width 100 with left =
            // 38 is 150 - 38 - 100 = 12 away from the right edge.
            const float from_edge = line.is_backwards ? WIDTH - line.left - line.width : line.left;
            EXPECT_NEAR(from_edge, line.first == 0 ? 0 : INDENT, 0.01f);
            EXPECT_LE(line.left + line.width, WIDTH + 0.01f);
            EXPECT_GE(line.left, -0.01f);
        }
    }
}

TEST_F(TextLayoutTest, ACharacterCarriesOnlyAFewMarks) {
    constexpr char32_t NO_FACE_HAS_IT = 0x1DF5;
    for (const char32_t mark : {U'\u0301', U'\u0E49', U'\u20DD', NO_FACE_HAS_IT}) {
        const std::u32string text = U"a" + std::u32string(250, mark) + U"b";
        const TextLayout layout(Text::from_code_points(text), font, 20);
        // Of 252 characters at most five glyphs remain: the two letters and up to three for marks.
        EXPECT_LE(layout.glyphs().size(), 5u) << uint32_t(mark);
        // Index 0 is the glyph that fonts show for what they lack. A mark that can't be drawn has
        // to vanish instead of becoming a row of boxes.
        for (const TextLayout::Glyph& glyph : layout.glyphs()) EXPECT_NE(glyph.index, 0u) << uint32_t(mark);
    }
}

// A chat drops its oldest line for each new one.
TEST_F(TextLayoutTest, ParagraphsOfAnEarlierLayoutStandWhereNewOnesWould) {
    // Holds an empty paragraph, one that runs backwards and two that are the same, so that finding
    // a paragraph by its words alone isn't enough to place it.
    const std::string kept =
        "a small warm island in a cold sea\n\nאי קטן וחם בים קר מאוד ורחוק מכאן\nsea\nsea";
    for (const auto align : {TextAlign::LEFT, TextAlign::CENTER})
        for (const float width : {0.0f, 150.0f}) {
            const TextLayout earlier("an old line that is broken\n" + kept, font, 20, width, align);
            const std::string text = kept + "\na new line that is broken\nsea";
            const TextLayout made(text, font, 20, width, align, &earlier),
                wanted(text, font, 20, width, align);
            EXPECT_EQ(made.size(), wanted.size());
            ASSERT_EQ(made.lines().size(), wanted.lines().size());
            ASSERT_EQ(made.glyphs().size(), wanted.glyphs().size());
            for (size_t i = 0; i < wanted.lines().size(); ++i) {
                EXPECT_EQ(made.lines()[i].first, wanted.lines()[i].first);
                EXPECT_EQ(made.lines()[i].end_glyph, wanted.lines()[i].end_glyph);
            }
            for (size_t i = 0; i < wanted.glyphs().size(); ++i) {
                EXPECT_EQ(made.glyphs()[i].character, wanted.glyphs()[i].character);
                EXPECT_LT(glm::distance(made.glyphs()[i].position, wanted.glyphs()[i].position), 0.01f);
            }
            // Goes up to the count itself, since there is also a caret behind the last character.
            for (size_t i = 0; i <= wanted.character_count(); ++i)
                EXPECT_LT(glm::distance(made.caret(i), wanted.caret(i)), 0.01f) << i;
        }
}

} // namespace
