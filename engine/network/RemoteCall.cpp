/*
 * Lists remote calls in the game's network by number as their nodes come and go, and sends them
 * out. Sending outside the tree or without a connection does nothing; otherwise the arguments are
 * packed behind the call's number and go out on its channel.
 */
#include "engine/network/RemoteCall.h"

void RemoteCallBase::owner_entered(Instance& instance) {
    if (!instance.network()._calls.emplace(_number, this).second)
        instance.log().error("Two nodes answer remote call %d", _number);
}

void RemoteCallBase::owner_leaving(Instance& instance) {
    auto& calls = instance.network()._calls;
    // After a clash the entry belongs to the call that came first, so the loser must not erase it.
    if (const auto found = calls.find(_number); found != calls.end() && found->second == this)
        calls.erase(found);
}

bool RemoteCallBase::is_own_id(int peer) const {
    return owner().is_in_tree() && owner().instance().network().id() == peer;
}

bool RemoteCallBase::has_room(int peer) const {
    constexpr size_t MOST_ON_WAY = 48 << 10; // as much as a long line carries at once
    if (!owner().is_in_tree()) return true;
    const std::shared_ptr<NetworkPeer>& line = owner().instance().network().peer();
    // Without a connection there is always room, so a loop waiting for it still ends.
    return !line || line->bytes_on_way(peer, _channel) < MOST_ON_WAY;
}

void RemoteCallBase::send_to(int peer, const List& arguments) const {
    if (!owner().is_in_tree()) return;
    const Network& network = owner().instance().network();
    if (!network.peer() || peer == network.id() || !network.peer()->has_peer(peer)) return;
    if (!network.peer()->send(peer, _channel, _pack(network, arguments)))
        owner().instance().log().warning("Remote call %d is too long", _number);
}

void RemoteCallBase::send_to_all(const List& arguments) const {
    if (!owner().is_in_tree()) return;
    const Network& network = owner().instance().network();
    if (!network.peer() || !network.peer()->is_host()) return;
    Bytes message;
    for (const int peer : network.peer()->peers()) {
        // Only here is admission checked; send_to also reaches peers not yet admitted.
        if (!network.is_admitted(peer)) continue;
        // Packed once for all; the number's two bytes keep it from being empty afterwards.
        if (message.empty()) message = _pack(network, arguments);
        network.peer()->send(peer, _channel, message);
    }
}

Bytes RemoteCallBase::_pack(const Network& network, const List& arguments) const {
    // Low byte first: 300 becomes 44, 1.
    Bytes message{uint8_t(_number), uint8_t(_number >> 8)};
    network._codec.write(arguments, message);
    return message;
}
