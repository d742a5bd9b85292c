#pragma once

#include "engine/core/Node3D.h"

// How something below a water knows where the surface is.
enum class SurfaceHeightMode {
    EXPLICIT,       // it is told
    PARENT_GLOBAL_Y // its parent stands at the surface
};

inline float surface_height_of(const Node& node, SurfaceHeightMode mode, float explicit_height) {
    const auto* parent = dynamic_cast<const Node3D*>(node.parent());
    return mode == SurfaceHeightMode::PARENT_GLOBAL_Y && parent ? parent->world_position().y
                                                                : explicit_height;
}
