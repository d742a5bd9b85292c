/*
 * Holds the one open peer and its description for derived transports, which pass both to open()
 * once a connection exists.
 */
#include "game/network/session/NetworkTransport.h"

NetworkTransport::Error NetworkTransport::start_host(int, int, const std::string&) {
    return Error::UNAVAILABLE;
}
NetworkTransport::Error NetworkTransport::connect_to_route(const ConnectionRoute&) {
    return Error::UNAVAILABLE;
}

void NetworkTransport::disconnect_transport() {
    // Empties the member before close() runs, so code reached from there already finds no peer.
    if (const std::shared_ptr<NetworkPeer> peer = std::move(_peer)) peer->close();
    _peer.reset();
    _route_description.clear();
}

void NetworkTransport::open(std::shared_ptr<NetworkPeer> peer, const std::string& route_description) {
    _peer = std::move(peer);
    _route_description = route_description;
}

NetworkTransport::Error NetworkTransport::fail(Error error, const std::string& message) {
    transport_error.emit(message);
    return error;
}
