#pragma once

#include "engine/core/Node3D.h"

// Where everything comes together: hands each part of the game what it works with, and starts it.
class MainScene : public Node3D {
protected:
    void on_ready() override;

private:
    // Goes on where the last game ended, in this player's own world.
    void _continue_progress();
    // Playing, or looking at the title.
    void _set_gameplay_active(bool active);
};
