#pragma once

#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/session/NetworkSession.h"

// How a player comes into somebody's game:
//
//     client                                        host
//     submit_identity_hello           ->            knows the key, makes a challenge
//     checks the host, asks the player   <-         receive_server_identity_proof
//     submit_client_identity_proof    ->            believes the player, looks for a ban
//                                        <-         request_client_profile
//     submit_client_hello             ->            lets him in, or not
//     has joined                         <-         receive_server_hello, receive_spawn_list
class SessionHandshake : public Node {
public:
    static constexpr int NONCE_BYTES = 32;

    SessionHandshake(NetworkSession& session, const NetworkSession::Collaborators& with, RosterRelay& roster)
        : _session(session), _with(with), _roster(roster) {}

    // ---- On a host

    // From now on this stranger has a minute to prove himself.
    void expect_peer(int peer_id);
    void forget_peer(int peer_id);
    void reject_late_peers();
    // Whoever has just been banned may be standing at the door a second time.
    void reject_banned_peers();
    // One of them a frame: signatures take time, and a newcomer costs everybody something.
    void answer_next();
    // Lets somebody still learn why, then ends his connection.
    void disconnect_later(int peer_id);

    // ---- On a client

    void greet_host();
    Signal<> host_proven; // who he says he is; prove_identity() goes on from there
    void prove_identity();
    Signal<const ServerHello&> accepted;
    Signal<const ConnectionFailure&> failed;
    const std::string& server_fingerprint() const { return _server_fingerprint; }
    const std::string& server_public_key() const { return _server_public_key; }

    void clear();

    // How this machine's player introduces himself: his name and look, signed.
    ClientHello make_hello(const std::string& nonce) const;

private:
    using Self = SessionHandshake;
    struct Stranger;
    struct Word { // of his, which waits for an answer
        void (SessionHandshake::*answer)(int sender, Stranger& stranger, const Value& data);
        Value data;
    };
    struct Stranger {
        double deadline;
        uint64_t home;
        bool is_friend = false; // or says so: somebody who was here before this game began
        std::optional<Word> word{};
        int64_t spoke = 0;      // the number of his last word
        double waits_until = 0; // it shows whether he is here twice
        std::optional<ServerIdentityProof> challenge{};
        std::string fingerprint{}, public_key{}; // once they are proven
        std::optional<ClientHello> profile{};    // now he only waits to be let in
    };

    // The one who comes first of all to whom this applies; 0 when there is none.
    int _next(const std::function<bool(const Stranger&)>& is_waiting) const;
    template <auto ANSWER>
    void _keep(int sender, const Value& data) {
        _keep(sender, {ANSWER, data});
    }
    void _keep(int sender, const Word& word);
    bool _is_friend(const std::string& fingerprint) const;
    bool _is_banned(const std::string& fingerprint) const;
    void _reject(int peer_id, NetworkProtocol::RejectionCode code);
    int _find_player(const std::string& fingerprint) const;
    bool _seems_gone(int peer_id) const;
    bool _may_arrive(const Stranger& stranger);
    void _let_in(int peer_id, const Stranger& stranger);
    ServerHello _make_server_hello(int peer_id, NetworkProtocol::RejectionCode code) const;
    // Whoever skips his proof, or the player's decision about it, learns nothing and is not joined.
    bool _is_host_proven() const { return _server_proof.has_value(); }

    void _on_identity_hello(int sender, Stranger& stranger, const Value& data);
    void _on_server_proof(int sender, const ServerIdentityProof& proof);
    void _on_client_proof(int sender, Stranger& stranger, const Value& data);
    void _on_profile_requested(int sender);
    void _on_client_hello(int sender, Stranger& stranger, const Value& data);
    void _on_server_hello(int sender, const Value& data);

    // What must be refused when it is unsound comes as it is.
    static constexpr Budget ONCE{.at_once = 3, .per_second = 0.1};
    RemoteCall<Value> submit_identity_hello{
        this, Call::SUBMIT_IDENTITY_HELLO, FROM_STRANGERS, &Self::_keep<&Self::_on_identity_hello>, {}, ONCE};
    RemoteCall<ServerIdentityProof> receive_server_identity_proof{
        this, Call::RECEIVE_SERVER_IDENTITY_PROOF, FROM_NEW_HOST, &SessionHandshake::_on_server_proof};
    RemoteCall<Value> submit_client_identity_proof{
        this, Call::SUBMIT_CLIENT_IDENTITY_PROOF, FROM_STRANGERS, &Self::_keep<&Self::_on_client_proof>, {},
        ONCE};
    RemoteCall<> request_client_profile{this, Call::REQUEST_CLIENT_PROFILE, FROM_NEW_HOST,
                                        &SessionHandshake::_on_profile_requested};
    RemoteCall<Value> submit_client_hello{
        this, Call::SUBMIT_CLIENT_HELLO, FROM_STRANGERS, &Self::_keep<&Self::_on_client_hello>, {}, ONCE};
    RemoteCall<Value> receive_server_hello{this, Call::RECEIVE_SERVER_HELLO, FROM_NEW_HOST,
                                           &SessionHandshake::_on_server_hello};

    NetworkSession& _session;
    const NetworkSession::Collaborators& _with;
    RosterRelay& _roster;
    std::map<int, Stranger> _strangers;               // connected to a host and not yet let in
    int64_t _words = 0;                               // of theirs
    bool _is_oldest_next = false;                     // to be answered
    std::map<std::string, Purse> _arrivals;           // in this game, by identity
    std::map<uint64_t, Purse> _crowds;                // the same by home
    std::map<std::string, Purse> _claims;             // to be a friend, by identity
    std::string _attempt_id, _client_nonce;           // what this client said first
    std::optional<ServerIdentityProof> _server_proof; // checked, and waiting for the player's decision
    std::string _server_fingerprint, _server_public_key;
};
