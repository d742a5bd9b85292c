/*
 * Looks up the world's fixed parts by path once, when it becomes ready, and answers from those
 * pointers afterwards. Water triggers and respawn points are not kept: each call asks the regions
 * anew. A part that isn't found stays null, which the getters pass on or replace with a fallback.
 */
#include "game/world/TestWorld.h"

#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Sun.h"
#include "game/world/BelowWorldFailsafe.h"
#include "game/world/StarterIslandRegion.h"

void TestWorld::on_ready() {
    _regions = node_at("Regions");
    _starter_island = at<StarterIslandRegion>("Regions/StarterIslandRegion");
    _failsafe = at<BelowWorldFailsafe>("Safety/BelowWorldFailsafe");
    if (_starter_island) _fishing_shop = _starter_island->get_fishing_shop();
    if (Node* environment = node_at("Environment")) _environment = environment->first<EnvironmentNode>();
    _sun = at<Sun>("Environment/Sun");
}

namespace {

// What the regions directly below a node have, in their order.
template <class T>
std::vector<T*> gather(Node* regions, std::vector<T*> (WorldRegion::*ask)()) {
    std::vector<T*> result;
    if (!regions) return result;
    // Children that are no WorldRegion are passed over, and regions nested deeper are not reached.
    for (Node* child : regions->children())
        if (auto* region = dynamic_cast<WorldRegion*>(child))
            std::ranges::copy((region->*ask)(), std::back_inserter(result));
    return result;
}

} // namespace

Transform TestWorld::get_player_spawn_transform() const {
    // Without the island the player starts where the world itself stands.
    return _starter_island ? _starter_island->get_player_spawn_transform() : world_transform();
}

std::vector<PlayerWaterTrigger*> TestWorld::get_player_water_triggers() const {
    std::vector<PlayerWaterTrigger*> result = gather(_regions, &WorldRegion::get_water_recovery_triggers);
    // The failsafe hangs under Safety and not under Regions, so gather can't find it. Coming last,
    // it lets a caller who takes the first match prefer a region's water.
    if (_failsafe) result.push_back(_failsafe);
    return result;
}

std::vector<SafeRespawnPoint*> TestWorld::get_safe_respawn_points() const {
    return gather(_regions, &WorldRegion::get_safe_respawn_points);
}

MeshNode* TestWorld::get_saltwater_shoreline_mesh() const {
    return _starter_island ? _starter_island->get_saltwater_shoreline_mesh() : nullptr;
}
