#pragma once

#include "game/world/ThinningModel.h"

// Thins out with whoever is in it, and with its shadow.
class Building : public ThinningModel {
protected:
    void on_ready() override;
    float _wanted_thinness(Vec3 eye, Vec3 animal) const override;
};
