#include "engine/core/EngineClasses.h"

#include "engine/core/Fields.h"
#include "engine/core/Node3D.h"

void add_engine_classes(ClassRegistry& classes) {
    classes.add<Node>("Node");
    classes.add<Node3D>("Node3D");
}
