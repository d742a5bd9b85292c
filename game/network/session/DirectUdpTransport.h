#pragma once

#include "engine/core/Text.h"
#include "game/network/session/NetworkTransport.h"

// Connects games directly, by an address that players tell each other.
class DirectUdpTransport : public NetworkTransport {
public:
    Error start_host(int port, int max_clients, const std::string& bind_address = "*") override;
    // Looks the host's name up, which may take a while.
    Error connect_to_route(const ConnectionRoute& route) override;
    // What the player is told when that fails, as for a mistyped name.
    static std::string not_found(const ConnectionEndpoint& endpoint) {
        return format("Unable to connect to %s.", endpoint.normalized_display);
    }
};
