#pragma once

#include <deque>

#include "game/fish/FishCatch.h"
#include "game/fishing/FishingSpot.h"
#include "game/network/fishing/NetworkFishingService.h"
#include "game/player/Player.h"
#include "tests/WholeGames.h"

// Somebody who fishes with his mouse, as good as he can.
class Angler : public Tracked {
public:
    Angler(WholeGames& games, size_t game);

    // Stands there and looks there, as somebody who has walked.
    void go_to(Vec3 place, Vec3 water);
    void walk(double seconds);
    // On his own feet, around what stands in the way. False when he doesn't get there.
    bool walk_to(Vec3 place);
    void look_at(Vec3 point);
    void hold(bool is_held);
    // Does what the moment asks for. Call it in every frame.
    void act();

    double charge = 0.5; // of his casts
    double clicks = 10;  // a second
    std::vector<std::shared_ptr<FishCatch>> landed;
    std::deque<std::string> heard; // what he read last

    FishingSpot& spot;
    Player& player;

private:
    WholeGames& _games;
    Instance& _game;
    bool _is_held = false;
    double _seconds = 0;
    int _barrier = -1;
};
