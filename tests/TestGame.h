/*
 * Runs an instance by hand, tick by tick, with its log unprinted.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/core/Instance.h"
#include "engine/core/Platform.h"

// A game without a window and without content of its own, stepped by hand.
struct TestGame {
    Platform platform;
    Instance instance;

    TestGame() : TestGame(Instance::Options()) {}
    explicit TestGame(Instance::Options options) : instance(platform, _quiet(std::move(options))) {}

    Node& root() { return instance.root(); }
    void step(double seconds = Instance::TICK_SECONDS) { instance.step(seconds); }
    void run(double seconds) {
        // Repeated subtraction leaves tiny remainders; without the margin one could cost an extra
        // tick.
        for (double left = seconds; left > 1e-9; left -= Instance::TICK_SECONDS) step();
    }

private:
    static Instance::Options _quiet(Instance::Options options) {
        // Seed 0 counts as not chosen and becomes 1, so that runs repeat.
        if (options.seed == 0) options.seed = 1;
        options.prints_log = false;
        return options;
    }
};
