#include "engine/core/EngineClasses.h"

#include "engine/core/Fields.h"
#include "engine/core/Node3D.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/LineNode.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Particles.h"
#include "engine/drawing/PictureNode.h"
#include "engine/drawing/Skeleton.h"

void add_engine_classes(ClassRegistry& classes) {
    classes.add<BoneAttachment>("BoneAttachment");
    classes.add<Camera>("Camera");
    classes.add<EnvironmentNode>("EnvironmentNode");
    classes.add<Lamp>("Lamp");
    classes.add<LineNode>("LineNode");
    classes.add<LookAt>("LookAt");
    classes.add<MeshNode>("MeshNode");
    classes.add<Model>("Model");
    classes.add<Node>("Node");
    classes.add<Node3D>("Node3D");
    classes.add<Particles>("Particles");
    classes.add<PictureNode>("PictureNode");
    classes.add<Sun>("Sun");
}
