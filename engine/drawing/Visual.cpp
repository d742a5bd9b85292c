#include "engine/drawing/Visual.h"

#include "engine/core/Fields.h"
#include "engine/drawing/Stage.h"

void Visual::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("transparency", &Visual::set_transparency);
}

void Visual::Place::owner_entered(Instance&) {
    _stage = &Stage::of(owner());
    _stage->visuals.push_back(static_cast<Visual*>(&owner()));
}

void Visual::Place::owner_leaving(Instance&) { std::erase(_stage->visuals, static_cast<Visual*>(&owner())); }
