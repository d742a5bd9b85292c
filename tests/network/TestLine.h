#pragma once

#include <map>

#include "engine/core/Random.h"
#include "engine/system/UdpSocket.h"

// A bad line between one game and a host: datagrams that enter here come out there, later or never.
class TestLine {
public:
    // Each way. Jitter lets datagrams overtake each other.
    struct Quality {
        double loss = 0, doubling = 0; // shares of all datagrams
        double delay = 0, jitter = 0;  // seconds
        double burst = 0;              // whatever enters in so many seconds comes out together
    };

    // The host sees that it comes from this address.
    TestLine(int host_port, uint64_t seed, const std::string& home = "127.0.0.1");

    // Where the game must connect to.
    int port() const { return _entrance.port(); }
    void set_quality(const Quality& quality) { _quality = quality; }
    enum Way { NONE = 0, TO_HOST = 1, TO_CLIENT = 2, BOTH = 3 };
    void set_cut(Way cut) { _cut = cut; }
    void set_cut(bool cut) { _cut = cut ? BOTH : NONE; }
    // Moves on whatever is due.
    void step(double seconds);

    int64_t bytes_to_host = 0, bytes_to_client = 0; // with their IP and UDP headers

private:
    struct Travelling {
        std::vector<uint8_t> datagram;
        bool to_host;
    };

    void _collect(const UdpSocket& from, bool to_host);

    UdpSocket _entrance, _exit;
    UdpAddress _client, _host;
    Quality _quality;
    Way _cut = NONE;
    double _now = 0;
    std::multimap<double, Travelling> _travelling;
    Random _random;
};
