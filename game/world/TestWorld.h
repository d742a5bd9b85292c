#pragma once

#include "engine/core/Node3D.h"

class BelowWorldFailsafe;
class EnvironmentNode;
class FishingShopInteraction;
class MeshNode;
class PlayerWaterTrigger;
class SafeRespawnPoint;
class StarterIslandRegion;
class Sun;

// The game's one and only world. The rest of the game asks it where things are.
class TestWorld : public Node3D {
public:
    Transform get_player_spawn_transform() const;
    // Those of every region, then the one below the world.
    std::vector<PlayerWaterTrigger*> get_player_water_triggers() const;
    std::vector<SafeRespawnPoint*> get_safe_respawn_points() const;
    FishingShopInteraction* get_fishing_shop() const { return _fishing_shop; }
    EnvironmentNode* get_world_environment() const { return _environment; }
    Sun* get_sun() const { return _sun; }
    MeshNode* get_saltwater_shoreline_mesh() const;

protected:
    void on_ready() override;

private:
    Node* _regions = nullptr;
    StarterIslandRegion* _starter_island = nullptr;
    BelowWorldFailsafe* _failsafe = nullptr;
    FishingShopInteraction* _fishing_shop = nullptr;
    EnvironmentNode* _environment = nullptr;
    Sun* _sun = nullptr;
};
