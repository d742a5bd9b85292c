#pragma once

#include "engine/core/Node3D.h"

class PlayerWaterTrigger;
class SafeRespawnPoint;

// A part of the world that knows its waters and its safe places.
class WorldRegion : public Node3D {
public:
    static void describe(Fields& fields);

    std::string water_recovery_root = "WaterRecovery", safe_respawns_root = "SafeRespawns";

    // However deep they lie below their root.
    std::vector<PlayerWaterTrigger*> get_water_recovery_triggers();
    // Directly below their root.
    std::vector<SafeRespawnPoint*> get_safe_respawn_points();
};
