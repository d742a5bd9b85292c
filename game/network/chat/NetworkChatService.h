#pragma once

#include <deque>
#include <map>

#include "engine/crypto/SigningKey.h"
#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/chat/NetworkChatProtocol.h"

class NetworkSession;
class PlayerRelationshipStore;
struct PeerRecord;

// What players say to everybody in the game. The host numbers the lines and passes them on; each machine
// keeps the last ones while the game lasts, and nobody writes them down.
class NetworkChatService : public Node {
public:
    using Message = NetworkChatProtocol::Message;

    // Nobody says more than so many lines in one second, and in that many.
    static constexpr size_t BURST_COUNT = 3, WINDOW_COUNT = 5;
    static constexpr double WINDOW_SECONDS = 10;

    // Whoever is muted there is not heard here.
    NetworkChatService(NetworkSession& session, PlayerRelationshipStore& relationships);

    // For the player of this machine. True when the line went out. What became of it is told by one of the
    // two signals below; on a host, before this returns.
    bool send_local_message(const std::string& text);
    Signal<const Message&> local_message_confirmed;
    Signal<const std::string&> send_rejected; // why, for the player

    // On a host: tells everybody in the name of the game itself.
    bool broadcast_system_message(const std::string& text);

    // Whatever can be seen, the oldest first.
    std::vector<Message> get_history() const;
    Signal<const Message&> message_received;
    Signal<> history_replaced;
    bool is_sender_filtered(const std::string& fingerprint) const;

protected:
    void on_frame(double seconds) override;

private:
    struct Line {
        Message message;
        bool is_hidden; // its sender was muted when it came, and what he said then stays unheard
    };
    // What a host remembers of a player.
    struct Guest {
        std::deque<Message> said;  // the newest, in case he asks again
        std::deque<double> spoken; // when
    };
    // And of everybody who came, also when he has left.
    struct Visitor {
        std::shared_ptr<const PeerRecord> record;
        bool is_here = false;
        std::optional<bool> told_here; // whether he is, as the others were told last
        Purse tellings;
    };

    void _on_requested(int sender, const Value& data);
    std::string _refusal(int sender, const NetworkChatProtocol::Request& request, bool is_sound);
    bool _may_speak(Guest& guest) const;
    Message _make_message(const NetworkChatProtocol::Request& words);
    void _say_as_host(const std::string& body);
    void _relay(const Message& message);

    void _on_message(int sender, const Message& message);
    bool _keep(const Message& message);
    void _on_rejected(int sender, const std::string& why);
    void _on_history(int sender, const List& messages);
    bool _is_genuine(const Message& message) const;

    void _on_peer_came(int peer, const std::string& name);
    void _on_peer_left(int peer);
    void _on_game_over();

    static constexpr Channel CHANNEL = NetworkProtocol::CHAT_RELIABLE_CHANNEL;
    // Each costs a look at a signature, also when it is refused.
    static constexpr Budget LINES{.at_once = 20, .per_second = 10};
    RemoteCall<Value> submit_chat_message{
        this, Call::SUBMIT_CHAT_MESSAGE, FROM_PLAYERS, &NetworkChatService::_on_requested, CHANNEL, LINES};
    RemoteCall<Message> receive_chat_message{this, Call::RECEIVE_CHAT_MESSAGE, FROM_HOST,
                                             &NetworkChatService::_on_message, CHANNEL};
    RemoteCall<std::string> receive_chat_rejection{this, Call::RECEIVE_CHAT_REJECTION, FROM_HOST,
                                                   &NetworkChatService::_on_rejected, CHANNEL};
    RemoteCall<List> receive_chat_history{this, Call::RECEIVE_CHAT_HISTORY, FROM_HOST,
                                          &NetworkChatService::_on_history, CHANNEL};

    NetworkSession& _session;
    PlayerRelationshipStore& _relationships;
    std::deque<Line> _history;
    // Of those who had left before this machine's player came, while he reads what was said.
    std::map<std::string, std::optional<PublicKey>> _gone;
    std::deque<std::string> _heard;           // the requests that brought the last lines of this game
    int64_t _last_said = 0;                   // on a host
    std::map<int, Guest> _guests;             // on a host, himself included
    std::map<std::string, Visitor> _visitors; // on a host, by identity
    Purse _tellings;                          // of them all
};
