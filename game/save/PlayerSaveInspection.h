#pragma once

#include <cstdint>
#include <string>

// What the title screen tells of a save without loading it.
struct PlayerSaveInspection {
    enum Status : int { MISSING, VALID_SUPPORTED, MALFORMED, UNSUPPORTED_VERSION, IO_ERROR };

    Status status = MISSING;
    int64_t detected_version = -1;
    int64_t catch_count = 0, wallet_balance = 0, discovered_species_count = 0;
    bool has_primary_file = false;
    std::string message{};

    bool can_continue() const { return status == VALID_SUPPORTED; }
    bool can_delete() const { return has_primary_file; }
};
