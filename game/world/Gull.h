#pragma once

#include "engine/drawing/Model.h"

// Circles slowly around the place where it was put, beginning in the direction in which it looked.
class Gull : public Model {
protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    Vec3 _middle{0, 0, 0};
    float _first_yaw = 0;
};
