#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/drawing/Model.h"

// Stands in nobody's way but with its trunk, so the camera goes through its leaves. They thin out while they
// hide the animal that the camera follows.
class Tree : public Model {
protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    float _wanted_thinness() const;

    Bounds _crown; // in its own space
    float _thinness = 0;
};
