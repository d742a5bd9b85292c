#pragma once

#include "game/world/ThinningModel.h"

// Or a bush, or a lamp on its post: one bumps into its middle alone.
class Tree : public ThinningModel {
protected:
    float _wanted_thinness(Vec3 eye, Vec3 animal) const override;
};
