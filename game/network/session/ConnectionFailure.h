#pragma once

#include <string>

// Why a connection came to nothing. The message is for the player alone; whoever acts on it goes by the
// cause.
struct ConnectionFailure {
    enum Cause { OTHER, PROTOCOL_MISMATCH, SERVER_FULL, CANCELLED, TIMEOUT, UNREACHABLE };

    ConnectionFailure(std::string message, Cause cause = OTHER) : message(std::move(message)), cause(cause) {}
    ConnectionFailure(const char* message, Cause cause = OTHER) : message(message), cause(cause) {}

    std::string message;
    Cause cause;
};
