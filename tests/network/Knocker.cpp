#include "tests/network/Knocker.h"

#include "engine/network/Datagram.h"

namespace {

constexpr uint8_t DATA = 0, GREETING = 1, GREETING_ANSWER = 2, COOKIE = 10, COOKIE_ANSWER = 11, WHOLE = 3;
constexpr uint32_t OWN_TAG = 1, FIRST_PIECE = 1;

void write(Bytes& out, size_t value, int bytes) {
    while (bytes-- > 0) out.push_back(uint8_t(value >> 8 * bytes));
}

} // namespace

Knocker::Knocker(int host_port, const std::string& home)
    : _socket(*UdpSocket::open(0, home)), _host(*UdpAddress::find("127.0.0.1", host_port)) {}

bool Knocker::listen() {
    std::array<uint8_t, 2048> datagram;
    UdpAddress from;
    bool has_heard = false;
    while (const auto length = _socket.receive(datagram, from)) {
        has_heard = true;
        if (datagram[0] != Datagram::STREAM || *length < Datagram::STREAM_HEADER + 4) continue;
        const std::span chunk = std::span(datagram).first(*length).subspan(Datagram::STREAM_HEADER);
        if (chunk[0] == GREETING_ANSWER) {
            _tag = uint32_t(chunk[4] << 24 | chunk[5] << 16 | chunk[6] << 8 | chunk[7]);
            _cookie.assign(&chunk[24], &chunk[20] + (chunk[22] << 8 | chunk[23]));
        } else if (chunk[0] == COOKIE_ANSWER) {
            _is_in = true;
        } else if (chunk[0] == ABORT) {
            _is_in = false;
        }
    }
    return has_heard;
}

void Knocker::greet() {
    Bytes content;
    for (const size_t word : {OWN_TAG, 1u << 17}) write(content, word, 4);
    for (const size_t streams : {11, 11}) write(content, streams, 2);
    write(content, FIRST_PIECE, 4);
    _cookie.clear();
    _is_in = false;
    const uint32_t tag = std::exchange(_tag, 0);
    _add(GREETING, 0, content);
    _tag = tag;
}

void Knocker::enter() {
    _piece = FIRST_PIECE;
    _message = 0;
    _add(COOKIE, 0, _cookie);
}

void Knocker::say(std::span<const uint8_t> message, uint16_t channel) {
    Bytes content;
    write(content, _piece++, 4);
    write(content, channel, 2);
    write(content, _message++, 2);
    write(content, 0, 4);
    content.insert(content.end(), message.begin(), message.end());
    _add(DATA, WHOLE, content);
}

void Knocker::leave(End end) {
    constexpr std::array<uint8_t, 4> LAST_HEARD{};
    _add(end, 0, std::span(LAST_HEARD).first(end == SHUTDOWN ? 4 : 0));
    if (end == ABORT) _is_in = false;
}

void Knocker::_add(uint8_t kind, uint8_t flags, std::span<const uint8_t> content) {
    if (_packet.empty()) {
        write(_packet, Datagram::STREAM, 1);
        write(_packet, _tag, 4);
    }
    write(_packet, kind, 1);
    write(_packet, flags, 1);
    write(_packet, content.size() + 4, 2);
    _packet.insert(_packet.end(), content.begin(), content.end());
    while ((_packet.size() - Datagram::STREAM_HEADER) % 4 != 0) _packet.push_back(0);
    if (!_is_holding) send();
}

void Knocker::send() {
    _is_holding = false;
    if (!_packet.empty()) _socket.send(_host, std::exchange(_packet, {}));
}
