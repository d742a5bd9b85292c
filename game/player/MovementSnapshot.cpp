/*
 * Lists the fields of what the host tells of an avatar and turns down a place or speed that is too
 * far out.
 */
#include "game/player/MovementSnapshot.h"

void MovementSnapshot::describe(Entries<MovementSnapshot>& entries) {
    entries.add("peer_id", &MovementSnapshot::peer_id);
    entries.may_lack();
    entries.add("acknowledged_input", &MovementSnapshot::acknowledged_input, 0);
    entries.may_lack();
    entries.add("position", &MovementSnapshot::position);
    entries.add("velocity", &MovementSnapshot::velocity);
    entries.add("visual_yaw", &MovementSnapshot::visual_yaw);
    entries.may_lack();
    entries.add("grounded", &MovementSnapshot::grounded);
    entries.may_lack();
    add_pose(entries, &MovementSnapshot::pose);
    entries.must(
        [](const MovementSnapshot& seen) { return is_near(seen.position) && is_near(seen.velocity); });
}

// Bounds each coordinate by itself, a box and not a ball: (1000, 0, -1000) passes although its
// length is about 1414, while (1001, 0, 0) doesn't.
bool MovementSnapshot::is_near(const Vec3& place) {
    return glm::all(glm::lessThanEqual(glm::abs(place), Vec3(FARTHEST))); // nor is what is no number
}
