#pragma once

#include "game/player/Pose.h"

// What a player does with his avatar, as his machine tells the host thirty times a second.
struct MovementInput {
    // In a row. Until then the avatar walks on at the host's, then it waits for its player.
    static constexpr int MOST_MISSED = 9;
    static constexpr double LONGEST_SILENCE = 10; // seconds, then a line is given up

    int64_t sequence = 0;
    Vec2 axis{0, 0};       // to the right and backward
    double camera_yaw = 0; // in which direction the axis counts
    bool jump = false, sprint = false, sneak = false, slow_walk = false;
    Pose pose = Pose::STANDING;
    std::optional<int64_t> jump_sequence{}; // the first record that told of this jump
    std::optional<Vec3> position{};         // where the avatar is on his machine
    std::optional<double> yaw{};            // and where it looks there, while it stands

    static void describe(Entries<MovementInput>& entries);
};
