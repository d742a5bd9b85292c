#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/drawing/Model.h"

// Stands in an animal's way with its trunk, but not in the camera's. It thins out while it hides the animal
// that the camera follows.
class Tree : public Model {
protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    float _wanted_thinness() const;

    Bounds _crown; // in its own space
    float _thinness = 0;
};
