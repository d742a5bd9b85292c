#pragma once

#include <algorithm>
#include <utility>

#include "engine/core/Value.h"
#include "engine/network/Codec.h"
#include "game/network/Calls.h"
#include "tests/network/SessionGames.h"

// Somebody who speaks the language of the games without being one, and says what he likes.
class FalsePlayer {
public:
    virtual ~FalsePlayer() = default;

    int alias = 0; // he can be as many as he likes

    // Changes a message before it is signed, or afterwards.
    std::function<void(Call, Dictionary&)> before_signing, after_signing;

    void say(int to, Call call, const List& words, const Channel& channel = {});
    // Hears and answers what has arrived.
    virtual void listen();
    // What others told him, the first word of each message.
    std::vector<std::pair<Call, Value>> heard;
    size_t count(Call call) const {
        return size_t(std::ranges::count(heard, call, &std::pair<Call, Value>::first));
    }

protected:
    FalsePlayer(size_t identity) : identity(identity) {}
    virtual void meet(int peer) = 0;
    virtual void hear(int peer, Call call, const Value& word) = 0;
    void say_signed(int to, Call call, Dictionary record, std::string_view domain, std::string_view signature,
                    const std::function<List(const Value&)>& fields);

    size_t identity; // whose keys he has
    std::shared_ptr<NetworkPeer> _peer;

private:
    Codec _codec{NetworkProtocol::known_keys()};
};

class FalseGuest : public FalsePlayer {
public:
    explicit FalseGuest(size_t identity) : FalsePlayer(identity) {}

    // Comes to the first game. The reason why it doesn't let him in; NONE when it does, and -1 when it says
    // nothing for some seconds.
    int64_t visit(SessionGames& games, double patience = 3) {
        return visit(games, games[0].session, patience);
    }
    int64_t visit(TestGames& games, const NetworkSession& host, double patience = 3);
    void leave() { _peer.reset(); }
    bool says_only_hello = false;
    void greet() { meet(NetworkPeer::HOST); }
    // Has proved himself, and comes in only when he says so.
    bool waits_at_the_door = false;
    void come_in();

protected:
    // The port at which he finds the host.
    virtual int way_to(int host_port) { return host_port; }

private:
    void meet(int host) override;
    void hear(int host, Call call, const Value& word) override;
    Dictionary _look;
    std::optional<int64_t> _answer;
};

// Lets everybody in.
class FalseHost : public FalsePlayer {
public:
    FalseHost(TestGames& games, size_t identity);

    int port() const { return _peer->port(); }
    List spawn_list;
    int guest = 0; // the last one
    bool skips_proof = false, asks_often = false;

    // What a host tells of somebody who has signed his name and look.
    static Dictionary spawn_entry(size_t identity, int peer_id, const std::string& name, int alias = 0);

private:
    void meet(int) override {}
    void hear(int guest, Call call, const Value& word) override;
};
