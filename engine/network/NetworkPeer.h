#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>

#include "engine/core/Value.h"
#include "engine/system/UdpSocket.h"

class NetworkStack;
struct socket;

enum Delivery {
    RELIABLE,   // arrives, and in order on its channel
    UNRELIABLE, // may get lost; never arrives after a later one of its channel
};

// Messages on one channel keep their order and never wait for those on another.
struct Channel {
    int number = 0;
    Delivery delivery = RELIABLE;
    bool operator==(const Channel&) const = default;
};

// One end of a game's connections: a host with its clients, or a client with its host.
// It carries messages on numbered channels and tells who comes and goes; what they mean is not its business.
class NetworkPeer {
public:
    static constexpr int HOST = 1;
    static constexpr int CHANNELS = 10;
    static constexpr double MOST_SILENCE = 10; // seconds until the other end counts as gone

    struct Event {
        enum Kind {
            CONNECTED,    // the host has let us in; or, on a host, a client came
            DISCONNECTED, // as above, the other way
            FAILED,       // the host did not let us in
            MESSAGE,
        };
        Kind kind;
        int peer; // who came, went or speaks
        Channel channel = {};
        Bytes data = {};
    };

    // Nothing when the port can't be had.
    static std::shared_ptr<NetworkPeer> host(NetworkStack& stack, int port, int most_clients,
                                             const std::string& address = "*");
    // Nothing when there is no such host. When looking up its name takes longer than the patience (seconds),
    // that goes on in the background, and FAILED may come of it.
    static std::shared_ptr<NetworkPeer> connect(NetworkStack& stack, const std::string& host, int port,
                                                double patience = 0.5);
    ~NetworkPeer();

    bool is_host() const { return _is_host; }
    int port() const { return _inbox.socket.port(); }
    // HOST on a host; 0 on a client until it is let in.
    int id() const { return _id; }
    // False while a client's host is looked up, and when there is none of this name.
    bool has_found_host() const { return _has_found_host; }
    // Those connected now, in the order of their ids.
    std::vector<int> peers() const;
    bool has_peer(int peer) const;
    // The way there and back in milliseconds, or -1.
    int round_trip_ms(int peer) const;
    // Since anything came from there.
    double seconds_silent(int peer) const;
    // Where he lives, as UdpAddress tells it.
    uint64_t home_of(int peer) const;
    // How many have come from there to no purpose since one of them was trusted.
    int vain_visits_from(uint64_t home) const;
    void forget_visits_from(uint64_t home) { _vain_visits.erase(home); }

    // Turns new clients away. Those that are here stay.
    void set_refusing(bool refusing) { _is_refusing = refusing; }
    // At first a message from another may only be short, and on a full host he may have to make room.
    void trust_peer(int peer, size_t longest_message);

    // False when there is no such peer or a loose message is too long.
    bool send(int peer, const Channel& channel, std::span<const uint8_t> message);
    // How much of a reliable channel this peer has yet to receive, up to 16 KB too much. Whoever has much to
    // send keeps this small, or all that follows comes ever later.
    size_t bytes_on_way(int peer, const Channel& channel) const;
    // Lets a client have what was sent to it, for MOST_SILENCE at most, then ends its connection. It hears no
    // more from now on.
    void disconnect_peer(int peer);
    // Ends everything at once and tells the others. Nothing is reported of it here.
    void close();

    // Takes what has arrived since the last call. Once a frame.
    void receive();
    std::optional<Event> next_event();

private:
    struct Link;
    struct Inbox {
        UdpSocket socket;
        double cost = 0; // seconds, lately
    };
    struct Piece {
        uint32_t kind;
        Bytes data;
    };

    NetworkPeer(NetworkStack& stack, UdpSocket socket, bool is_host);
    bool _listen();
    bool _connect(const std::optional<UdpAddress>& address);
    void _follow_search();
    struct socket* _make_sctp_socket();
    Link& _add_link(uint64_t number, const UdpAddress& address, struct socket* sctp);
    void _remove_link(uint64_t number);
    Link* _find(int peer) const;
    bool _take_datagram(const UdpSocket& socket);
    void _answer_door();
    void _hear(const UdpAddress& from, std::span<uint8_t> packet);
    void _accept(const UdpAddress& from);
    void _make_room();
    bool _is_behind() const;
    void _read(Link& link);
    void _take_piece(Link& link, int stream, uint32_t kind, std::span<const uint8_t> data, bool is_whole);
    void _take_welcome(Link& link, std::span<const uint8_t> data);
    void _confirm(Link& link, int stream, size_t bytes);
    void _take_receipt(Link& link, std::span<const uint8_t> data);
    void _take_loose(Link& link, std::span<const uint8_t> datagram);
    bool _send_loose(Link& link, int channel, std::span<const uint8_t> message);
    void _flush(Link& link);
    void _lose(Link& link);

    NetworkStack& _stack;
    Inbox _inbox; // for all who have none of their own
    bool _is_host, _is_refusing = false, _has_found_host = false;
    int _id = 0, _last_id = HOST, _most_clients = 1;
    uint16_t _sctp_port = 0;
    struct socket* _listener = nullptr;
    std::future<std::optional<UdpAddress>> _search; // for a client's host
    std::map<uint64_t, std::unique_ptr<Link>> _links;
    std::vector<std::pair<UdpAddress, Bytes>> _at_door; // what came in this frame from those without a link
    int _arrivals = 0;                                  // in this frame
    std::unordered_map<uint64_t, int> _vain_visits;     // by home, since somebody from there was trusted
    std::deque<Event> _events;
};
