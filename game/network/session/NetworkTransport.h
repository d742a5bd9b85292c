#pragma once

#include "engine/core/Node.h"
#include "engine/network/NetworkPeer.h"
#include "game/network/session/ConnectionEndpoint.h"

// Opens the session's connections. This one can't open any; others derive from it.
class NetworkTransport : public Node {
public:
    enum class Error { NONE, UNAVAILABLE, INVALID_PARAMETER, CANT_OPEN };

    // "*" listens on all addresses.
    virtual Error start_host(int port, int max_clients, const std::string& bind_address = "*");
    virtual Error connect_to_route(const ConnectionRoute& route);

    void disconnect_transport();
    // None while nothing is open.
    const std::shared_ptr<NetworkPeer>& get_multiplayer_peer() const { return _peer; }
    const std::string& get_route_description() const { return _route_description; }

    Signal<const std::string&> transport_error; // in words for the player

protected:
    void open(std::shared_ptr<NetworkPeer> peer, const std::string& route_description);
    Error fail(Error error, const std::string& message);

private:
    void on_leave() override { disconnect_transport(); }

    std::shared_ptr<NetworkPeer> _peer;
    std::string _route_description;
};
