#pragma once

#include "engine/core/Node3D.h"

class Skeleton;

// Turns a bone of its parent skeleton towards a node.
class LookAt : public Node {
public:
    static void describe(Fields& fields);

    std::string bone = "head";
    Ref<Node3D> target;
    float influence = 0;                                          // from 0 to 1
    float yaw_limit = float(PI) / 4, pitch_limit = float(PI) / 8; // to either side, in radians
    float damping_threshold = 0.65f; // the part of a limit up to which it turns freely; beyond, ever less

    void apply(Skeleton& skeleton) const;
};
