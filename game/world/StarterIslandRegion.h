#pragma once

#include "game/world/Authored.h"
#include "game/world/WorldRegion.h"

class FishingShopInteraction;
class MeshNode;

// The island on which everybody begins. What can be seen of its ground is also what one stands on.
class StarterIslandRegion : public WorldRegion, public Authored {
public:
    static void describe(Fields& fields);

    std::string visual_mesh_path = "Terrain/Visual/starter_island",
                terrain_visual_root_path = "Terrain/Visual",
                terrain_collision_shape_path = "Terrain/Collision/Shape", player_spawn_path = "PlayerSpawn",
                fishing_shop_path = "Interactables/FishingShopWorld/InteractionArea";
    bool rebuild_terrain_collision_on_ready = false; // in place of a shape that the scene brings

    Transform get_player_spawn_transform();
    FishingShopInteraction* get_fishing_shop();
    // The surf along the sea.
    MeshNode* get_saltwater_shoreline_mesh();
    bool has_terrain_collision();

    std::vector<std::string> authoring_warnings() override;

protected:
    void on_ready() override;

private:
    void _build_terrain_collision();
};
