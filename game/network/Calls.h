#pragma once

#include <cstdint>

// The numbers of all remote calls. They are what goes over the wire, so a number stays what it is, and that
// of a call which is gone is never used again. Each group has room to grow.
enum class Call : uint16_t {
    // Joining. These stay readable for every version of the game.
    SUBMIT_IDENTITY_HELLO = 1,
    RECEIVE_SERVER_HELLO = 2,
    RECEIVE_SERVER_IDENTITY_PROOF = 3,
    SUBMIT_CLIENT_IDENTITY_PROOF = 4,
    REQUEST_CLIENT_PROFILE = 5,
    SUBMIT_CLIENT_HELLO = 6,

    // Players and their movement
    RECEIVE_SPAWN_LIST = 10,
    RECEIVE_PEER_SPAWN = 11,
    RECEIVE_PEER_DESPAWN = 12,
    SUBMIT_MOVEMENT_INPUT = 13,
    RECEIVE_MOVEMENT_SNAPSHOTS = 14,
    RECEIVE_AUTHORITATIVE_TELEPORT = 15,
    SUBMIT_SAFE_RESPAWN_REQUEST = 16,
    SUBMIT_RECOVERY_PRESENTATION = 17,
    RECEIVE_RECOVERY_PRESENTATION = 18,
    SUBMIT_DISPLAY_NAME = 19,
    RECEIVE_DISPLAY_NAME = 20,
    RECEIVE_MODERATION_DISCONNECT = 21,

    // Profiles
    SUBMIT_NAME_CHECK = 30,
    RECEIVE_NAME_CHECK = 31,
    SUBMIT_PROFILE_APPLY = 32,
    RECEIVE_PROFILE_RESULT = 33,
    CONFIRM_PROFILE_SAVED = 34,
    BROADCAST_PROFILE_SNAPSHOT = 35,

    // The player list
    SUBMIT_BLOCK_POLICY = 40,

    // Fishing
    SUBMIT_CAST_REQUEST = 50,
    RECEIVE_CAST_ACCEPTED = 51,
    RECEIVE_CAST_REJECTED = 52,
    SUBMIT_FISHING_INPUT = 53,
    RECEIVE_BITE_STARTED = 54,
    RECEIVE_FISHING_SNAPSHOTS = 55,
    SUBMIT_FISHING_CANCEL = 56,
    RECEIVE_CAPACITY_PROBE = 57,
    SUBMIT_CAPACITY_RESPONSE = 58,
    RECEIVE_TARGET_OUTCOME = 59,
    RECEIVE_PUBLIC_OUTCOME = 60,
    ACKNOWLEDGE_FISHING_RESULT = 61,

    // Selling and buying: 70 to 79
    SUBMIT_SALE_REQUEST = 70,
    RECEIVE_SALE_RESULT = 71,
    ACKNOWLEDGE_SALE_RESULT = 72,

    // Using, wearing and showing items: 80 to 89
    // Drawing: 90 to 109
    // Chat: 110 to 119
    // Mail: 120 to 139
    // Jobs, the time and the weather: 140 to 149
};
