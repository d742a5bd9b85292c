#include "tests/network/Vandal.h"

#include "engine/network/Datagram.h"

namespace {

constexpr uint8_t DATA = 0, RECEIPT = 3;
constexpr size_t DATA_HEADER = 16, WELCOME = 8;

uint32_t read(const uint8_t* at, int bytes) {
    uint32_t value = 0;
    while (bytes-- > 0) value = value << 8 | *at++;
    return value;
}

void write(Bytes& out, size_t value, int bytes) {
    while (bytes-- > 0) out.push_back(uint8_t(value >> 8 * bytes));
}

} // namespace

Vandal::Vandal(size_t identity) : FalseGuest(identity) {
    // Everybody would be warned of names that look alike.
    before_signing = [identity](Call call, Dictionary& record) {
        if (call == Call::SUBMIT_CLIENT_HELLO)
            record.set("display_name", std::string(4, char('a' + identity)));
    };
}

int Vandal::way_to(int host_port) {
    _host = *UdpAddress::find("127.0.0.1", host_port);
    return _entrance.port();
}

void Vandal::listen() {
    _pass_on();
    FalseGuest::listen();
    _pass_on();
}

void Vandal::_pass_on() {
    std::array<uint8_t, 2048> buffer;
    UdpAddress from;
    while (const auto length = _entrance.receive(buffer, _self)) {
        _learn(std::span(buffer).first(*length), true);
        _exit.send(_host, std::span(buffer).first(*length));
    }
    while (const auto length = _exit.receive(buffer, from)) {
        _learn(std::span(buffer).first(*length), false);
        _entrance.send(_self, std::span(buffer).first(*length));
    }
}

void Vandal::_learn(std::span<const uint8_t> datagram, bool is_own) {
    if (datagram[0] != Datagram::STREAM) return;
    for (size_t at = Datagram::STREAM_HEADER; at + 4 <= datagram.size();) {
        const uint8_t* chunk = &datagram[at];
        const size_t length = read(chunk + 2, 2);
        if (is_own && chunk[0] == DATA) {
            _last.assign(datagram.begin(), datagram.end());
            _first_piece = read(chunk + 4, 4) + 1;
            _first_messages[chunk[9]] = uint16_t(read(chunk + 10, 2) + 1);
        } else if (!is_own && chunk[0] == RECEIPT) {
            _heard_piece = read(chunk + 4, 4);
        } else if (!is_own && chunk[0] == DATA && chunk[9] == NetworkPeer::CHANNELS &&
                   length == DATA_HEADER + WELCOME) {
            std::copy_n(chunk + DATA_HEADER + 4, 4, _token.begin());
        }
        at += (length + 3) & ~size_t(3);
    }
}

Bytes Vandal::message(Call call, const List& words) {
    Bytes result{uint8_t(call), uint8_t(int(call) >> 8)};
    Codec(NetworkProtocol::known_keys()).write(words, result);
    return result;
}

void Vandal::send_messages(int packets) {
    std::array<uint8_t, 2048> buffer;
    UdpAddress from;
    while (const auto length = _exit.receive(buffer, from)) _learn(std::span(buffer).first(*length), false);
    std::vector<std::pair<size_t, size_t>> pieces; // of which message, and where in it
    for (size_t i = 0; i < messages.size(); ++i)
        for (size_t at = 0; at < messages[i].size(); at += piece_bytes) pieces.emplace_back(i, at);
    // He goes on where the host has ceased to listen.
    size_t next = size_t(std::max(int32_t(_heard_piece + 1 - _first_piece), 0));
    for (; packets > 0; --packets) {
        Bytes datagram(_last.begin(), _last.begin() + Datagram::STREAM_HEADER);
        for (size_t i = 0; i < pieces_in_packet; ++i, ++next) {
            const auto [number, at] = pieces[next % pieces.size()];
            const auto rest = std::span(messages[number]).subspan(at);
            const auto piece = rest.first(std::min(rest.size(), piece_bytes));
            const bool is_first = at == 0, is_last = piece.size() == rest.size();
            write(datagram, DATA, 1);
            write(datagram, size_t(is_first << 1 | is_last), 1);
            write(datagram, DATA_HEADER + piece.size(), 2);
            write(datagram, _first_piece + next, 4);
            write(datagram, channel, 2);
            write(datagram, _first_messages[channel] + next / pieces.size() * messages.size() + number, 2);
            write(datagram, 0, 4);
            datagram.insert(datagram.end(), piece.begin(), piece.end());
            while ((datagram.size() - Datagram::STREAM_HEADER) % 4 != 0) datagram.push_back(0);
        }
        _send(datagram);
    }
}

void Vandal::send_loose(std::span<const uint8_t> message, int times) {
    while (times-- > 0) {
        Bytes datagram{Datagram::LOOSE};
        datagram.insert(datagram.end(), _token.begin(), _token.end());
        ++_loose;
        datagram.insert(datagram.end(), {uint8_t(_loose), uint8_t(_loose >> 8), 1, 0});
        datagram.insert(datagram.end(), message.begin(), message.end());
        _send(datagram);
    }
}
