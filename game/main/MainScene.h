#pragma once

#include "engine/core/Node3D.h"

// Where everything comes together: hands each part of the game what it works with, and opens the title.
class MainScene : public Node3D {
protected:
    void on_ready() override;

private:
    void _begin();
};
