#include "engine/network/NetworkPeer.h"

#include <usrsctp.h>

#include <cerrno>
#include <ranges>

#include "engine/network/Datagram.h"
#include "engine/network/NetworkStack.h"
#include "engine/network/PacketCheck.h"

namespace {

constexpr uint16_t OWN_STREAM = NetworkPeer::CHANNELS; // the host's welcome, then receipts
constexpr size_t RECEIPT_BYTES = 16 << 10;             // of a channel; each receipt is for so many
constexpr size_t MOST_PIECE = 16 << 10;                // longer ones would hold up the other channels
constexpr size_t MOST_WAITING = 32 << 20;              // a client that falls so far behind is lost
constexpr size_t FIRST_LONGEST_MESSAGE = 16 << 10;
constexpr size_t MOST_UNHEARD = 1000; // messages of a client's host; the rest stays with him
constexpr int FIRST_PACKETS = 30;     // a join; on a bad line the loss of any would hold it up
constexpr int FIRST_COPIES = 3;
// What packets may take of a frame. The rest waits, or gets lost when there is too much of it.
constexpr std::chrono::microseconds MOST_TIME(2000);
// However slow the machine is, so much is always read: of each player, and of all strangers.
constexpr int LEAST_OF_ONE = 4, LEAST_OF_STRANGERS = 100;
// Of those who aren't known yet a host answers so many packets a frame, and lets in so many of them.
constexpr int MOST_OF_CONNECTED = 30, MOST_AT_DOOR = 100, MOST_OF_ONE_HOME = 24, MOST_ARRIVALS = 8;
constexpr int HOUSEHOLD = 8;          // friends who may come together
constexpr size_t MOST_HOMES = 10'000; // whose visits are counted
constexpr int MOST_CLIENT_ID = 1 << 30;

enum PieceKind : uint32_t { LAST_PIECE, MORE_FOLLOWS, RECEIPT };

sockaddr_conn conn_address(uint64_t number, uint16_t port) {
    sockaddr_conn address{};
    address.sconn_family = AF_CONN;
    address.sconn_port = htons(port);
    address.sconn_addr = reinterpret_cast<void*>(number);
    return address;
}

template <class T>
void set_option(struct socket* socket, int name, const T& value) {
    usrsctp_setsockopt(socket, IPPROTO_SCTP, name, &value, sizeof value);
}

bool send_piece(struct socket* socket, size_t stream, uint32_t kind, const Bytes& data) {
    sctp_sndinfo info{};
    info.snd_sid = uint16_t(stream);
    info.snd_ppid = htonl(kind);
    return usrsctp_sendv(socket, data.data(), data.size(), nullptr, 0, &info, sizeof info, SCTP_SENDV_SNDINFO,
                         0) >= 0;
}

// What the library keeps of messages that aren't whole yet.
void set_room(struct socket* socket, int bytes) {
    usrsctp_setsockopt(socket, SOL_SOCKET, SO_RCVBUF, &bytes, sizeof bytes);
}

void close_at_once(struct socket* socket) {
    const linger now{1, 0};
    usrsctp_setsockopt(socket, SOL_SOCKET, SO_LINGER, &now, sizeof now);
    usrsctp_close(socket);
}

} // namespace

// The connection to one other game.
struct NetworkPeer::Link {
    uint64_t number;
    struct socket* sctp;
    uint64_t home;
    double last_heard, came_at;
    bool came_in_crowd = false;
    int id = 0; // none until the host has given one
    uint32_t token = 0;
    bool is_trusted = false, is_answered = false, is_leaving = false, is_lost = false;
    size_t longest_message = FIRST_LONGEST_MESSAGE;
    std::array<std::deque<Piece>, CHANNELS + 1> waiting;
    size_t waiting_bytes = 0;
    std::array<Bytes, CHANNELS + 1> incoming;
    std::array<size_t, CHANNELS> on_way{}, unconfirmed{}; // sent and received without a receipt
    int heard_now = 0;                                    // packets in this frame
    std::optional<Inbox> inbox;                           // of a host's client
    // What a stalled line has held up may come before news of what its sender has done since. So it waits.
    bool sends_loose = false;
    double waits_until = 0;

