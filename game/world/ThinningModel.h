#pragma once

#include "engine/drawing/Model.h"
#include "game/world/Thinness.h"

// Stands in an animal's way, but not in the camera's: it thins out, with all that is below it, where it would
// be in the picture's way. As it is, for a stone.
class ThinningModel : public Model {
protected:
    virtual float _wanted_thinness(Vec3 eye, Vec3 animal) const;
    float _distance_to(Vec3 place) const; // from its sides; 0 within
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    float _settled(float in_the_way) const;

    Bounds _round; // what isn't bark, in its own space
    float _thinness = 0;
};
