#pragma once

#include "game/network/identity/LocalSigningIdentityStore.h"

// Proves to those who join which host they have reached. They pin its fingerprint.
class HostIdentityStore : public LocalSigningIdentityStore {
    void on_enter() override { configure("host_identity"); }
};
