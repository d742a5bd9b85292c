#pragma once

#include "engine/network/Codec.h"
#include "engine/network/NetworkPeer.h"
#include "game/network/session/NetworkSession.h"
#include "tests/network/Gossip.h"

// Sits between a host and his guests, who take him for each other. He hears all that they say, and so he lies
// about what is just going on: he keeps messages back, spoils them, says them twice, to another or much
// later, and makes up those that nobody has said.
//
//     auto& liar = game.instance.root().add_new<Liar>("Liar", games.stack(), host.session, luck);
//     liar.lies_to_guests = true;
//     guest.join_direct(format("127.0.0.1:%d", liar.port()));
//
// Both ends must give their guests the same ids: all of a host's guests come through him, or the first.
class Liar : public Node {
public:
    Liar(NetworkStack& stack, const NetworkSession& host, Random& luck);

    bool lies_to_host = false, lies_to_guests = false;
    int truths = 2; // for each lie
    // How often somebody has heard of each call from him.
    std::map<Call, int> told;

    int port() const { return _door->port(); }
    std::vector<int> guests() const { return _door->peers(); }
    void cut_off(int guest);

protected:
    void on_frame(double seconds) override;

private:
    struct Message {
        int guest; // who says it, or whom it is for
        bool is_for_host;
        Call call;
        List words;
        Channel channel;
    };
    struct Guest {
        std::shared_ptr<NetworkPeer> host;
        std::vector<Message> early; // said before the host was reached
    };
    void _hear(int guest, bool is_for_host, const NetworkPeer::Event& event);
    void _retell(const Message& truth);
    void _make_up(int guest, bool is_for_host);
    void _say(const Message& message);
    bool _chance(int choices) { return _luck.integer(0, choices) == 0; }

    NetworkStack& _stack;
    const NetworkSession& _session;
    Random& _luck;
    Gossip _gossip{_luck};
    std::shared_ptr<NetworkPeer> _door;
    std::map<int, Guest> _guests;
    std::deque<Message> _heard; // the last of them
    int _made_up = 0;
    Codec _codec{NetworkProtocol::known_keys()};
};
