#pragma once

#include <functional>
#include <tuple>

#include "engine/core/Entries.h"
#include "engine/core/Instance.h"
#include "engine/core/Node.h"
#include "engine/network/Budget.h"
#include "engine/network/Network.h"

// Whose call is answered.
enum Caller {
    FROM_PLAYERS,   // a host answers every admitted client
    FROM_STRANGERS, // a host answers also those who are not admitted yet
    FROM_HOST,      // a client answers its host, once it has admitted it
    FROM_NEW_HOST,  // a client answers its host also before
};

// What all remote calls have in common, whatever they carry. A host answers one client only as often as the
// budget allows. What goes beyond is dropped unread, so that nobody can cost the others a frame. Honest play
// never gets near it.
class RemoteCallBase : public NodePart {
public:
    // Whether a peer has received nearly all that went to it on this call's channel. Whoever has much to
    // send, such as a drawing, sends a piece only when there is room, and so as fast as the line carries it:
    //
    //     while (next < pieces.size() && show_piece.has_room(peer)) show_piece.to(peer, pieces[next++]);
    bool has_room(int peer) const;

    // What it carries when nothing is said, so that a test can try every call that there is.
    virtual List blank() const = 0;
    Caller from() const { return _from; }
    const Channel& channel() const { return _channel; }

protected:
    RemoteCallBase(Node* owner, uint16_t number, Caller from, const Channel& channel, const Budget& budget)
        : NodePart(owner), _number(number), _from(from), _channel(channel), _budget(budget) {}

    bool is_own_id(int peer) const;
    void send_to(int peer, const List& arguments) const;
    void send_to_all(const List& arguments) const;

private:
    friend class Network;
    void owner_entered(Instance& instance) override;
    void owner_leaving(Instance& instance) override;
    virtual void run(int sender, const List& arguments) = 0;
    Bytes _pack(const Network& network, const List& arguments) const;

    uint16_t _number;
    Caller _from;
    Channel _channel;
    Budget _budget;
};

// A call that one game makes and the same node of another game answers. Declared in one line beside the
// method that answers it, which learns who called:
//
//     RemoteCall<int, std::string> receive_display_name{this, Call::RECEIVE_DISPLAY_NAME, FROM_HOST,
//                                                       &NetworkSession::_on_display_name};
//     void _on_display_name(int sender, int peer_id, const std::string& name);
//
// It never runs in the game that makes it, except where a host asks or answers itself. A call whose arguments
// have other types than declared is not answered; take a Value to look at them yourself.
template <class... Arguments>
class RemoteCall : public RemoteCallBase {
public:
    template <class Number, class Owner, class... Parameters>
    RemoteCall(Owner* owner, Number number, Caller from, void (Owner::*answer)(int sender, Parameters...),
               const Channel& channel = {}, const Budget& budget = {})
        : RemoteCallBase(owner, uint16_t(number), from, channel, budget),
          _answer([owner, answer](int sender, const Arguments&... arguments) {
              (owner->*answer)(sender, arguments...);
          }) {}

    void to(int peer, const Arguments&... arguments) const { send_to(peer, {to_value(arguments)...}); }
    // From a host to every admitted client.
    void to_all(const Arguments&... arguments) const { send_to_all({to_value(arguments)...}); }

    List blank() const override { return {to_value(Arguments())...}; }

    // Also for the host's own player: he asks himself, and is answered, inside the call.
    void ask_host(const Arguments&... arguments) const { answer(NetworkPeer::HOST, arguments...); }
    void answer(int peer, const Arguments&... arguments) const {
        if (is_own_id(peer))
            _answer(peer, arguments...);
        else
            to(peer, arguments...);
    }

private:
    void run(int sender, const List& list) override {
        std::tuple<Arguments...> arguments;
        if (list.size() != sizeof...(Arguments)) return;
        const bool fits = [&]<size_t... I>(std::index_sequence<I...>) {
            return (from_value(list[I], std::get<I>(arguments)) && ...);
        }
        (std::index_sequence_for<Arguments...>());
        if (fits) std::apply([&](const Arguments&... each) { _answer(sender, each...); }, arguments);
    }

    std::function<void(int, const Arguments&...)> _answer;
};
