/*
 * Pins down how values, JSON, text and random numbers behave at their edges: types that look
 * alike, numbers at the limits, broken bytes and characters that cannot be seen. Readers answer
 * bad input with an empty optional or false instead of throwing. The random numbers and hashes are
 * compared with fixed answers, so a change to their algorithms shows here.
 */
#include <gtest/gtest.h>

#include "engine/core/Json.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"

namespace {

TEST(Value, ReadersTellTypesApart) {
    const Value record(Dictionary{
        {"whole", 3}, {"real", 3.0}, {"huge", 1e300}, {"half", 2.5}, {"text", "3"}, {"none", std::nan("")}});
    EXPECT_EQ(record["whole"].to_integer(), 3);
    // to_integer takes only what is stored as an integer; to_whole_number also takes a real number
    // without a fraction.
    EXPECT_EQ(record["real"].to_integer(), std::nullopt);
    EXPECT_EQ(record["real"].to_whole_number(), 3);
    // Refused for being beyond 64 bits, having a fraction, being text, being no number and not
    // being there.
    for (const char* key : {"huge", "half", "text", "none", "missing"})
        EXPECT_EQ(record[key].to_whole_number(), std::nullopt) << key;
    EXPECT_EQ(record["none"].to_number(), std::nullopt);
    EXPECT_NE(Value(8), Value(8.0));
    // Comparing by number ignores the difference between 8 and 8.0, also inside lists.
    EXPECT_TRUE(Value(List{8, "a"}).equals_by_number(List{8.0, "a"}));
    // When a key comes twice, the last value counts.
    EXPECT_EQ(Value(Dictionary(std::vector<Value::Entry>{{"a", 1}, {"b", 2}, {"a", 3}})),
              Value(Dictionary{{"b", 2}, {"a", 3}}));
}

TEST(Value, ReadingADictionaryChangesNothing) {
    Dictionary record{{"a", 1}};
    // Unlike std::map, reading a missing key inserts nothing. It gives null, which can be asked
    // for further keys in turn.
    EXPECT_TRUE(record["b"].is_null() && record["b"]["c"].is_null() && !record.find("b"));
    EXPECT_EQ(record, (Dictionary{{"a", 1}}));
    record.set("b", 2);
    record.set("a", record["b"]); // an entry may come from the same record
    EXPECT_EQ(record, (Dictionary{{"a", 2}, {"b", 2}}));
}

TEST(Value, TakesWholeNumbersOutOfFilesLeniently) {
    // Within 0 to 1000, a tiny error such as 7.000001 is rounded away, while a real fraction, text
    // and truth values are refused.
    const std::pair<Value, std::optional<int64_t>> cases[] = {
        {2, 2},       {2.0, 2},      {2.5, {}}, {-1, {}},   {1001, {}},
        {1000.5, {}}, {7.000001, 7}, {"2", {}}, {true, {}}, {INFINITY, {}}};
    for (const auto& [value, expected] : cases) EXPECT_EQ(value.to_whole_number(0, 1000), expected);
    // The tolerance grows with the number: 0.4 is about 3 millionths of 123456 and passes, whereas
    // 0.5 is 500 millionths of 1000 and does not.
    EXPECT_EQ(Value(123456.4).to_whole_number(), 123456); // large ones lost their fraction to rounding
    // 2^63 is one more than the largest int64_t. Converting such a double is undefined in C++, so
    // the range must be checked first.
    for (const double huge : {1e300, 0x1p63, -0x1p64}) EXPECT_EQ(Value(huge).to_whole_number(), std::nullopt);
}

TEST(Json, ReadsBackBitForBitAndNeverThrows) {
    const Value value(Dictionary{
        {"b", List{0.1, 1.0, -0.0, 1e-310, 1.7976931348623157e308, int64_t(INT64_MIN), true, nullptr}},
        {"a", "tab\t \"quote\" \\ \x01 ünï🐟"}});
    for (const auto& text :
         {Json::write(value), Json::write_compact(value), Json::write(value, Json::Keys::SORTED)}) {
        const auto back = Json::parse(text);
        ASSERT_TRUE(back) << text;
        EXPECT_EQ(*back, value);
        // 0.0 and -0.0 compare as equal numbers, so the sign is checked by itself.
        EXPECT_TRUE(std::signbit(*(*back)["b"].to_list()->at(2).to_number()));
    }
    // A real number keeps its ".0", or it would come back as an integer and no longer be equal.
    EXPECT_EQ(Json::write(Dictionary{{"b", 1.0}, {"a", List{}}}, Json::Keys::SORTED),
              "{\n\t\"a\": [],\n\t\"b\": 1.0\n}");

    // The 100000 brackets would exhaust the stack of a parser that recurses without a limit, and
    // 1e999 is too large for a double.
    for (const std::string& bad :
         {std::string(), std::string("{"), std::string("[1,]"), std::string("{\"a\":1}x"),
          std::string("\"\xff\""), std::string(100000, '['), std::string("1e999")})
        EXPECT_FALSE(Json::parse(bad)) << bad.substr(0, 20);
    // Bytes that are not UTF-8 are mended while writing, as the parser would refuse them.
    EXPECT_TRUE(Json::parse(Json::write("broken \xff text")));
    // The text has 9 bytes, more than the 5 allowed.
    EXPECT_FALSE(Json::parse("[1, 2, 3]", {.bytes = 5}));
}

TEST(Text, CountsAndChangesWholeCharacters) {
    // These characters take 1, 2, 3 and 4 bytes, 10 together, but count as 4.
    EXPECT_EQ(Text::length("aé日🐟"), 4u);
    EXPECT_EQ(Text::first("aé日🐟", 3), "aé日");
    EXPECT_EQ(Text::lower("ÀÉ ΑΒΓ ЖЁ ŸŁ"), "àé αβγ жё ÿł");
    EXPECT_EQ(Text::from_code_points(Text::code_points("aé日🐟")), "aé日🐟");
    // An overlong form, a surrogate, a code point beyond U+10FFFF, a character cut short and a
    // lone continuation byte.
    for (const char* bad : {"\xC0\x80", "\xED\xA0\x80", "\xF5\x80\x80\x80", "\xE6\x97", "\x80"})
        EXPECT_FALSE(Text::is_valid_utf8(bad));
    // Each of the two bytes left over is replaced by itself.
    EXPECT_EQ(Text::valid_utf8("a\xE6\x97"), "a\uFFFD\uFFFD");
    // Digits are compared as numbers, 9 before 10, where plain text order would put "10" first.
    // Case is ignored.
    EXPECT_TRUE(Text::natural_less("Fish 9", "fish 10"));
    EXPECT_FALSE(Text::natural_less("fish 10", "Fish 9"));
}

TEST(Text, ShowsAndComparesOnlyWhatOneSees) {
    // Unseen characters vanish, spaces of other kinds are trimmed at the ends and become plain
    // ones inside, and text from right to left stays whole.
    const std::pair<const char*, const char*> seen[] = {{"Ann", "Ann"},
                                                        {"A\u200Bn\u2060n\uFEFF", "Ann"},
                                                        {"\u202EAnn\u202C", "Ann"},
                                                        {"\u00A0Ann\u3000", "Ann"},
                                                        {"Ann\u2028Lee", "AnnLee"},
                                                        {"Ann\u00A0Lee", "Ann Lee"},
                                                        {"\u3164\u200F ", ""},
                                                        {"שלום 日本", "שלום 日本"}};
    for (const auto& [text, expected] : seen) EXPECT_EQ(Text::visible(text), expected);
    EXPECT_TRUE(Text::look_alike("\u200BÄnn ", "änn"));
    EXPECT_FALSE(Text::look_alike("Ann", "An n"));
    EXPECT_TRUE(Text::natural_less("\u200BAnn", "Bo"));
}

TEST(Text, FormatsNumbersAlikeEverywhere) {
    // %d takes a 64-bit number as it is, where printf would need another length for it.
    EXPECT_EQ(format("%s has $%d, %.2f lb, %05d %+d 100%% %x", "Bo", int64_t(1) << 40, 2.345, -42, 7, 255),
              "Bo has $1099511627776, 2.35 lb, -0042 +7 100% ff");
    // Exact halves go to the even digit: 2.5 to 2 and 0.25 to 0.2. %f also accepts an integer.
    EXPECT_EQ(format("%.0f %.1f %f", 2.5, 0.25, 1), "2 0.2 1.000000");
}

// Job boards and saved games rely on these answers for ever.
TEST(Random, GivesTheSameAnswersForEver) {
    // The draws below share one generator, so their order is part of the answer: one more draw
    // would shift those after it.
    Random random(7);
    EXPECT_EQ(random.next(), 12923355070828475994u);
    std::vector<int64_t> dice;
    for (int i = 0; i < 8; ++i) dice.push_back(random.integer(1, 6));
    std::vector<int> cards{1, 2, 3, 4, 5};
    random.shuffle(cards);
    EXPECT_EQ(dice, (std::vector<int64_t>{3, 1, 5, 3, 6, 5, 5, 5}));
    EXPECT_EQ(cards, (std::vector<int>{1, 3, 2, 4, 5}));
    EXPECT_EQ(random.real(), 0.8808507617894054);
    EXPECT_EQ(text_hash("kelpmoor"), 1580698640u);
    EXPECT_EQ(text_hash(""), 2166136261u);
}

} // namespace
