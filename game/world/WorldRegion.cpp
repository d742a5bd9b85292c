/*
 * Looks up the water triggers and respawn points of a region below two roots given by path. Each
 * call searches anew, and without a root the list is empty.
 */
#include "game/world/WorldRegion.h"

#include "engine/core/Fields.h"
#include "game/world/PlayerWaterTrigger.h"
#include "game/world/SafeRespawnPoint.h"

void WorldRegion::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("water_recovery_root", &WorldRegion::water_recovery_root);
    fields.add("safe_respawns_root", &WorldRegion::safe_respawns_root);
}

std::vector<PlayerWaterTrigger*> WorldRegion::get_water_recovery_triggers() {
    std::vector<PlayerWaterTrigger*> result;
    if (Node* root = node_at(water_recovery_root))
        root->for_each<PlayerWaterTrigger>([&](PlayerWaterTrigger& trigger) { result.push_back(&trigger); });
    return result;
}

std::vector<SafeRespawnPoint*> WorldRegion::get_safe_respawn_points() {
    std::vector<SafeRespawnPoint*> result;
    if (Node* root = node_at(safe_respawns_root))
        for (Node* child : root->children())
            if (auto* point = dynamic_cast<SafeRespawnPoint*>(child)) result.push_back(point);
    return result;
}
