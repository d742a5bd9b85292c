#pragma once

#include "engine/drawing/Particles.h"

// Fireflies, or what flies up from a fire. They are there while the lamps burn.
class NightSparks : public Particles {
protected:
    void on_frame(double seconds) override;
};
