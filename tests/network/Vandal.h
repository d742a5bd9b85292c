#pragma once

#include "tests/network/FalsePlayers.h"

// A false guest who, once he is in, keeps to nothing that a connection agrees on: he sends as much as he
// likes, and each packet passes for an honest one.
class Vandal : public FalseGuest {
public:
    explicit Vandal(size_t identity);
    void listen() override;

    // What he says to the host over and over, in pieces of so many bytes, of which so many lie in a packet.
    std::vector<Bytes> messages;
    uint8_t channel = 0;
    size_t piece_bytes = 1000, pieces_in_packet = 1;
    static Bytes message(Call call, const List& words);
    void send_messages(int packets);
    // His last honest packet once more.
    void repeat(int times) { _send(_last, times); }
    void send_loose(std::span<const uint8_t> message, int times);

private:
    int way_to(int host_port) override;
    void _pass_on();
    void _learn(std::span<const uint8_t> datagram, bool is_own);
    void _send(std::span<const uint8_t> datagram, int times = 1) {
        while (times-- > 0) _exit.send(_host, datagram);
    }

    // His connection runs through here, so that he knows its secrets.
    UdpSocket _entrance = *UdpSocket::open(0, "127.0.0.1"), _exit = *UdpSocket::open(0, "127.0.0.1");
    UdpAddress _host, _self;
    Bytes _last;
    std::array<uint8_t, 4> _token{};
    uint32_t _first_piece = 0, _heard_piece = 0; // of his own, and the last that has arrived
    std::array<uint16_t, NetworkPeer::CHANNELS + 1> _first_messages{};
    uint16_t _loose = 0;
};
