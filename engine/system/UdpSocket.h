#pragma once

#include <array>
#include <cstdint>
#include <future>
#include <optional>
#include <span>
#include <string>

// Where a datagram comes from or goes to. IPv4 addresses are kept as the IPv6 addresses that stand for them.
struct UdpAddress {
    std::array<uint8_t, 16> host{};
    uint16_t port = 0;
    uint32_t zone = 0;

    // Looks a name up, which may take half a minute when the network is down. Of two families IPv4 is taken.
    static std::optional<UdpAddress> find(const std::string& host, int port);
    // The same on a thread of its own. Nobody has to wait for the answer.
    static std::future<std::optional<UdpAddress>> find_later(const std::string& host, int port);
    // The same for all addresses that one line may have: of IPv6 it is given at most the last 80 bits.
    uint64_t home() const;
    bool operator==(const UdpAddress&) const = default;
};

// Sends and receives datagrams in both IP families at once, without ever waiting.
class UdpSocket {
public:
    // Nothing when the port is taken. Port 0 takes a free one; "*" listens on all addresses.
    static std::optional<UdpSocket> open(int port, const std::string& address = "*");
    // Another one at the same port, with room of its own for what comes from this sender. From now on that
    // doesn't come in here.
    std::optional<UdpSocket> open_for(const UdpAddress& sender) const;
    UdpSocket(UdpSocket&& other) noexcept;
    ~UdpSocket();

    int port() const { return _port; }
    void send(const UdpAddress& to, std::span<const uint8_t> datagram) const;
    // The length of the next datagram, or nothing when none waits.
    std::optional<size_t> receive(std::span<uint8_t> datagram, UdpAddress& from) const;

private:
    UdpSocket(int handle, bool is_ipv6) : _handle(handle), _is_ipv6(is_ipv6) {}
    bool _bind(int port, const std::string& address);
    void _make_room() const;

    int _handle;
    bool _is_ipv6;
    int _port = 0;
};
