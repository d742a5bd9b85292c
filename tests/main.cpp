#include <gtest/gtest.h>

int main(int count, char** arguments) {
    // Tests draw and make sounds, but nobody sees a window or hears a thing.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("ALSOFT_DRIVERS", "null", 0);
    testing::InitGoogleTest(&count, arguments);
    return RUN_ALL_TESTS();
}
