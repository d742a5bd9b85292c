#include "engine/network/NetworkStack.h"

#include <usrsctp.h>

#include <cstring>
#include <random>

#include "engine/network/Datagram.h"

namespace {

// The library exists only once, and calls back without saying for whom.
std::vector<NetworkStack*> the_stacks;
double library_seconds = 0;
uint16_t last_port = 0;
bool library_runs = false;

} // namespace

NetworkStack::~NetworkStack() {
    if (!_is_started) return;
    // What was closed is freed by the library's timers. On a busy machine its own thread may have lost count
    // of a socket, which then never goes: the next stack takes the library over as it is.
    if (the_stacks.size() == 1)
        for (int tries = 0; (library_runs = usrsctp_finish() != 0) && tries < 100; ++tries)
            usrsctp_handle_timers(10);
    std::erase(the_stacks, this);
}

void NetworkStack::_start() {
    if (std::exchange(_is_started, true)) return;
    _secret = uint64_t(_random()) << 32 | _random();
    _library_zero = _seconds - library_seconds;
    the_stacks.push_back(this);
    if (std::exchange(library_runs, true)) return;
    usrsctp_init_nothreads(0, &NetworkStack::_send, nullptr);
    usrsctp_enable_crc32c_offload(); // UDP has a checksum of its own

    // Milliseconds. Measured: at 5 % loss 99 of 100 messages are there within 43 ms.
    usrsctp_sysctl_set_sctp_rto_initial_default(200);
    usrsctp_sysctl_set_sctp_rto_min_default(40);
    // Once the way there and back takes longer than this, a full stream sends everything twice for ever.
    usrsctp_sysctl_set_sctp_rto_max_default(1000);
    usrsctp_sysctl_set_sctp_init_rto_max_default(400);
    usrsctp_sysctl_set_sctp_delayed_sack_time_default(10);
    usrsctp_sysctl_set_sctp_sack_freq_default(1); // late receipts pass for losses and slow a full stream down
    usrsctp_sysctl_set_sctp_heartbeat_interval_default(1000);
    usrsctp_sysctl_set_sctp_initial_cwnd(32);
    usrsctp_sysctl_set_sctp_max_burst_default(0); // else it stays at 4
    usrsctp_sysctl_set_sctp_recvspace(512 << 10); // what may be under way on a long line
    // After this many seconds packets outgrow our datagrams, whatever the socket's options say. The most that
    // fits.
    usrsctp_sysctl_set_sctp_pmtu_raise_time_default(2'000'000);
    // How long silence and a farewell are borne is decided in NetworkPeer.
    usrsctp_sysctl_set_sctp_init_rtx_max_default(1000);
    usrsctp_sysctl_set_sctp_assoc_rtx_max_default(1000);
    usrsctp_sysctl_set_sctp_path_rtx_max_default(1000);
    usrsctp_sysctl_set_sctp_max_retran_chunk(0);
    usrsctp_sysctl_set_sctp_shutdown_guard_time_default(60);
    usrsctp_sysctl_set_sctp_ecn_enable(0);
    usrsctp_sysctl_set_sctp_asconf_enable(0);
    usrsctp_sysctl_set_sctp_auth_enable(0);
    usrsctp_sysctl_set_sctp_pr_enable(0);
    usrsctp_sysctl_set_sctp_reconfig_enable(0);
}

void NetworkStack::advance(double seconds) {
    _run_timers();
    _seconds += seconds;
}

void NetworkStack::_run_timers() {
    if (!_is_started) return;
    // Of several stacks the one that is ahead leads.
    const double behind = _seconds - _library_zero - library_seconds;
    if (behind < 0.001) return;
    const auto milliseconds = uint32_t(behind * 1000);
    library_seconds += milliseconds / 1000.0;
    usrsctp_handle_timers(milliseconds);
}

uint16_t NetworkStack::_take_port() {
    last_port = last_port % 60000 + 1;
    return last_port;
}

uint32_t NetworkStack::_make_token() { return _random(); }

// A stranger's number must be the same for his first packet and for his second, though nothing is kept
// between them.
uint64_t NetworkStack::_number_of(const UdpAddress& address, uint16_t local_port) const {
    uint64_t words[4] = {0, 0, uint64_t(address.port) << 48 | uint64_t(local_port) << 32 | address.zone,
                         _secret};
    std::memcpy(words, address.host.data(), 16);
    uint64_t number = _secret;
    for (const uint64_t word : words) {
        number = (number ^ word) * 0x9E3779B97F4A7C15;
        number ^= number >> 32;
    }
    return number | 1; // never zero
}

void NetworkStack::_receive(const Route& route, uint16_t local_port, std::span<uint8_t> packet) {
    auto* header = reinterpret_cast<sctp_common_header*>(packet.data());
    const uint64_t number = _number_of(route.address, local_port);
    header->source_port = htons(_port_of(number));
    header->destination_port = htons(local_port);
    header->crc32c = 0;
    const bool is_stranger = !_routes.contains(number);
    if (is_stranger) _add_route(number, route);
    usrsctp_conninput(reinterpret_cast<void*>(number), packet.data(), packet.size(), 0);
    if (is_stranger) _remove_route(number);
}

// The library knows both ends of a way by the same number.
void NetworkStack::_add_route(uint64_t number, const Route& route) {
    if (_routes.insert_or_assign(number, route).second)
        usrsctp_register_address(reinterpret_cast<void*>(number));
}

void NetworkStack::_remove_route(uint64_t number) {
    if (_routes.erase(number)) usrsctp_deregister_address(reinterpret_cast<void*>(number));
}

int NetworkStack::_send(void* number, void* packet, size_t length, uint8_t, uint8_t) {
    std::array<uint8_t, Datagram::MOST_BYTES> datagram;
    const auto bytes = Datagram::pack_stream({static_cast<const uint8_t*>(packet), length}, datagram);
    for (NetworkStack* stack : the_stacks) {
        const auto found = stack->_routes.find(reinterpret_cast<uint64_t>(number));
        if (found == stack->_routes.end()) continue;
        Route& route = found->second;
        for (int i = 0; i < route.copies; ++i) route.socket->send(route.address, bytes);
        if (route.first_packets > 0 && --route.first_packets == 0) route.copies = 1;
    }
    return 0;
}
