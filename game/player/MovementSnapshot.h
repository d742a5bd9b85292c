#pragma once

#include "game/player/Pose.h"

// Where an avatar is and what it does there, as the host tells everybody.
struct MovementSnapshot {
    // From the middle of the island, or in a second. Nobody gets there, whatever is said.
    static constexpr float FARTHEST = 1000;
    static bool is_near(const Vec3& place);

    int64_t peer_id = 0;
    int64_t acknowledged_input = 0; // the last input that the host has acted on
    Vec3 position{0, 0, 0}, velocity{0, 0, 0};
    float visual_yaw = 0; // of the visual root, as seen from the body
    bool grounded = false;
    Pose pose = Pose::STANDING;

    static void describe(Entries<MovementSnapshot>& entries);
};