    struct LooseChannel {
        uint16_t sent = 0, received = 0;
        uint16_t arrived_parts = 0; // one bit each
        std::vector<Bytes> parts;
    };
    std::array<LooseChannel, CHANNELS> loose;
};

NetworkPeer::NetworkPeer(NetworkStack& stack, UdpSocket socket, bool is_host)
    : _stack(stack), _inbox{std::move(socket)}, _is_host(is_host) {
    _stack._start();
    _sctp_port = _stack._take_port();
}

NetworkPeer::~NetworkPeer() { close(); }

std::shared_ptr<NetworkPeer> NetworkPeer::host(NetworkStack& stack, int port, int most_clients,
                                               const std::string& address) {
    std::optional<UdpSocket> socket = UdpSocket::open(port, address);
    if (!socket) return nullptr;
    std::shared_ptr<NetworkPeer> peer(new NetworkPeer(stack, std::move(*socket), true));
    peer->_most_clients = most_clients;
    return peer->_listen() ? peer : nullptr;
}

std::shared_ptr<NetworkPeer> NetworkPeer::connect(NetworkStack& stack, const std::string& host, int port,
                                                  double patience) {
    std::optional<UdpSocket> socket = UdpSocket::open(0);
    if (!socket) return nullptr;
    std::shared_ptr<NetworkPeer> peer(new NetworkPeer(stack, std::move(*socket), false));
    peer->_search = UdpAddress::find_later(host, port);
    const bool is_found =
        peer->_search.wait_for(std::chrono::duration<double>(patience)) == std::future_status::ready;
    return !is_found || peer->_connect(peer->_search.get()) ? peer : nullptr;
}

