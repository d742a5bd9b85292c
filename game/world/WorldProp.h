#pragma once

#include "engine/core/Node3D.h"
#include "game/world/Authored.h"

// A building or a thing that somebody put into the world, with all that belongs to it.
class WorldProp : public Node3D, public Authored {
public:
    static void describe(Fields& fields);

    std::string visual_root_path = "Visual", collision_root_path, interaction_area_path, entrance_marker_path;
    bool allow_non_uniform_scale = false;

    std::vector<std::string> authoring_warnings() override;
};
