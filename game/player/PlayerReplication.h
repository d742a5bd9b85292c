#pragma once

#include "game/player/MovementInput.h"
#include "game/player/MovementSnapshot.h"
#include "game/player/PredictedPath.h"

class Player;
class PlayerLook;

// Keeps an avatar alike on all machines. The game of its player captures what he does, and the host leads its
// own copy by that (GuestSteering). Everybody else's follow what the host tells; that of the player, which
// never waits for the host, is corrected by it.
class PlayerReplication {
public:
    PlayerReplication(Player& player, PlayerLook& look) : _player(player), _look(look) {}

    // ---- In the game of its player

    // The host is to hear of it.
    void tell_of_jump() { _has_jumped = true; }
    void forget_last_game() {
        _has_jumped = _has_leapt = false;
        _ashore.clear();
        _rescue_expected_until = 0;
    }
    // Completes what he does now to a record for the host.
    MovementInput capture(MovementInput now, bool may_jump);
    void compare(const MovementSnapshot& seen);
    void correct(); // in the tick, so that it isn't seen as a jerk
    // He was put ashore here. Until the host has done so too, its snapshots don't count; and as that may take
    // as long as a line can stall, it doesn't bring him back from where he has gone meanwhile.
    void expect_rescue();

    // ---- On all other machines

    void aim(const MovementSnapshot& snapshot);
    void forget_aim() { _aim.reset(); }
    void follow(double seconds);

    void teleport(const MovementSnapshot& snapshot);

private:
    bool _is_rescue(const MovementSnapshot& snapshot);
    void _take_place(const MovementSnapshot& snapshot);

    Player& _player;
    PlayerLook& _look;

    bool _has_jumped = false; // since the last record
    int64_t _last_jump = 0;   // the first record that told of it
    PredictedPath _path;
    std::optional<Vec3> _correction; // from where it is to where the host sees it
    int _pulls = 0;                  // in a row, while he stands
    bool _has_leapt = false;         // to where the host saw it, which has yet to hear of that
    std::vector<Vec3> _ashore;       // where the host has yet to put him
    double _rescue_expected_until = 0;

    std::optional<MovementSnapshot> _aim;
};
