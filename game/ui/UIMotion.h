#pragma once

#include <algorithm>
#include <cmath>

// How fast the interface moves, so that all of it moves alike. Seconds, units a second, and scales.
namespace UIMotion {

constexpr double BUBBLE_VERTICAL_SPEED = 420;
// Between one page of bubbles that leaves and the next that comes.
constexpr double BUBBLE_TRANSITION_OVERLAP_DELAY = 0.05;

constexpr double UTILITY_ENTER_DURATION = 0.19, UTILITY_EXIT_DURATION = 0.15;
constexpr float UTILITY_ENTER_SCALE = 0.97f;

constexpr double PLAYER_MENU_ENTER_DURATION = 0.16, PLAYER_MENU_EXIT_DURATION = 0.14;
constexpr double PLAYER_MENU_PAGE_DURATION = 0.12, PLAYER_MENU_INVENTORY_DURATION = 0.1;
constexpr float PLAYER_MENU_ENTER_SCALE = 0.985f, PLAYER_MENU_EXIT_SCALE = 0.99f;

constexpr double CHAT_RESIZE_DURATION = 0.15;

// How long bubbles slide so far, up or down.
inline double bubble_duration(double distance) {
    constexpr double SHORTEST = 0.08;
    return std::max(std::abs(distance) / BUBBLE_VERTICAL_SPEED, SHORTEST);
}

} // namespace UIMotion
