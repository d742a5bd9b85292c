#include "tests/network/TestLine.h"

TestLine::TestLine(int host_port, uint64_t seed, const std::string& home)
    : _entrance(*UdpSocket::open(0, "127.0.0.1")), _exit(*UdpSocket::open(0, home)),
      _host(*UdpAddress::find("127.0.0.1", host_port)), _random(seed) {}

void TestLine::step(double seconds) {
    _now += seconds;
    _collect(_entrance, true);
    _collect(_exit, false);
    while (!_travelling.empty() && _travelling.begin()->first <= _now) {
        const Travelling& next = _travelling.begin()->second;
        if (next.to_host)
            _exit.send(_host, next.datagram);
        else
            _entrance.send(_client, next.datagram);
        _travelling.erase(_travelling.begin());
    }
}

void TestLine::_collect(const UdpSocket& from, bool to_host) {
    constexpr int HEADERS = 28;
    std::array<uint8_t, 2048> buffer;
    UdpAddress sender;
    while (const std::optional<size_t> length = from.receive(buffer, sender)) {
        if (to_host) _client = sender;
        (to_host ? bytes_to_host : bytes_to_client) += int64_t(*length) + HEADERS;
        const bool is_cut = _cut & (to_host ? TO_HOST : TO_CLIENT);
        const int copies = is_cut || _random.real() < _quality.loss ? 0
                           : _random.real() < _quality.doubling     ? 2
                                                                    : 1;
        const double leaves = _quality.burst > 0 ? std::ceil(_now / _quality.burst) * _quality.burst : _now;
        for (int i = 0; i < copies; ++i)
            _travelling.emplace(leaves + _quality.delay + _random.real(0, _quality.jitter),
                                Travelling{{buffer.begin(), buffer.begin() + *length}, to_host});
    }
}
