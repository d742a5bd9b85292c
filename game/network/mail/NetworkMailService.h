#pragma once

#include <deque>
#include <map>

#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/mail/NetworkMailProtocol.h"
#include "game/player/Belongings.h"

class GiftHandover;
class NetworkPlayerListService;
class NetworkSession;
class PlayerSaveManager;

// Letters between players who are in one game. The host keeps them all and says in which state each is;
// sender and recipient have their own copies, which go when the game ends. GiftHandover moves what lies in
// them.
class NetworkMailService : public Node {
public:
    using Letter = NetworkMailProtocol::Letter;

    struct Collaborators {
        NetworkSession& session;
        NetworkPlayerListService& people; // who blocks whom
        PlayerSaveManager& saves;
        Belongings owned{}; // by this machine's player
    };
    explicit NetworkMailService(const Collaborators& collaborators);

    // ---- Writing

    struct Recipient {
        int peer_id;
        std::string label; // his name, and more where several have the same
        std::string fingerprint;
        bool operator==(const Recipient&) const = default;
    };
    std::vector<Recipient> get_recipient_choices() const;
    Signal<> peers_changed; // and so perhaps these
    std::string get_local_display_name() const;

    // True when it went out; the gift is then held back. What became of it is told by operation_finished, on
    // a host before this returns.
    bool send_letter(NetworkMailProtocol::SendRequest letter);
    // Of a letter that was sent, or of a gift that was accepted, in words for the player.
    Signal<bool, const std::string&> operation_finished;
    bool is_sending() const { return _pending.has_value(); }

    // ---- Reading

    Signal<> mailbox_changed;
    Signal<int> unread_count_changed;
    // New ones first, then the latest.
    std::vector<Letter> get_local_letters(bool archived = false) const;
    std::optional<Letter> get_letter(const std::string& mail_id) const;
    int get_unread_count() const;
    bool is_local_recipient(const Letter& letter) const;
    void mark_read(const std::string& mail_id);
    void accept_gift(const std::string& mail_id);
    void decline_gift(const std::string& mail_id);
    // Whether a gift is just changing hands. Who leaves now can't know where it ends, and it may be in both.
    bool is_handing_over() const;

    // Only on this machine. Nothing is deleted while its gift waits for an answer.
    bool archive_local_letter(const std::string& mail_id, bool archived = true);
    bool is_letter_archived(const std::string& mail_id) const;
    bool delete_local_letter(const std::string& mail_id);

private:
    friend class GiftHandover;
    using SendRequest = NetworkMailProtocol::SendRequest;
    using SendResult = NetworkMailProtocol::SendResult;
    using Action = NetworkMailProtocol::Action;
    struct Kept {
        Letter letter;
        bool is_archived = false, is_deleted = false;
    };

    // ---- On the player's side
    const Kept* _find(const std::string& mail_id) const;
    bool _is_hidden(const Letter& letter) const;
    Action _make_action(const std::string& mail_id) const;
    void _on_send_result(int sender, const SendResult& result);
    void _on_letter(int sender, const Letter& letter);
    void _forget_one();
    bool _is_expected(const Letter& letter) const;
    bool _is_genuine(const Letter& letter) const;
    void _tell_change();
    void _on_game_over();

    // ---- On the host's side
    void _on_submitted(int sender, const Value& data);
    std::string _refusal(int sender, const SendRequest& request) const;
    bool _is_valid_gift(const LetterGift& gift) const;
    bool _is_blocked(const SendRequest& request) const;
    Letter _make_letter(int sender, const SendRequest& request);
    void _on_read(int sender, const Action& action);
    // The letter that somebody has an open answer to; nothing when he may not do that.
    Letter* _find_open(int sender, const Action& action);
    void _set_state(const std::string& mail_id, NetworkMailProtocol::State state);
    void _deliver(int peer, const Letter& letter);
    // Every open one of which this is so.
    void _end_letters(const std::function<bool(const Letter&)>& is_over, NetworkMailProtocol::State state);
    // And keeps none of them.
    void _forget_letters(const std::function<bool(const Letter&)>& is_over, NetworkMailProtocol::State state);
    void _cancel_between(const std::string& first, const std::string& second);
    void _on_peer_came(int peer, const std::string&);
    void _on_peer_left(int peer);

    static constexpr Channel CHANNEL = NetworkProtocol::MAIL_RELIABLE_CHANNEL;
    static constexpr Budget LETTERS{.at_once = 20, .per_second = 2},
        ANSWERS{.at_once = 100, .per_second = 10};
    RemoteCall<Value> submit_mail{
        this, Call::SUBMIT_MAIL, FROM_PLAYERS, &NetworkMailService::_on_submitted, CHANNEL, LETTERS};
    RemoteCall<SendResult> receive_send_result{this, Call::RECEIVE_SEND_RESULT, FROM_HOST,
                                               &NetworkMailService::_on_send_result, CHANNEL};
    RemoteCall<Letter> receive_private_letter{this, Call::RECEIVE_PRIVATE_LETTER, FROM_HOST,
                                              &NetworkMailService::_on_letter, CHANNEL};
    RemoteCall<Action> submit_read{
        this, Call::SUBMIT_READ, FROM_PLAYERS, &NetworkMailService::_on_read, CHANNEL, ANSWERS};

    Collaborators _with;
    GiftHandover& _gifts;
    std::map<std::string, Kept> _letters; // written or received here, by their ids
    std::optional<SendRequest> _pending;
    std::map<std::string, Letter> _held; // on a host: everybody's
    std::map<int, std::deque<SendResult>> _results;
    int64_t _last_number = 0;
};
