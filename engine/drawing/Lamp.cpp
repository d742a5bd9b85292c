/*
 * Offers a lamp's settings to scenes and keeps the lamp in its stage's list from entering until
 * leaving. Glow and transparency have no field here, so they are set from code.
 */
#include "engine/drawing/Lamp.h"

#include "engine/core/Fields.h"
#include "engine/drawing/Stage.h"

void Lamp::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("color", &Lamp::color);
    fields.add("energy", &Lamp::energy);
    fields.add("radius", &Lamp::radius);
    fields.add("halo", &Lamp::halo);
    fields.add("beam", &Lamp::beam);
    fields.add("water", &Lamp::water);
    fields.add("pond", &Lamp::pond);
    fields.add("pond_radius", &Lamp::pond_radius);
}

void Lamp::on_enter() { Stage::of(*this).lamps.push_back(this); }
void Lamp::on_leave() { std::erase(Stage::of(*this).lamps, this); }
