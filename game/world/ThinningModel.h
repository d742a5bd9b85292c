#pragma once

#include "engine/drawing/Model.h"

// Stands in an animal's way, but not in the camera's. It thins out, with all that is below it, while it hides
// the animal that the camera follows.
class ThinningModel : public Model {
protected:
    static constexpr float THINNEST = 0.72f; // enough to see an animal through it
    // From 0, as it is, to 1, not to be seen.
    virtual float _wanted_thinness(Vec3 eye, Vec3 animal) const = 0;
    void on_ready() override { set_frame_enabled(true); }
    void on_frame(double seconds) override;

private:
    float _thinness = 0;
};
