#pragma once

#include "engine/drawing/Mesh.h"
#include "game/world/ThinningModel.h"

// Or a bush, or a lamp on its post: one bumps into its middle alone.
class Tree : public ThinningModel {
protected:
    void on_ready() override;
    float _wanted_thinness(Vec3 eye, Vec3 animal) const override;

private:
    Bounds _crown; // in its own space
};
