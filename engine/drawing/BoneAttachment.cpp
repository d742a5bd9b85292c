#include "engine/drawing/BoneAttachment.h"

#include "engine/core/Fields.h"

// Node3D's own fields come first, then the bone's name.
void BoneAttachment::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("bone", &BoneAttachment::bone);
}
