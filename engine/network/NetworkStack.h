#pragma once

#include <cstdint>
#include <random>
#include <unordered_map>

#include "engine/system/UdpSocket.h"

// What all connections of a platform share: the SCTP library and the time by which it sends again what was
// lost.
class NetworkStack {
public:
    NetworkStack() = default;
    NetworkStack(const NetworkStack&) = delete;
    NetworkStack& operator=(const NetworkStack&) = delete;
    ~NetworkStack();

    // Lets time pass for every connection of the process. Once a round, not once a game.
    void advance(double seconds);
    double seconds() const { return _seconds; }

private:
    friend class NetworkPeer;

    // SCTP calls the other end of a connection by a number; here is the way that its packets take.
    struct Route {
        const UdpSocket* socket;
        UdpAddress address;
        int copies = 1;
        int first_packets = 0; // after them one copy will do
    };

    void _start();
    // After what has arrived was read: a receipt that lies there already must not pass for a loss.
    void _run_timers();
    uint16_t _take_port();
    uint32_t _make_token();
    uint64_t _number_of(const UdpAddress& address, uint16_t local_port) const;
    // As each end calls the other's SCTP port. The library finds those soon who have different ones.
    static uint16_t _port_of(uint64_t number) { return uint16_t(number); }
    void _receive(const Route& route, uint16_t local_port, std::span<uint8_t> packet);
    void _add_route(uint64_t number, const Route& route);
    void _remove_route(uint64_t number);
    static int _send(void* number, void* packet, size_t length, uint8_t, uint8_t);

    std::unordered_map<uint64_t, Route> _routes;
    std::random_device _random;
    uint64_t _secret = 0;                   // so that strangers can't guess numbers
    double _seconds = 0, _library_zero = 0; // now, and when the library's clock stood at zero
    bool _is_started = false;
};
