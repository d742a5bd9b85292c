#pragma once

#include <deque>
#include <map>
#include <memory>
#include <unordered_map>

#include "engine/core/Signal.h"
#include "engine/network/Budget.h"
#include "engine/network/Codec.h"
#include "engine/network/NetworkPeer.h"

class RemoteCallBase;

// A running game's place among the others: its connection, who takes part, and the calls that its nodes
// answer.
//
// Whoever connects is a stranger until he is admitted. A host hears from strangers only the calls meant for
// them, and tells them nothing that goes to all. A client keeps what its host says until it has admitted the
// host, apart from the calls by which they get to know each other.
class Network : public Tracked {
public:
    Network() = default;
    ~Network();

    // From now on this connection is used; none plays offline. Nothing of an earlier one is heard any more.
    void set_peer(std::shared_ptr<NetworkPeer> peer);
    const std::shared_ptr<NetworkPeer>& peer() const { return _peer; }
    // 1 on a host, more on a client, 0 without a connection.
    int id() const { return _peer ? _peer->id() : 0; }

    void admit(int peer);
    bool is_admitted(int peer) const;

    Signal<int> peer_connected, peer_disconnected;                 // on a host
    Signal<> host_connected, connection_failed, host_disconnected; // on a client

    // Keys that repeat in many messages, the same on both ends. New ones only at the end.
    void set_known_keys(std::vector<std::string> keys) { _codec = Codec(std::move(keys)); }

    // All that the nodes of this game answer now, by their numbers.
    const std::unordered_map<uint16_t, RemoteCallBase*>& calls() const { return _calls; }

    // Delivers what has arrived. Once a frame.
    void receive();

private:
    friend class RemoteCallBase;

    std::optional<NetworkPeer::Event> _next_event();
    void _handle(NetworkPeer::Event& event);
    RemoteCallBase* _find_call(const NetworkPeer::Event& event) const;
    bool _can_afford(const NetworkPeer::Event& event);
    void _take_message(const NetworkPeer::Event& event);
    void _run(RemoteCallBase& call, const NetworkPeer::Event& event);

    std::shared_ptr<NetworkPeer> _peer;
    std::vector<int> _admitted;
    std::deque<NetworkPeer::Event> _kept; // until the host is admitted
    size_t _kept_bytes = 0;
    std::unordered_map<uint16_t, RemoteCallBase*> _calls;
    std::map<std::pair<int, uint16_t>, Purse> _purses; // by client and call; that of no call is for his bytes
    std::deque<NetworkPeer::Event> _waiting;           // for the next frame of a host
    Codec _codec;
};
