#pragma once

#include <gtest/gtest.h>

#include "engine/core/Random.h"

// The same at every start, but another one in each round of: --gtest_shuffle --gtest_repeat=100
inline Random some_luck(uint64_t whose = 0) {
    return Random(uint64_t(testing::UnitTest::GetInstance()->random_seed()) + whose + 1);
}
