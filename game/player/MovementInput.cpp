/*
 * Lists the fields of a movement record for the host and bounds the camera yaw, the axis and the
 * avatar's yaw.
 */
#include "game/player/MovementInput.h"

void MovementInput::describe(Entries<MovementInput>& entries) {
    constexpr double MOST_AXIS = 1.01, MOST_YAW = 100 * 2 * PI;
    entries.add("sequence", &MovementInput::sequence);
    entries.add("axis", &MovementInput::axis);
    entries.add("camera_yaw", &MovementInput::camera_yaw, -MOST_YAW, MOST_YAW);
    entries.add("jump", &MovementInput::jump);
    entries.add("sprint", &MovementInput::sprint);
    entries.add("sneak", &MovementInput::sneak);
    entries.add("slow_walk", &MovementInput::slow_walk);
    add_pose(entries, &MovementInput::pose);
    entries.add("jump_sequence", &MovementInput::jump_sequence);
    entries.add("position", &MovementInput::position);
    entries.add("yaw", &MovementInput::yaw);
    // Each part of the axis is bounded by itself, so (1, 1) passes and Player::_walk() caps its
    // length. A missing yaw counts as 0 and passes.
    entries.must([](const MovementInput& input) {
        return std::max(std::abs(input.axis.x), std::abs(input.axis.y)) <= MOST_AXIS &&
               std::abs(input.yaw.value_or(0)) <= MOST_YAW;
    });
}
