/*
 * Looks up addresses and opens UDP sockets that never wait. One IPv6 socket serves both families
 * where the machine allows it, else an IPv4 socket takes its place. Addresses are kept in one
 * 16-byte form, and to_system and from_system translate them where they meet the system. A socket
 * comes from open, which binds it through _bind, or from open_for, which puts a second one at the
 * same port for a single sender.
 */
#include "engine/system/UdpSocket.h"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <thread>
#include <utility>

namespace {

constexpr std::array<uint8_t, 12> IPV4_PREFIX{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xff, 0xff};

// The system's form of an address, for a socket of either family.
union SystemAddress {
    // The family lies at the same place in all three, so it can be read before it is known which
    // one is filled.
    sockaddr any;
    sockaddr_in v4;
    sockaddr_in6 v6;
};

socklen_t to_system(const UdpAddress& address, bool is_ipv6, SystemAddress& system) {
    system = {};
    if (is_ipv6) {
        system.v6.sin6_family = AF_INET6;
        system.v6.sin6_port = htons(address.port);
        system.v6.sin6_scope_id = address.zone;
        std::memcpy(&system.v6.sin6_addr, address.host.data(), 16);
        return sizeof system.v6;
    }
    system.v4.sin_family = AF_INET;
    system.v4.sin_port = htons(address.port);
    // Takes the last four bytes whatever stands before them, so the caller has to know that it is
    // an IPv4 address. All zeros mean every address of the machine, in both families.
    std::memcpy(&system.v4.sin_addr, address.host.data() + 12, 4);
    return sizeof system.v4;
}

UdpAddress from_system(const SystemAddress& system) {
    UdpAddress address;
    if (system.any.sa_family == AF_INET6) {
        address.port = ntohs(system.v6.sin6_port);
        address.zone = system.v6.sin6_scope_id;
        std::memcpy(address.host.data(), &system.v6.sin6_addr, 16);
    } else {
        address.port = ntohs(system.v4.sin_port);
        std::memcpy(address.host.data(), IPV4_PREFIX.data(), 12);
        std::memcpy(address.host.data() + 12, &system.v4.sin_addr, 4);
    }
    return address;
}

} // namespace

std::optional<UdpAddress> UdpAddress::find(const std::string& host, int port) {
    addrinfo wanted{};
    // Without a type the same address would come once for each kind of socket.
    wanted.ai_socktype = SOCK_DGRAM;
    addrinfo* found = nullptr;
    const bool is_here = ::strcasecmp(host.c_str(), "localhost") == 0; // also where no file says so
    if (getaddrinfo(is_here ? "127.0.0.1" : host.c_str(), nullptr, &wanted, &found) != 0) return std::nullopt;
    std::optional<UdpAddress> best;
    // The inner loop stops at the first hit, so an IPv6 address is only taken when the whole list
    // has no IPv4 one.
    for (const int family : {AF_INET, AF_INET6})
        for (const addrinfo* one = found; one && !best; one = one->ai_next) {
            if (one->ai_family != family) continue;
            SystemAddress system{};
            std::memcpy(&system, one->ai_addr, one->ai_addrlen);
            best = from_system(system);
            best->port = uint16_t(port);
        }
    freeaddrinfo(found);
    return best;
}

std::future<std::optional<UdpAddress>> UdpAddress::find_later(const std::string& host, int port) {
    // Copies the name, because the thread may outlive the caller's string. The future of a
    // packaged_task doesn't wait when it is thrown away, as one from std::async would.
    std::packaged_task<std::optional<UdpAddress>()> search([=] { return find(host, port); });
    auto answer = search.get_future();
    std::thread(std::move(search)).detach(); // the system can't be asked to stop
    return answer;
}

uint64_t UdpAddress::home() const {
    const bool is_ipv4 = std::ranges::equal(IPV4_PREFIX, std::span(host).first(IPV4_PREFIX.size()));
    uint64_t home = is_ipv4; // which no IPv6 address begins with
    for (const uint8_t byte : is_ipv4 ? std::span(host).last(4) : std::span(host).first(6))
        home = home << 8 | byte;
    return home;
}

