/*
 * Four threads write 20000 lines each into one log, which must end up with exactly the 1000 lines
 * it keeps.
 */
#include "engine/core/Log.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

TEST(Log, TakesWhatSeveralThreadsWrite) {
    Log log;
    log.set_printed(false);
    {
        // Leaving this block joins the threads, so the lines are counted after the last write.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([&log] {
                for (int line = 0; line < 20000; ++line) log.info("%d", line);
            });
    }
    EXPECT_EQ(log.lines().size(), 1000u);
}

} // namespace
