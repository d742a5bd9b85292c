#pragma once

#include <cstdint>
#include <string>
#include <vector>

// How a player's sale ended. Nothing was sold or paid unless it was accepted.
struct FishSaleOutcome {
    std::string request_id; // empty when it never left the player
    bool accepted = false;
    std::string message;
    std::vector<std::string> catch_ids;
    int64_t payout = 0;
};
