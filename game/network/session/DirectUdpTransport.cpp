/*
 * Opens a UDP peer for hosting or joining and hands it to open() with a text describing the
 * connection, or returns through fail() when there is no peer.
 */
#include "game/network/session/DirectUdpTransport.h"

#include "engine/core/Instance.h"
#include "engine/core/Platform.h"

NetworkTransport::Error DirectUdpTransport::start_host(int port, int max_clients,
                                                       const std::string& bind_address) {
    disconnect_transport();
    auto peer = NetworkPeer::host(instance().platform().network_stack(), port, max_clients, bind_address);
    if (!peer) return fail(Error::CANT_OPEN, format("Unable to host UDP port %d.", port));
    open(std::move(peer), format("UDP *:%d", port));
    return Error::NONE;
}

NetworkTransport::Error DirectUdpTransport::connect_to_route(const ConnectionRoute& route) {
    disconnect_transport();
    // Checked only after disconnecting, so an invalid route ends the earlier connection too.
    if (!route.is_valid()) return fail(Error::INVALID_PARAMETER, "The direct connection route is invalid.");
    const ConnectionEndpoint& endpoint = route.direct_endpoint;
    auto peer = NetworkPeer::connect(instance().platform().network_stack(), endpoint.host, endpoint.port);
    // No peer becomes CANT_OPEN, with the same text that not_found() gives to other callers.
    if (!peer) return fail(Error::CANT_OPEN, not_found(endpoint));
    open(std::move(peer), endpoint.normalized_display);
    return Error::NONE;
}
