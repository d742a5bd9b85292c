#pragma once

#include <string>

// Where a host is reached: what the player typed, understood.
struct ConnectionEndpoint {
    static constexpr int DEFAULT_PORT = 7777;

    std::string host; // in lower case and without brackets; empty unless the address is valid
    int port = DEFAULT_PORT;
    std::string normalized_display; // the one text by which this address is remembered
    std::string original_display;
    std::string error_message; // what is wrong, in words for the player

    bool is_valid() const { return error_message.empty() && !host.empty() && port >= 1 && port <= 65535; }
};

// The way to a host. Today every way is direct.
struct ConnectionRoute {
    enum class Kind { DIRECT };

    Kind kind = Kind::DIRECT;
    ConnectionEndpoint direct_endpoint;

    static ConnectionRoute direct(ConnectionEndpoint endpoint) { return {Kind::DIRECT, std::move(endpoint)}; }
    const std::string& display_description() const { return direct_endpoint.normalized_display; }
    bool is_valid() const { return direct_endpoint.is_valid(); }
};
