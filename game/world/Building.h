#pragma once

#include "game/world/ThinningModel.h"

// Thins out with whoever is in it.
class Building : public ThinningModel {
protected:
    float _wanted_thinness(Vec3 eye, Vec3 animal) const override;
};
