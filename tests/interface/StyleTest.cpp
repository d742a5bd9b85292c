/*
 * Reads styles from lines of words and numbers, compares the result with a style built by hand,
 * and checks that malformed lines are refused.
 */
#include "engine/interface/Style.h"

#include <gtest/gtest.h>

namespace {

TEST(Style, IsReadAsPeopleWriteIt) {
    StateStyle read;
    ASSERT_TRUE(
        read_field("123456 radius 7 margins 14 8 border 3 654321 shadow 2 0 4 00000044 text 998877", read));
    StateStyle expected{Style::flat(Color::from_hex("123456"), 7, Sides(14, 8)), Color::from_hex("998877")};
    expected.box.border = Color::from_hex("654321");
    expected.box.border_width = 3;
    expected.box.shadow = Color::from_hex("00000044");
    expected.box.shadow_size = 2;
    expected.box.shadow_offset = {0, 4};
    EXPECT_EQ(read, expected);
    // Four numbers give each corner its own radius, while one serves for all.
    ASSERT_TRUE(read_field("123456 radius 10 8 0 4 margins 2", read));
    EXPECT_EQ(read.box.corner_radius, Corners(10, 8, 0, 4));
    // Refused are an unknown word, numbers or colours that are missing, counts that fit no form,
    // and a second colour for the box.
    for (const char* wrong : {"blue", "123456 radius", "123456 radius 1 2", "123456 border 3",
                              "margins 1 2 3", "123456 654321", "shadow 1 2 00000044"})
        EXPECT_FALSE(read_field(wrong, read)) << wrong;
}

} // namespace
