#pragma once

#include "engine/drawing/Model.h"

class Lamp;

// Its flames dance, and its light with them.
class Campfire : public Model {
protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    Node3D* _flames = nullptr;
    Lamp* _light = nullptr;
    float _radius = 0, _halo = 0; // of the light while it burns evenly
};
