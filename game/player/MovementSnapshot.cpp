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
    entries.add("sitting", &MovementSnapshot::sitting);
    entries.may_lack();
    entries.must(
        [](const MovementSnapshot& seen) { return is_near(seen.position) && is_near(seen.velocity); });
}

bool MovementSnapshot::is_near(const Vec3& place) {
    return std::max({std::abs(place.x), std::abs(place.y), std::abs(place.z)}) <= FARTHEST;
}
