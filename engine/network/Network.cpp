/*
 * Turns what a NetworkPeer delivers into signals and into runs of the calls that nodes answer.
 * Once a frame receive() draws events, first those put off last frame, then kept or new ones, and
 * _handle passes messages by way of _find_call to _run. A host first charges each new message to
 * its sender's purses and counts bytes per frame; a client watches the time instead. Admission
 * decides whether a message runs, is kept or is dropped. Changing the peer empties the state that
 * belongs to one connection.
 */
#include "engine/network/Network.h"

#include "engine/network/RemoteCall.h"

namespace {

constexpr size_t LONGEST_FROM_CLIENT = 64 << 10, LONGEST_FROM_HOST = 4 << 20;
constexpr size_t MOST_KEPT_BYTES = 32 << 20;
// What a guest's host says may take so much of a frame. The rest waits, but so many messages never do.
constexpr std::chrono::milliseconds MOST_TIME(8);
constexpr int LEAST_OF_HOST = 4;
// What a host reads of one client, and how much of it in one frame; of all strangers so many messages.
constexpr Budget BYTES{.at_once = 256 << 10, .per_second = 32 << 10};
// With the extra 100, messages of 2 bytes count 102 each, so a client gets 41 of them into a
// frame, not 2048.
constexpr size_t MOST_BYTES_IN_FRAME = 4 << 10, LEAST_COST = 100; // of the shortest message
constexpr size_t MOST_OF_STRANGERS = 20;
constexpr Codec::Limits FROM_CLIENT{.values = 4000};

} // namespace

Network::~Network() { set_peer(nullptr); }

void Network::set_peer(std::shared_ptr<NetworkPeer> peer) {
    // Setting the same peer again must change nothing, or it would close the connection still in
    // use.
    if (_peer == peer) return;
    if (_peer) _peer->close();
    _peer = std::move(peer);
    _admitted.clear();
    _kept.clear();
    _kept_bytes = 0;
    _purses.clear();
    _waiting.clear();
}

bool Network::is_admitted(int peer) const { return std::ranges::find(_admitted, peer) != _admitted.end(); }

void Network::admit(int peer) {
    if (!_peer || is_admitted(peer) || !_peer->has_peer(peer)) return;
    _admitted.push_back(peer);
    if (_peer->is_host()) _peer->trust_peer(peer, LONGEST_FROM_CLIENT);
}

std::optional<NetworkPeer::Event> Network::_next_event() {
    // Before the host is admitted, kept messages stay untouched: _take_message would put them
    // straight back and receive() would go round in circles. Afterwards they come before anything
    // new, which preserves their order.
    if (_kept.empty() || !is_admitted(NetworkPeer::HOST)) return _peer->next_event();
    std::optional<NetworkPeer::Event> event(std::move(_kept.front()));
    _kept.pop_front();
    return event;
}

void Network::receive() {
    using Clock = std::chrono::steady_clock;
    const std::shared_ptr<NetworkPeer> peer = _peer; // what it delivers may make the game use another
    if (!peer) return;
    peer->receive();
    std::map<int, size_t> bytes_read; // by client
    // Emptied first, so that what is put off again lands in a fresh queue and isn't met twice in
    // one frame.
    std::deque<NetworkPeer::Event> last_frame = std::exchange(_waiting, {});
    const Clock::time_point end = Clock::now() + MOST_TIME;
    for (int heard = 0; _peer == peer; ++heard) {
        if (!peer->is_host() && heard >= LEAST_OF_HOST && Clock::now() > end) return;
        std::optional<NetworkPeer::Event> event;
        const bool has_waited = !last_frame.empty();
        if (has_waited) {
            event = std::move(last_frame.front());
            last_frame.pop_front();
        } else if (!(event = _next_event())) {
            return;
        }
        if (event->kind == NetworkPeer::Event::MESSAGE && peer->is_host()) {
            // What has waited was paid for when it came. What can't be paid for is dropped, not
            // put off.
            if (!has_waited && !_can_afford(*event)) continue;
            const bool is_stranger = !is_admitted(event->peer);
            size_t& bytes = bytes_read[is_stranger ? 0 : event->peer];
            // Checked before adding, so a single message of 60000 bytes still gets through and the
            // next one waits. The sum never falls within a frame, so later messages under the same
            // key wait too.
            if (bytes >= MOST_BYTES_IN_FRAME) {
                _waiting.push_back(std::move(*event));
                continue;
            }
            bytes += is_stranger ? MOST_BYTES_IN_FRAME / MOST_OF_STRANGERS : event->data.size() + LEAST_COST;
        }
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
        // Forgotten before the signal goes out, so that its listeners no longer find him admitted.
        std::erase(_admitted, event.peer);
        std::erase_if(_purses, [&](const auto& purse) { return purse.first.first == event.peer; });
        std::erase_if(_waiting, [&](const Event& waiting) { return waiting.peer == event.peer; });
        return is_host ? peer_disconnected.emit(event.peer) : host_disconnected.emit();
    case Event::FAILED:
        return connection_failed.emit();
    case Event::MESSAGE:
        return _take_message(event);
    }
}

// The call that this is for, unless nobody here answers such a thing.
RemoteCallBase* Network::_find_call(const NetworkPeer::Event& event) const {
    // The call's number comes first, low byte first: 0x34 0x12 is 0x1234. _run relies on these two
    // bytes being there.
    if (event.data.size() < 2) return nullptr;
    const auto found = _calls.find(uint16_t(event.data[0] | event.data[1] << 8));
    if (found == _calls.end() || found->second->_channel != event.channel) return nullptr;
    const Caller from = found->second->_from;
    const bool is_for_host = from == FROM_PLAYERS || from == FROM_STRANGERS;
    return is_for_host == _peer->is_host() ? found->second : nullptr;
}

bool Network::_can_afford(const NetworkPeer::Event& event) {
    // Messages for unknown calls end here, before invented numbers could add purses to the map.
    const RemoteCallBase* call = _find_call(event);
    if (!call) return false;
    // A stranger says no more before he has an answer: only one of his words waits, and none for long.
    if (!is_admitted(event.peer) && std::ranges::count(_waiting, event.peer, &NetworkPeer::Event::peer) > 0)
        return false;
    const double now = call->owner().instance().clock().seconds();
    return _purses[{event.peer, call->_number}].spend(call->_budget, now) &&
           _purses[{event.peer, 0}].spend(BYTES, now, double(event.data.size()));
}

void Network::_take_message(const NetworkPeer::Event& event) {
    // Looked up anew, since the calls may have changed while the message waited.
    RemoteCallBase* call = _find_call(event);
    if (!call) return;
    if (call->_from == FROM_STRANGERS || call->_from == FROM_NEW_HOST || is_admitted(event.peer))
        return _run(*call, event);
    // A host drops what isn't meant for strangers; a client keeps only reliable messages.
    if (_peer->is_host() || event.channel.delivery != RELIABLE || _kept_bytes > MOST_KEPT_BYTES) return;
    _kept_bytes += sizeof event + event.data.size();
    _kept.push_back(event);
}

void Network::_run(RemoteCallBase& call, const NetworkPeer::Event& event) {
    const std::optional<Value> arguments =
        _codec.read(std::span(event.data).subspan(2), _peer->is_host() ? FROM_CLIENT : Codec::Limits());
    // Bytes that don't decode, or decode to something other than a list, run nothing.
    if (const List* list = arguments ? arguments->to_list() : nullptr) call.run(event.peer, *list);
}
