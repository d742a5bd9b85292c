/*
 * Turns stretches of time into milliseconds, finds their median and prints each figure as a line
 * of its own.
 */
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <vector>

inline void print_figure(const char* name, double value, const char* unit) {
    std::printf("%s %.1f %s\n", name, value, unit);
    std::fflush(stdout);
}

using Steady = std::chrono::steady_clock;

inline double milliseconds(Steady::duration time) {
    return std::chrono::duration<double, std::milli>(time).count();
}

/* Needs at least one value. Of an even count, such as 60, it gives the upper middle one, the 31st
   smallest. */
inline double median(std::vector<double> values) {
    std::ranges::nth_element(values, values.begin() + std::ptrdiff_t(values.size() / 2));
    return values[values.size() / 2];
}
