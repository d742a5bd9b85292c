#include "engine/network/Network.h"

#include "engine/network/RemoteCall.h"

namespace {

constexpr size_t LONGEST_FROM_CLIENT = 64 << 10, LONGEST_FROM_HOST = 4 << 20;
constexpr size_t MOST_KEPT_BYTES = 32 << 20;

} // namespace

Network::~Network() { set_peer(nullptr); }

void Network::set_peer(std::shared_ptr<NetworkPeer> peer) {
    if (_peer == peer) return;
    if (_peer) _peer->close();
    _peer = std::move(peer);
    _admitted.clear();
    _kept.clear();
    _kept_bytes = 0;
    _purses.clear();
}

bool Network::is_admitted(int peer) const { return std::ranges::find(_admitted, peer) != _admitted.end(); }

void Network::admit(int peer) {
    if (!_peer || is_admitted(peer) || !_peer->has_peer(peer)) return;
    _admitted.push_back(peer);
    if (_peer->is_host()) return _peer->trust_peer(peer, LONGEST_FROM_CLIENT);
    const std::shared_ptr<NetworkPeer> current = _peer;
    for (const NetworkPeer::Event& event : std::exchange(_kept, {}))
        if (_peer == current) _take_message(event);
}

void Network::receive() {
    const std::shared_ptr<NetworkPeer> peer = _peer; // what it delivers may make the game use another
    if (!peer) return;
    peer->receive();
    while (_peer == peer) {
        std::optional<NetworkPeer::Event> event = peer->next_event();
        if (!event) return;
        _handle(*event);
    }
}

void Network::_handle(NetworkPeer::Event& event) {
    using Event = NetworkPeer::Event;
    const bool is_host = _peer->is_host();
    switch (event.kind) {
    case Event::CONNECTED:
        if (is_host) return peer_connected.emit(event.peer);
        _peer->trust_peer(event.peer, LONGEST_FROM_HOST);
        return host_connected.emit();
    case Event::DISCONNECTED:
        std::erase(_admitted, event.peer);
        std::erase_if(_purses, [&](const auto& purse) { return purse.first.first == event.peer; });
        return is_host ? peer_disconnected.emit(event.peer) : host_disconnected.emit();
    case Event::FAILED:
        return connection_failed.emit();
    case Event::MESSAGE:
        return _take_message(event);
    }
}

void Network::_take_message(const NetworkPeer::Event& event) {
    if (event.data.size() < 2) return;
    const auto found = _calls.find(uint16_t(event.data[0] | event.data[1] << 8));
    if (found == _calls.end()) return;
    RemoteCallBase& call = *found->second;
    if (call._channel != event.channel) return;
    const bool is_for_host = call._from == FROM_PLAYERS || call._from == FROM_STRANGERS;
    if (is_for_host != _peer->is_host() || (is_for_host && !_spend(call, event.peer))) return;
    if (call._from == FROM_STRANGERS || call._from == FROM_NEW_HOST || is_admitted(event.peer))
        return _run(call, event);
    if (_peer->is_host() || event.channel.delivery != RELIABLE || _kept_bytes > MOST_KEPT_BYTES) return;
    _kept_bytes += sizeof event + event.data.size();
    _kept.push_back(event);
}

bool Network::_spend(const RemoteCallBase& call, int peer) {
    const Budget& budget = call._budget;
    const double now = call.owner().instance().clock().seconds();
    Purse& purse = _purses.try_emplace({peer, call._number}, Purse{budget.at_once, now}).first->second;
    purse.left = std::min(purse.left + (now - purse.seconds) * budget.per_second, budget.at_once);
    purse.seconds = now;
    if (purse.left < 1) return false;
    --purse.left;
    return true;
}

void Network::_run(RemoteCallBase& call, const NetworkPeer::Event& event) {
    const std::optional<Value> arguments = _codec.read(std::span(event.data).subspan(2));
    if (const List* list = arguments ? arguments->to_list() : nullptr) call.run(event.peer, *list);
}