void NetworkPeer::_follow_search() {
    if (!_search.valid() || _search.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    if (!_connect(_search.get())) _events.push_back({Event::FAILED, HOST});
}

struct socket* NetworkPeer::_make_sctp_socket() {
    struct socket* socket = usrsctp_socket(AF_CONN, SOCK_STREAM, IPPROTO_SCTP, nullptr, nullptr, 0, nullptr);
    if (!socket) return nullptr;
    usrsctp_set_non_blocking(socket, 1);
    const int yes = 1;
    set_option(socket, SCTP_NODELAY, yes);
    set_option(socket, SCTP_RECVRCVINFO, yes);
    sctp_initmsg streams{};
    streams.sinit_num_ostreams = streams.sinit_max_instreams = CHANNELS + 1;
    set_option(socket, SCTP_INITMSG, streams);
    sctp_paddrparams path{};
    path.spp_pathmtu = Datagram::MOST_BYTES - Datagram::STREAM_HEADER;
    path.spp_flags = SPP_PMTUD_DISABLE;
    set_option(socket, SCTP_PEER_ADDR_PARAMS, path);
    sctp_event changes{};
    changes.se_type = SCTP_ASSOC_CHANGE;
    changes.se_on = 1;
    set_option(socket, SCTP_EVENT, changes);
    sockaddr_conn own = conn_address(0, _sctp_port);
    if (usrsctp_bind(socket, reinterpret_cast<sockaddr*>(&own), sizeof own) == 0) return socket;
    usrsctp_close(socket);
    return nullptr;
}

bool NetworkPeer::_listen() {
    _id = HOST;
    _listener = _make_sctp_socket();
    return _listener && usrsctp_listen(_listener, _most_clients) == 0;
}

bool NetworkPeer::_connect(const std::optional<UdpAddress>& address) {
    _has_found_host = address.has_value();
    struct socket* socket = address ? _make_sctp_socket() : nullptr;
    if (!socket) return false;
    const uint64_t number = _stack._number_of(*address, _sctp_port);
    Link& link = _add_link(number, *address, socket);
    link.id = HOST;
    sockaddr_conn host = conn_address(number, _stack._port_of(number));
    return usrsctp_connect(socket, reinterpret_cast<sockaddr*>(&host), sizeof host) == 0 ||
           errno == EINPROGRESS;
}

NetworkPeer::Link& NetworkPeer::_add_link(uint64_t number, const UdpAddress& address, struct socket* sctp) {
    _stack._add_route(number, {&_inbox.socket, address, FIRST_COPIES, FIRST_PACKETS});
    auto link = std::make_unique<Link>();
    link->number = number;
    link->sctp = sctp;
    link->home = address.home();
    link->last_heard = link->came_at = _stack.seconds();
    return *(_links[number] = std::move(link));
}

NetworkPeer::Link* NetworkPeer::_find(int peer) const {
    for (const auto& [number, link] : _links)
        if (link->id == peer && !link->is_leaving && !link->is_lost) return link.get();
    return nullptr;
}

std::vector<int> NetworkPeer::peers() const {
    std::vector<int> ids;
    if (_id == 0) return ids;
    for (const auto& [number, link] : _links)
        if (!link->is_leaving && !link->is_lost) ids.push_back(link->id);
    std::ranges::sort(ids);
    return ids;
}

bool NetworkPeer::has_peer(int peer) const { return _id != 0 && _find(peer); }

int NetworkPeer::round_trip_ms(int peer) const {
    const Link* link = _id ? _find(peer) : nullptr;
    sctp_status status{};
    socklen_t size = sizeof status;
    if (!link || usrsctp_getsockopt(link->sctp, IPPROTO_SCTP, SCTP_STATUS, &status, &size) != 0) return -1;
    return int(status.sstat_primary.spinfo_srtt);
}

double NetworkPeer::seconds_silent(int peer) const {
    const Link* link = _find(peer);
    return link ? _stack.seconds() - link->last_heard : 0;
}

uint64_t NetworkPeer::home_of(int peer) const {
    const Link* link = _find(peer);
    return link ? link->home : 0;
}

int NetworkPeer::vain_visits_from(uint64_t home) const {
    const auto visits = _vain_visits.find(home);
    return visits == _vain_visits.end() ? 0 : visits->second;
}

void NetworkPeer::trust_peer(int peer, size_t longest_message) {
    Link* link = _find(peer);
    if (!link) return;
    link->is_trusted = true;
    _vain_visits.erase(link->home);
    set_room(link->sctp, int(usrsctp_sysctl_get_sctp_recvspace()));
    link->longest_message = longest_message;
}

bool NetworkPeer::send(int peer, const Channel& channel, std::span<const uint8_t> message) {
    Link* link = _id ? _find(peer) : nullptr;
    if (!link || message.empty()) return false;
    link->is_answered = true;
    if (channel.delivery == UNRELIABLE) return _send_loose(*link, channel.number, message);
    for (size_t at = 0; at < message.size(); at += MOST_PIECE) {
        const auto piece = message.subspan(at, std::min(MOST_PIECE, message.size() - at));
        const bool is_last = at + piece.size() == message.size();
        link->waiting[channel.number].push_back(
            {is_last ? LAST_PIECE : MORE_FOLLOWS, Bytes(piece.begin(), piece.end())});
        link->waiting_bytes += piece.size();
        link->on_way[channel.number] += piece.size();
    }
    _flush(*link);
    if (link->waiting_bytes > MOST_WAITING) _lose(*link);
    return true;
}

size_t NetworkPeer::bytes_on_way(int peer, const Channel& channel) const {
    const Link* link = _id ? _find(peer) : nullptr;
    return link ? link->on_way[channel.number] : 0;
}

void NetworkPeer::_flush(Link& link) {
    // A piece of each channel in turn, so that a large message on one holds up no other.
    for (bool has_sent = true; has_sent && link.waiting_bytes > 0;) {
        has_sent = false;
        for (size_t stream = 0; stream < link.waiting.size(); ++stream) {
            auto& waiting = link.waiting[stream];
            if (waiting.empty() || !send_piece(link.sctp, stream, waiting.front().kind, waiting.front().data))
                continue;
            link.waiting_bytes -= waiting.front().data.size();
            waiting.pop_front();
            has_sent = true;
        }
    }
    // Everything is on its way: the end may follow it.
    if (link.is_leaving && link.waiting_bytes == 0) usrsctp_shutdown(link.sctp, SHUT_WR);
}

bool NetworkPeer::_send_loose(Link& link, int channel, std::span<const uint8_t> message) {
    using Header = Datagram::LooseHeader;
    const size_t parts = (message.size() + Header::PART_BYTES - 1) / Header::PART_BYTES;
    if (parts > Header::MOST_PARTS) return false;
    const uint16_t sequence = ++link.loose[channel].sent;
    const auto& route = _stack._routes[link.number];
    std::array<uint8_t, Datagram::MOST_BYTES> datagram;
    for (size_t part = 0; part < parts; ++part) {
        const auto piece =
            message.subspan(part * Header::PART_BYTES)
                .first(std::min(Header::PART_BYTES, message.size() - part * Header::PART_BYTES));
        Header{link.token, sequence, uint8_t(channel), uint8_t(part), uint8_t(parts - 1)}.write(
            datagram.data());
        std::ranges::copy(piece, datagram.begin() + Header::SIZE);
        _inbox.socket.send(route.address, std::span(datagram).first(Header::SIZE + piece.size()));
    }
    return true;
}

void NetworkPeer::disconnect_peer(int peer) {
    Link* link = _find(peer);
    if (!link || !_is_host) return;
    link->is_leaving = true;
    _events.push_back({Event::DISCONNECTED, peer});
    _flush(*link);
}

void NetworkPeer::_lose(Link& link) {
    if (std::exchange(link.is_lost, true) || link.is_leaving) return;
    if (_id == 0) _events.clear();
    _events.push_back({_id ? Event::DISCONNECTED : Event::FAILED, link.id});
}

void NetworkPeer::_remove_link(uint64_t number) {
    if (_vain_visits.size() > MOST_HOMES) _vain_visits.clear();
    if (!_links[number]->is_trusted) ++_vain_visits[_links[number]->home];
    _stack._routes[number].copies = 3; // nobody is left to repeat the last word
    close_at_once(_links[number]->sctp);
    _stack._remove_route(number);
    _links.erase(number);
}

void NetworkPeer::close() {
    _search = {};
    while (!_links.empty()) _remove_link(_links.begin()->first);
    if (_listener) usrsctp_close(std::exchange(_listener, nullptr));
    _events.clear();
    _id = 0;
}

void NetworkPeer::receive() {
    using Clock = std::chrono::steady_clock;
    _follow_search();
    // Whoever has cost least comes first, so that a flood holds up nobody but those who make it.
    struct Turn {
        Inbox* inbox;
        bool is_trusted;
    };
    std::vector<Turn> turns{{&_inbox, !_is_host}};
    for (const auto& [number, link] : _links)
        if (link->inbox) turns.push_back({&*link->inbox, link->is_trusted});
    std::ranges::sort(turns, {}, [](const Turn& turn) { return turn.inbox->cost; });
    Clock::time_point now = Clock::now();
    const Clock::time_point end = now + MOST_TIME;
    int of_strangers = 0;
    for (const auto& [inbox, is_trusted] : turns) {
        const Clock::time_point begin = now;
        int of_one = 0;
        int& heard = is_trusted ? of_one : of_strangers;
        const int least = is_trusted ? LEAST_OF_ONE : LEAST_OF_STRANGERS;
        for (; (heard < least || now < end) && _take_datagram(inbox->socket); ++heard) now = Clock::now();
        inbox->cost = inbox->cost * 0.9 + std::chrono::duration<double>(now - begin).count();
    }
    _answer_door();
    _stack._run_timers();

    std::vector<uint64_t> over;
    for (const auto& [number, link] : _links) {
        link->heard_now = 0;
        if (!link->is_lost) _read(*link);
        const bool is_silent = _stack.seconds() - link->last_heard > MOST_SILENCE;
        // Whoever connects waits as long as he likes for a first answer.
        if (is_silent && (_id != 0 || link->is_leaving)) _lose(*link);
        if (!link->is_lost) _flush(*link);
        if (link->is_lost) over.push_back(number);
    }
    for (const uint64_t number : over) _remove_link(number);
}

bool NetworkPeer::_take_datagram(const UdpSocket& socket) {
    std::array<uint8_t, Datagram::MARGIN + 2048> buffer;
    UdpAddress from;
    const std::optional<size_t> length = socket.receive(std::span(buffer).subspan(Datagram::MARGIN), from);
    if (!length) return false;
    const uint8_t* datagram = buffer.data() + Datagram::MARGIN;
    const auto found = _links.find(_stack._number_of(from, _sctp_port));
    Link* link = found == _links.end() ? nullptr : found->second.get();
    if (*length > Datagram::STREAM_HEADER && datagram[0] == Datagram::STREAM) {
        const auto packet = Datagram::unpack_stream(std::span(buffer).first(Datagram::MARGIN + *length));
        if (link && (!_is_host || link->is_trusted || ++link->heard_now <= MOST_OF_CONNECTED))
            _hear(from, packet);
        else if (!link && _is_host) // a client speaks with its host and nobody else
            _at_door.emplace_back(from, Bytes(packet.begin(), packet.end()));
    } else if (link && *length > Datagram::LooseHeader::SIZE && datagram[0] == Datagram::LOOSE) {
        _take_loose(*link, {datagram, *length});
    }
    return true;
}

// Whoever comes from where fewest come from is heard first, so that a flood keeps out at most those who live
// where it comes from.
void NetworkPeer::_answer_door() {
    const bool was_crowded = std::exchange(_arrivals, 0) >= MOST_ARRIVALS;
    if (_at_door.empty()) return;
    // When there are too many, luck decides among equals, not who lives nearest.
    if (was_crowded || _at_door.size() > MOST_OF_ONE_HOME)
        std::ranges::rotate(_at_door, _at_door.begin() + _stack._make_token() % _at_door.size());
    std::unordered_map<uint64_t, int> of_homes;
    std::multimap<int, std::pair<UdpAddress, Bytes>*> turns;
    for (auto& knock : _at_door) {
        const uint64_t home = knock.first.home();
        const int before = of_homes[home]++;
        if (before < MOST_OF_ONE_HOME) turns.emplace(before / HOUSEHOLD + vain_visits_from(home), &knock);
    }
    for (const auto& [turn, knock] : turns | std::views::take(MOST_AT_DOOR))
        if (_arrivals < MOST_ARRIVALS || !asks_to_come_in(knock->second)) _hear(knock->first, knock->second);
    _at_door.clear();
}

void NetworkPeer::_hear(const UdpAddress& from, std::span<uint8_t> packet) {
    if (!is_sound_packet(packet, _is_host)) return;
    const auto found = _links.find(_stack._number_of(from, _sctp_port));
    Link* link = found == _links.end() ? nullptr : found->second.get();
    constexpr double SILENCE = 0.2, PATIENCE = 0.1; // seconds
    const double now = _stack.seconds();
    if (link && link->sends_loose && now - link->last_heard > SILENCE) link->waits_until = now + PATIENCE;
    if (link && !link->is_leaving) link->last_heard = now; // or he could stay for ever
    _stack._receive({&_inbox.socket, from}, _sctp_port, packet);
    if (_is_host) _accept(from); // at once, so that nobody is taken for another
    if (link && !link->is_lost) _read(*link);
}

void NetworkPeer::_accept(const UdpAddress& from) {
    struct socket* socket = usrsctp_accept(_listener, nullptr, nullptr);
    if (!socket) return;
    ++_arrivals;
    const uint64_t number = _stack._number_of(from, _sctp_port);
    if (_links.contains(number)) return close_at_once(socket); // his last connection is only just ending
    const auto is_full = [&] {
        return std::ranges::count_if(_links, [](const auto& link) { return !link.second->is_lost; }) >=
               _most_clients;
    };
    if (!_is_refusing && is_full()) _make_room();
    if (_is_refusing || is_full() || _last_id >= MOST_CLIENT_ID) {
        _stack._add_route(number, {&_inbox.socket, from});
        close_at_once(socket);
        _stack._remove_route(number);
        return;
    }
    usrsctp_set_non_blocking(socket, 1);
    set_room(socket, 2 * FIRST_LONGEST_MESSAGE);
    Link& link = _add_link(number, from, socket);
    link.id = ++_last_id;
    const auto came_just_now = [&](const auto& other) { return link.came_at - other.second->came_at < 1; };
    link.came_in_crowd = std::ranges::count_if(_links, came_just_now) > HOUSEHOLD;
    link.token = _stack._make_token();
    // At first he comes after those who are known to cost little, however often he comes anew.
    if (auto own = _inbox.socket.open_for(from))
        link.inbox.emplace(std::move(*own), std::chrono::duration<double>(MOST_TIME).count() / 10);
    _events.push_back({Event::CONNECTED, link.id});
    Bytes welcome;
    for (const uint32_t word : {uint32_t(link.id), link.token})
        for (int i = 0; i < 4; ++i) welcome.push_back(uint8_t(word >> 8 * i));
    link.waiting_bytes += welcome.size();
    link.waiting[OWN_STREAM].push_back({LAST_PIECE, std::move(welcome)});
    _flush(link);
}

// So that those who take all places and never say who they are keep nobody out. Whoever is dismissed goes
// first, then those who haven't been answered, which a host does only so fast, unless half of the places are
// theirs who have: a friend may take his time to think. Each has a moment to speak. Among equals the oldest
// goes of those whose home has sent most in vain, or more than can be friends who come together; but whoever
// came with a crowd goes before those who stood there in peace, as long as they are few: strangers can come
// one by one too. To have thought better of it once is no fault.
void NetworkPeer::_make_room() {
    std::unordered_map<uint64_t, int> crowds;
    std::vector<Link*> strangers;
    for (const auto& [number, link] : _links) {
        if ((link->is_trusted && !link->is_leaving) || link->is_lost) continue;
        strangers.push_back(link.get());
        ++crowds[link->home];
    }
    const bool has_many_answered = std::ranges::count_if(strangers, &Link::is_answered) > _most_clients / 2;
    const bool are_few_in_peace =
        std::ranges::count(strangers, false, &Link::came_in_crowd) <= _most_clients / 8;
    const auto claim = [&](const Link* link) {
        const int crowd = std::max(crowds[link->home] - HOUSEHOLD, 0);
        const int visits = std::max(vain_visits_from(link->home) - 1, 0);
        const bool is_new = link->id > _last_id - _most_clients / 3;
        return std::tuple(!link->is_leaving, link->is_answered != has_many_answered, is_new, -visits - crowd,
                          are_few_in_peace && !link->came_in_crowd, link->id);
    };
    if (!strangers.empty()) _lose(**std::ranges::min_element(strangers, {}, claim));
}

bool NetworkPeer::_is_behind() const { return !_is_host && _events.size() >= MOST_UNHEARD; }

void NetworkPeer::_read(Link& link) {
    static_assert(MOST_PIECE <= 64 << 10);
    std::array<uint8_t, 64 << 10> buffer;
    while (!_is_behind() && _stack.seconds() >= link.waits_until) {
        sctp_rcvinfo info{};
        socklen_t info_size = sizeof info;
        unsigned int info_type = 0;
        int flags = 0;
        const ssize_t length = usrsctp_recvv(link.sctp, buffer.data(), buffer.size(), nullptr, nullptr, &info,
                                             &info_size, &info_type, &flags);
        if (length < 0 && (errno == EAGAIN || errno == EWOULDBLOCK || (errno == ENOTCONN && _id == 0)))
            return;
        if (length <= 0) return _lose(link);
        if (flags & MSG_NOTIFICATION) {
            const auto* change = reinterpret_cast<const sctp_assoc_change*>(buffer.data());
            // One that starts anew from the same address is somebody else until he has proved himself.
            if (change->sac_type == SCTP_ASSOC_CHANGE && change->sac_state != SCTP_COMM_UP)
                return _lose(link);
            continue;
        }
        if (link.is_leaving) continue;
        _take_piece(link, info.rcv_sid, ntohl(info.rcv_ppid), std::span(buffer).first(size_t(length)),
                    flags & MSG_EOR);
        if (link.is_lost) return;
    }
}

void NetworkPeer::_take_piece(Link& link, int stream, uint32_t kind, std::span<const uint8_t> data,
                              bool is_whole) {
    if (stream > CHANNELS) return _lose(link);
    if (stream == OWN_STREAM && kind == RECEIPT) return _take_receipt(link, data);
    Bytes& message = link.incoming[stream];
    if (message.size() + data.size() > link.longest_message) return _lose(link);
    message.insert(message.end(), data.begin(), data.end());
    if (stream != OWN_STREAM) _confirm(link, stream, data.size());
    if (!is_whole || kind == MORE_FOLLOWS) return;
    Bytes whole = std::exchange(message, {});
    if (stream == OWN_STREAM)
        _take_welcome(link, whole);
    else
        _events.push_back({Event::MESSAGE, link.id, {stream}, std::move(whole)});
}

void NetworkPeer::_take_welcome(Link& link, std::span<const uint8_t> data) {
    if (_is_host || _id != 0 || data.size() != 8) return _lose(link);
    uint32_t id = 0;
    for (int i = 0; i < 4; ++i) {
        id |= uint32_t(data[i]) << 8 * i;
        link.token |= uint32_t(data[4 + i]) << 8 * i;
    }
    if (id <= HOST || id > MOST_CLIENT_ID) return _lose(link);
    _id = int(id);
    _events.push_front({Event::CONNECTED, HOST}); // what overtook the welcome is heard after it
}

void NetworkPeer::_confirm(Link& link, int stream, size_t bytes) {
    size_t& unconfirmed = link.unconfirmed[stream];
    for (unconfirmed += bytes; unconfirmed >= RECEIPT_BYTES; unconfirmed -= RECEIPT_BYTES) {
        link.waiting[OWN_STREAM].push_back({RECEIPT, {uint8_t(stream)}});
        ++link.waiting_bytes;
    }
}

void NetworkPeer::_take_receipt(Link& link, std::span<const uint8_t> data) {
    if (data.size() != 1 || data[0] >= CHANNELS) return _lose(link);
    size_t& on_way = link.on_way[data[0]];
    on_way -= std::min(on_way, RECEIPT_BYTES);
}

void NetworkPeer::_take_loose(Link& link, std::span<const uint8_t> datagram) {
    const auto header = Datagram::LooseHeader::read(datagram.data());
    if (_id == 0 || header.token != link.token || header.channel >= CHANNELS ||
        header.part > header.last_part)
        return;
    if (link.is_leaving || link.is_lost) return;
    link.last_heard = _stack.seconds();
    link.sends_loose = true;
    link.waits_until = 0;
    if (_is_behind()) return;

    Link::LooseChannel& channel = link.loose[header.channel];
    const int16_t newer = int16_t(header.sequence - channel.received);
    if (newer < 0) return;
    if (newer > 0) {
        channel.received = header.sequence;
        channel.arrived_parts = 0;
        channel.parts.assign(header.last_part + 1u, {});
    }
    const uint16_t bit = uint16_t(1 << header.part);
    if (header.last_part + 1u != channel.parts.size() || channel.arrived_parts & bit) return;
    channel.arrived_parts |= bit;
    channel.parts[header.part].assign(datagram.begin() + Datagram::LooseHeader::SIZE, datagram.end());
    if (channel.arrived_parts != (2u << header.last_part) - 1) return;

    Bytes message;
    for (const Bytes& part : channel.parts) message.insert(message.end(), part.begin(), part.end());
    channel.parts.clear(); // a double finds nothing to complete
    _events.push_back({Event::MESSAGE, link.id, {header.channel, UNRELIABLE}, std::move(message)});
}

std::optional<NetworkPeer::Event> NetworkPeer::next_event() {
    if (_events.empty() || (_id == 0 && _events.front().kind == Event::MESSAGE)) return std::nullopt;
    std::optional<Event> event(std::move(_events.front()));
    _events.pop_front();
    return event;
}
