#pragma once

#include <map>

#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/mail/NetworkMailProtocol.h"

class NetworkMailService;

// Hands over what lies in a letter. Each player's things are in his own save, so the host leads them through
// three steps, and each signs what he did:
//
//     recipient: there is room      sender: it has left      recipient: it has arrived
//
// What becomes of a gift follows from the state of its letter. As long as that is open the sender's game
// holds it back; when it ends in any way but ACCEPTED he has it again. What has arrived can be recalled until
// then, so the recipient's game holds it back as well. If the sender's game ends first, he takes it back by
// himself: when a game crashes or is cut off just then, both may have it, but never nobody. Whoever only
// leaves waits for the outcome.
class GiftHandover : public Node {
public:
    explicit GiftHandover(NetworkMailService& mail) : _mail(mail) {}

    // ---- For the player of this machine

    void accept(const NetworkMailProtocol::Letter& letter);
    void decline(const NetworkMailProtocol::Letter& letter);
    // The host has said something new of a letter.
    void follow(NetworkMailProtocol::State before, const NetworkMailProtocol::Letter& letter);
    // The game is over.
    void end();
    bool is_under_way() const;

    // ---- On a host

    void end_with(int peer);

private:
    using Letter = NetworkMailProtocol::Letter;
    enum Step : int { PREPARED, REMOVED, AWARDED };
    enum Fate { WANTED, COMING, TAKEN, REFUSED };
    struct Acknowledgement {
        std::string transfer_id;
        Step step = PREPARED;
        bool is_applied = false;
        Bytes signature;

        static void describe(Entries<Acknowledgement>& entries);
    };
    struct Transfer {
        Letter letter; // as it was accepted
        Step awaited = PREPARED;
    };

    // Nothing unless this player has such a letter: what is done with a gift never rests on the host's word
    // alone.
    std::optional<Letter> _find(const std::string& transfer_id, bool is_sent) const;
    std::string _find_obstacle(const LetterGift& gift) const;
    bool _is_cooler_full() const;
    bool _has_room(const LetterGift& gift) const;
    bool _take(const LetterGift& gift) const;
    bool _give_up(const LetterGift& gift) const;
    void _on_prepare(int sender, const std::string& transfer_id);
    void _on_commit(int sender, const std::string& transfer_id);
    void _on_award(int sender, const std::string& transfer_id);
    void _on_taken(const Letter& letter, bool is_saved);
    void _end(NetworkMailProtocol::State before, const Letter& letter, bool is_sent);
    void _acknowledge(const Letter& letter, Step step, bool is_applied);

    void _on_accepted(int sender, const NetworkMailProtocol::Action& action);
    void _on_declined(int sender, const NetworkMailProtocol::Action& action);
    void _on_acknowledged(int sender, const Acknowledgement& done);
    void _finish(const std::string& transfer_id, NetworkMailProtocol::State state);
    List _fields(const Letter& letter, Step step, bool is_applied) const;

    static constexpr Channel CHANNEL = NetworkProtocol::MAIL_RELIABLE_CHANNEL;
    static constexpr Budget ANSWERS{.at_once = 60, .per_second = 10};
    RemoteCall<NetworkMailProtocol::Action> submit_accept{
        this, Call::SUBMIT_ACCEPT, FROM_PLAYERS, &GiftHandover::_on_accepted, CHANNEL, ANSWERS};
    RemoteCall<NetworkMailProtocol::Action> submit_decline{
        this, Call::SUBMIT_DECLINE, FROM_PLAYERS, &GiftHandover::_on_declined, CHANNEL, ANSWERS};
    RemoteCall<std::string> prepare_recipient{this, Call::PREPARE_RECIPIENT, FROM_HOST,
                                              &GiftHandover::_on_prepare, CHANNEL};
    RemoteCall<std::string> commit_sender{this, Call::COMMIT_SENDER, FROM_HOST, &GiftHandover::_on_commit,
                                          CHANNEL};
    RemoteCall<std::string> award_recipient{this, Call::AWARD_RECIPIENT, FROM_HOST, &GiftHandover::_on_award,
                                            CHANNEL};
    RemoteCall<Acknowledgement> acknowledge_transfer_phase{this,         Call::ACKNOWLEDGE_TRANSFER_PHASE,
                                                           FROM_PLAYERS, &GiftHandover::_on_acknowledged,
                                                           CHANNEL,      ANSWERS};

    NetworkMailService& _mail;
    // What became of the gifts that this player has accepted, by the requests that brought them. They are
    // kept beyond the game: whatever a host brings again, none is taken or given up twice.
    std::map<std::string, Fate> _fates;
    std::map<std::string, Transfer> _transfers; // on a host
    double _last_end = -1;                      // of one of them, in seconds of the clock
};
