#pragma once

#include <gtest/gtest.h>

#include "engine/core/Instance.h"
#include "engine/core/Platform.h"

// A game without a window and without content of its own, stepped by hand.
struct TestGame {
    Platform platform;
    Instance instance{platform, {.arguments = {}, .private_folder = {}, .environment = {}, .seed = 1, .prints_log = false}};

    Node& root() { return instance.root(); }
    void step(double seconds = Instance::TICK_SECONDS) { instance.step(seconds); }
    void run(double seconds) {
        for (double left = seconds; left > 1e-9; left -= Instance::TICK_SECONDS) step();
    }
};
