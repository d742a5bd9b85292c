#pragma once

#include "engine/core/Fields.h"
#include "engine/core/Node3D.h"

// A place on land where somebody who fell into the water finds himself again.
class SafeRespawnPoint : public Node3D {
public:
    static void describe(Fields& fields) {
        Node3D::describe(fields);
        fields.add("enabled", &SafeRespawnPoint::enabled);
    }

    bool enabled = true;

    float get_horizontal_distance_squared(Vec3 place) const {
        const Vec3 way = place - world_position();
        return way.x * way.x + way.z * way.z;
    }

    // The place of the nearest point that is enabled, whatever its height; of two equally near the first.
    static Vec3 find_nearest(const std::vector<Ref<SafeRespawnPoint>>& points, Vec3 from, Vec3 otherwise) {
        float best = INFINITY;
        for (const Ref<SafeRespawnPoint>& point : points) {
            if (!point || !point->enabled || point->get_horizontal_distance_squared(from) >= best) continue;
            best = point->get_horizontal_distance_squared(from);
            otherwise = point->world_position();
        }
        return otherwise;
    }
};
