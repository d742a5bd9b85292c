#pragma once

#include "engine/core/Value.h"
#include "engine/system/UdpSocket.h"

// Stands at a host's door and makes his packets himself, so that he begins, ends and repeats whatever he
// likes. He costs next to nothing: there may be hundreds of him.
class Knocker {
public:
    Knocker(int host_port, const std::string& home);

    void turn_to(int host_port) { _host.port = uint16_t(host_port); }
    // Takes what the host has answered. False when nothing came.
    bool listen();
    bool is_greeted() const { return !_cookie.empty(); }
    bool is_in() const { return _is_in; }

    void greet();
    void enter(); // as often as he likes, once he was greeted
    void say(std::span<const uint8_t> message, uint16_t channel = 0);
    enum End : uint8_t { ABORT = 6, SHUTDOWN = 7, SHUTDOWN_ANSWER = 8, SHUTDOWN_END = 14 };
    void leave(End end = ABORT);
    // All that he says until then lies in one packet.
    void hold() { _is_holding = true; }
    void send();

private:
    void _add(uint8_t kind, uint8_t flags, std::span<const uint8_t> content);

    UdpSocket _socket;
    UdpAddress _host;
    uint32_t _tag = 0; // of the host
    Bytes _packet, _cookie;
    uint32_t _piece = 1;
    uint16_t _message = 0;
    bool _is_in = false, _is_holding = false;
};
