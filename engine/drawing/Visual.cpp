/*
 * Enters each visual into the list of its stage while it is in the tree, and marks the stage when
 * a change of transparency switches a shadow.
 */
#include "engine/drawing/Visual.h"

#include "engine/core/Fields.h"
#include "engine/drawing/Stage.h"

void Visual::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("transparency", &Visual::set_transparency);
    fields.add("throws_shadow", &Visual::throws_shadow);
}

void Visual::set_transparency(float transparency) {
    // Without keeps_shadow, going from 0.4 to 0.6 ends the shadow; from 0.6 to 0.8 changes
    // nothing.
    const bool threw_shadow = _throws_shadow_now();
    _transparency = transparency;
    if (_place.stage && _throws_shadow_now() != threw_shadow) _place.stage->has_other_shadows = true;
}

void Visual::Place::owner_entered(Instance&) {
    stage = &Stage::of(owner());
    stage->visuals.push_back(static_cast<Visual*>(&owner()));
}

void Visual::Place::owner_leaving(Instance&) {
    std::erase(std::exchange(stage, nullptr)->visuals, static_cast<Visual*>(&owner()));
}
