#pragma once

#include "engine/core/Node3D.h"

class Player;
class TestWorld;

// Where everything comes together: hands each part of the game what it works with.
class MainScene : public Node3D {
public:
    // Playing, or looking at the title.
    void set_gameplay_active(bool active);

protected:
    void on_ready() override;

private:
    void _follow_settings();
    // Hands each other what the player owns and what keeps it.
    void _set_up_belongings();
    void _open_data_folder();
    // Goes on where the last game ended, in this player's own world.
    void _continue_progress();
    // Every game is hosted, also that of somebody who plays alone.
    void _start_private_game();
    void _set_up_fishing();

    Player* _player = nullptr;
    TestWorld* _world = nullptr;
};