std::optional<UdpSocket> UdpSocket::open(int port, const std::string& address) {
    for (const bool is_ipv6 : {true, false}) {
        const int handle = socket(is_ipv6 ? AF_INET6 : AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
        if (handle < 0) continue;
        UdpSocket made(handle, is_ipv6);
        if (made._bind(port, address)) return made;
        // A port that is taken or forbidden ends the search. Otherwise the IPv4 socket might still
        // get it, and the game would run beside the other program with half of the addresses.
        if (errno == EADDRINUSE || errno == EACCES) return std::nullopt;
    }
    return std::nullopt; // a machine without IPv6 comes here only when IPv4 failed too
}

bool UdpSocket::_bind(int port, const std::string& address) {
    const int no = 0;
    // The system's default may be IPv6 only, and then no IPv4 datagram would arrive.
    if (_is_ipv6 && setsockopt(_handle, IPPROTO_IPV6, IPV6_V6ONLY, &no, sizeof no) != 0) return false;
    _make_room();

    UdpAddress own;
    own.port = uint16_t(port);
    if (!address.empty() && address != "*") {
        const std::optional<UdpAddress> found = UdpAddress::find(address, port);
        if (!found) return false;
        own = *found;
    }
    SystemAddress system;
    socklen_t size = to_system(own, _is_ipv6, system);
    if (bind(_handle, &system.any, size) != 0) return false;
    size = sizeof system;
    // For port 0 only the system knows which one it chose.
    if (getsockname(_handle, &system.any, &size) != 0) return false;
    _port = from_system(system).port;
    return true;
}

void UdpSocket::_make_room() const {
    const int buffer_size = 1 << 20;
    // One mebibyte each way. The system may grant less, which is no reason to fail.
    setsockopt(_handle, SOL_SOCKET, SO_RCVBUF, &buffer_size, sizeof buffer_size);
    setsockopt(_handle, SOL_SOCKET, SO_SNDBUF, &buffer_size, sizeof buffer_size);
}

std::optional<UdpSocket> UdpSocket::open_for(const UdpAddress& sender) const {
    UdpSocket made(socket(_is_ipv6 ? AF_INET6 : AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0),
                   _is_ipv6);
    // Only now may others share the port, and only those who say so: another game still finds it taken.
    const int yes = 1;
    // Both sockets must agree to share before the new one is bound. If it could not be made its
    // handle is -1, and this fails for it.
    for (const int handle : {_handle, made._handle})
        if (setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes) != 0) return std::nullopt;
    made._make_room();
    made._port = _port;
    SystemAddress system;
    socklen_t size = sizeof system;
    if (getsockname(_handle, &system.any, &size) != 0 || bind(made._handle, &system.any, size) != 0)
        return std::nullopt;
    size = to_system(sender, _is_ipv6, system);
    // Being connected, it gets datagrams from this sender alone, and the system prefers it to the
    // unconnected one for them.
    if (connect(made._handle, &system.any, size) != 0) return std::nullopt;
    return made;
}

// The handle moves over and -1 stays behind, so that only one of the two closes it.
UdpSocket::UdpSocket(UdpSocket&& other) noexcept
    : _handle(std::exchange(other._handle, -1)), _is_ipv6(other._is_ipv6), _port(other._port) {}

UdpSocket::~UdpSocket() {
    if (_handle >= 0) ::close(_handle);
}

void UdpSocket::send(const UdpAddress& to, std::span<const uint8_t> datagram) const {
    // Without IPv6 such an address can't be reached, and its last four bytes are those of somebody else.
    if (!_is_ipv6 && !std::ranges::equal(IPV4_PREFIX, std::span(to.host).first(12))) return;
    SystemAddress system;
    const socklen_t size = to_system(to, _is_ipv6, system);
    // One that can't be sent is a lost one, and lost ones are somebody else's care.
    (void)!sendto(_handle, datagram.data(), datagram.size(), 0, &system.any, size);
}

std::optional<size_t> UdpSocket::receive(std::span<uint8_t> datagram, UdpAddress& from) const {
    SystemAddress system{};
    // Each failed try uses up one reported error. The limit keeps a socket with a lasting error
    // from holding the caller here.
    for (int tries = 0; tries < 16; ++tries) {
        // recvfrom overwrites the size, so it is set anew for each try.
        socklen_t size = sizeof system;
        const ssize_t length = recvfrom(_handle, datagram.data(), datagram.size(), 0, &system.any, &size);
        // An empty datagram has length 0 and is still one, unlike nothing. One longer than the
        // buffer is cut, and its rest is lost.
        if (length >= 0) {
            from = from_system(system);
            return size_t(length);
        }
        if (errno == EAGAIN || errno == EWOULDBLOCK) return std::nullopt;
        // Anything else is an answer to an earlier datagram that did not arrive.
    }
    return std::nullopt;
}
