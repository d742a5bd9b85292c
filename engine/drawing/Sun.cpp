/*
 * Keeps the sun in the list of its stage from entering to leaving, and tells Fields what can be
 * set.
 */
#include "engine/drawing/Sun.h"

#include "engine/core/Fields.h"
#include "engine/drawing/Stage.h"

void Sun::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("color", &Sun::color);
    fields.add("energy", &Sun::energy);
    fields.add("shadow_radius", &Sun::shadow_radius);
}

void Sun::on_enter() { Stage::of(*this).suns.push_back(this); }
void Sun::on_leave() { std::erase(Stage::of(*this).suns, this); }
