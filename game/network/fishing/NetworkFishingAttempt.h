#pragma once

#include "game/fish/FishCatch.h"
#include "game/fishing/CatchController.h"

// One cast and what comes of it. The host has one for everybody who fishes; a guest knows little more than
// the name of his own.
struct NetworkFishingAttempt {
    enum Phase : int { CASTING, WAITING_FOR_BITE, FIGHTING, PENDING_CAPACITY, CAUGHT, ESCAPED, CANCELLED };

    int owner_peer_id = 0;
    std::string request_id, attempt_id;
    Phase phase = WAITING_FOR_BITE;
    Vec3 origin{0, 0, 0}, target{0, 0, 0}, bobber_position{0, 0, 0};

    // What took the bait, and later the very fish.
    std::shared_ptr<const FishData> fish;
    std::vector<std::string> bait_tags;
    std::shared_ptr<FishCatch> fish_catch;

    double bite_time_remaining = 0, withdrawal_progress = 0;
    double reel_speed = 0;
    int barrier_damage = 1;
    bool input_held = false;
    int64_t last_input_sequence = 0;
    Ref<CatchController> controller;
    FightDisplay fight; // as of the last frame

    // Whether the cooler has room is asked under this name.
    std::string capacity_nonce;
    double capacity_deadline = 0;
    bool is_kept = false; // the fish is in its owner's cooler
};
