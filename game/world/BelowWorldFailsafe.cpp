/*
 * Gives the water trigger a path to its collision shape and checks, for those who build scenes,
 * that the path leads to a node whose shape is filled in. Only the first problem found is
 * returned.
 */
#include "game/world/BelowWorldFailsafe.h"

#include "engine/core/Fields.h"
#include "engine/physics/CollisionShape.h"

void BelowWorldFailsafe::describe(Fields& fields) {
    PlayerWaterTrigger::describe(fields);
    fields.add("coverage_shape_path", &BelowWorldFailsafe::coverage_shape_path);
}

std::vector<std::string> BelowWorldFailsafe::authoring_warnings() {
    const auto* coverage = at<CollisionShape>(coverage_shape_path);
    if (!coverage) return {"Add the saved Coverage collision shape."};
    if (!coverage->has_shape()) return {"Assign a shape to the failsafe Coverage node."};
    return {};
}
