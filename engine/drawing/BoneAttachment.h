#pragma once

#include "engine/core/Node3D.h"

// Follows a bone of the skeleton that it is a child of.
class BoneAttachment : public Node3D {
public:
    static void describe(Fields& fields); // bone = hand_right
    std::string bone;
};
