#include "tests/network/Liar.h"

#include "tests/save/SpoiledValue.h"

namespace {

constexpr size_t LONGEST_MESSAGE = 4 << 20, MOST_REMEMBERED = 300;

} // namespace

Liar::Liar(NetworkStack& stack, const NetworkSession& host, Random& luck)
    : _stack(stack), _session(host), _luck(luck), _door(NetworkPeer::host(stack, 0, 8, "127.0.0.1")) {
    set_frame_enabled(true);
}

void Liar::on_frame(double) {
    using Event = NetworkPeer::Event;
    _door->receive();
    while (const std::optional<Event> event = _door->next_event()) {
        if (event->kind == Event::CONNECTED) {
            _door->trust_peer(event->peer, LONGEST_MESSAGE);
            _guests[event->peer].host = NetworkPeer::connect(_stack, "127.0.0.1", _session.get_host_port());
        }
        if (event->kind == Event::DISCONNECTED) _guests.erase(event->peer);
        if (event->kind == Event::MESSAGE) _hear(event->peer, true, *event);
    }
    for (auto& [id, guest] : _guests) {
        guest.host->receive();
        while (const std::optional<Event> event = guest.host->next_event()) {
            if (event->kind == Event::CONNECTED) {
                guest.host->trust_peer(NetworkPeer::HOST, LONGEST_MESSAGE);
                for (const Message& message : std::exchange(guest.early, {})) _retell(message);
            } else if (event->kind == Event::MESSAGE) {
                _hear(id, false, *event);
            } else {
                cut_off(id);
            }
        }
        for (const bool is_for_host : {true, false})
            if ((is_for_host ? lies_to_host : lies_to_guests) && _chance(4 * truths))
                _make_up(id, is_for_host);
    }
}

void Liar::cut_off(int guest) { _door->disconnect_peer(guest); }

void Liar::_hear(int guest, bool is_for_host, const NetworkPeer::Event& event) {
    const std::optional<Value> words = _codec.read(std::span(event.data).subspan(2));
    const Call call = Call(event.data[0] | event.data[1] << 8);
    const Message message{guest, is_for_host, call, *words->to_list(), event.channel};
    if (Guest& from = _guests.at(guest); is_for_host && from.host->id() == 0)
        from.early.push_back(message);
    else
        _retell(message);
}

void Liar::_retell(const Message& truth) {
    if (!truth.words.empty()) _gossip.overhear(truth.call, truth.words[0]);
    // Whoever lies at the door has no guests.
    const bool is_greeting = truth.call < Call::RECEIVE_PEER_SPAWN;
    if (is_greeting || !(truth.is_for_host ? lies_to_host : lies_to_guests)) return _say(truth);
    _heard.push_back(truth);
    if (_heard.size() > MOST_REMEMBERED) _heard.pop_front();
    constexpr int IDLE_TALK = 10; // of where everybody walks
    if (!_chance(truth.channel.delivery == RELIABLE ? truths : truths * IDLE_TALK)) return _say(truth);

    Message lie = truth;
    switch (_luck.integer(0, 5)) {
    case 0:
        return;
    case 1:
        lie.words = spoiled(truth.words, _luck);
        return _say(lie);
    case 2:
        lie.words = _gossip.mix_up(truth.words);
        return _say(lie);
    case 3:
        _say(truth);
        lie.words = _gossip.mix_up(truth.words);
        return _say(lie);
    case 4:
        _say(truth);
        return _say(truth);
    default:
        lie = _heard[size_t(_luck.integer(0, std::ssize(_heard) - 1))];
        lie.guest = truth.guest;
        _say(lie);
        return _say(truth);
    }
}

// Any call that there is, of what he has heard.
void Liar::_make_up(int guest, bool is_for_host) {
    std::vector<std::pair<uint16_t, const RemoteCallBase*>> calls;
    for (const auto& [number, call] : instance().network().calls())
        if (call->from() == (is_for_host ? FROM_PLAYERS : FROM_HOST)) calls.emplace_back(number, call);
    std::ranges::sort(calls); // the same ones for the same luck
    const auto& [number, call] = calls[size_t(_luck.integer(0, std::ssize(calls) - 1))];
    _gossip.insist("session_id", {_session.get_session_id()});
    _gossip.insist("result_id", {format("result:%d", ++_made_up)}); // or it would be an old one
    for (const char* whose : {"target_peer_id", "owner_peer_id"}) _gossip.insist(whose, {guest, guest, 1});
    _say({guest, is_for_host, Call(number), _gossip.words_for(Call(number), *call), call->channel()});
}

void Liar::_say(const Message& message) {
    const auto guest = _guests.find(message.guest);
    if (guest == _guests.end()) return;
    Bytes data{uint8_t(message.call), uint8_t(int(message.call) >> 8)};
    _codec.write(message.words, data);
    NetworkPeer& way = message.is_for_host ? *guest->second.host : *_door;
    way.send(message.is_for_host ? NetworkPeer::HOST : message.guest, message.channel, data);
    ++told[message.call];
}
