#pragma once

#include "game/player/MovementInput.h"

class Player;
class PlayerLook;

// Leads the host's copy of a guest's avatar by what he does in his own game. While nothing is heard of him it
// walks on for a moment, then it waits; afterwards it is where he says, as far as feet carry him.
class GuestSteering {
public:
    GuestSteering(Player& player, PlayerLook& look) : _player(player), _look(look) {}

    void hear(const MovementInput& input);
    const MovementInput& input() const { return _input; }
    void wait_for_news(); // once a tick
    bool take_jump();

    // The host has put him elsewhere, whatever he has said before.
    void forget_silence();
    // But he was put ashore at home before, and has gone on since.
    void rescue(const Transform& place);

private:
    void _catch_up();

    Player& _player;
    PlayerLook& _look;
    MovementInput _input; // the newest
    int _silent_ticks = 0;
    int _catching_up = 0;    // for so many ticks more his copy is where he says
    float _spare_ticks = 0;  // in which he could have walked and, as far as is known here, hasn't
    Vec3 _heard_at{0, 0, 0}; // where his copy was after his last word
    int64_t _last_jump = 0;
    // For so many ticks more a jump that was sent may wait until this copy has landed from the one before.
    int _jump_patience = 0;
};
