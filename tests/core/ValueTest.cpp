#include <gtest/gtest.h>

#include "engine/core/Value.h"

namespace {

TEST(Value, TakesWholeNumbersOutOfFilesLeniently) {
    const std::pair<Value, std::optional<int64_t>> cases[] = {
        {2, 2},       {2.0, 2},      {2.5, {}}, {-1, {}},   {1001, {}},
        {1000.5, {}}, {7.000001, 7}, {"2", {}}, {true, {}}, {INFINITY, {}}};
    for (const auto& [value, expected] : cases) EXPECT_EQ(value.to_whole_number(0, 1000), expected);
    EXPECT_EQ(Value(123456.4).to_whole_number(), 123456); // large ones lost their fraction to rounding
    EXPECT_EQ(Value(1e300).to_whole_number(), std::nullopt);
}

} // namespace
