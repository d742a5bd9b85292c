#pragma once

#include "engine/core/Instance.h"

// Keys that are ready, so that no test waits for new ones. They prove nothing outside the tests.
namespace TestIdentities {

constexpr size_t COUNT = 10;

const char* private_pem(size_t number);
std::string public_pem(size_t number);
std::string fingerprint(size_t number);

// Gives a game the files of an identity: "player_identity" or "host_identity". Before it is loaded.
void install(Instance& game, const std::string& prefix, size_t number);

} // namespace TestIdentities
