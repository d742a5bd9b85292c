#pragma once

#include "game/network/identity/LocalSigningIdentityStore.h"

// Proves who joins a game, and signs whatever its player says.
class PlayerIdentityStore : public LocalSigningIdentityStore {
    void on_enter() override {
        configure("player_identity");
        prepare(); // the session needs it as soon as it is known where data shall live
    }
};
