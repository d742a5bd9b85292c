#include <gtest/gtest.h>

int main(int count, char** arguments) {
    // Tests draw, but never into a window that somebody sees.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    testing::InitGoogleTest(&count, arguments);
    return RUN_ALL_TESTS();
}
