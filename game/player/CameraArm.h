#pragma once

#include "engine/core/Node3D.h"

// Holds what is below it at its end, behind itself, but never beyond something solid.
class CameraArm : public Node3D {
public:
    CameraArm() { set_frame_enabled(true); }
    static void describe(Fields& fields);

    float length = 5; // as wanted; what is in the way doesn't change it

protected:
    void on_frame(double seconds) override;

private:
    float _lost = 0; // of the length, to what is in the way
};
