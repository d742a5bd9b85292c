/*
 * Plays the other side of the handshake for tests, as a guest or a host who speaks the real calls
 * and signs them, but can be told to misbehave. listen() takes in what has arrived, notes it in
 * heard and hands it to hear(), which answers with the next step. The guest sends hello, proof and
 * profile until a server hello brings his answer; the host sends his proof, asks for the profile
 * and ends with a welcome and a spawn list. Tests can alter a record through before_signing and
 * after_signing.
 */
#include "tests/network/FalsePlayers.h"

#include "game/network/identity/NetworkIdentityCrypto.h"
#include "tests/network/TestIdentities.h"

namespace {

using Protocol = NetworkProtocol;

const std::string NONCE(64, '5'), ATTEMPT(32, 'a'), SESSION = "a session";

// That of an alias is short, and so made at once.
const std::optional<PrivateKey>& key_of(size_t identity, int alias) {
    // Keys are kept until the program ends, so an alias signs with the same key each time although
    // it is made anew in each run. Alias 0 is the identity's own key. A std::map leaves its
    // elements in place, so the reference returned stays good when others are added.
    static std::map<std::pair<size_t, int>, std::optional<PrivateKey>> keys;
    std::optional<PrivateKey>& key = keys[{identity, alias}];
    if (!key)
        key = alias ? PrivateKey::make(512) : PrivateKey::from_pem(TestIdentities::private_pem(identity));
    return key;
}

Bytes sign(size_t identity, int alias, std::string_view domain, const List& fields) {
    return NetworkIdentityCrypto::sign_fields(key_of(identity, alias), domain, fields);
}

// What an honest player would sign of it, however unsound the rest is.
template <class Record>
List signed_fields(const Value& data) {
    Record record;
    // The record itself decides which fields are signed and in what order, so nothing here has to
    // repeat that list.
    Entries<Record>::read_into(record, data);
    return record.signed_fields();
}

std::string public_key(size_t identity, int alias) { return key_of(identity, alias)->public_key().to_pem(); }

Dictionary profile(size_t identity, const std::string& name, int alias, const Dictionary& look = {}) {
    // The profile id comes from the identity alone, the fingerprint from identity and alias.
    // Another alias is thus the same profile with another key.
    return Entries<ClientHello>::write(
        {.local_profile_id = format("profile %zu", identity),
         .display_name = name,
         .client_nonce = NONCE,
         .cosmetic_snapshot = look,
         .identity_fingerprint = NetworkIdentityCrypto::fingerprint_public_pem(public_key(identity, alias))});
}

} // namespace

void FalsePlayer::say(int to, Call call, const List& words, const Channel& channel) {
    // The call goes first, in two bytes with the low one in front, and listen() puts them together
    // again. Call 300 would be sent as 44 and 1, and read as 44 + 1 * 256.
    Bytes message{uint8_t(call), uint8_t(int(call) >> 8)};
    _codec.write(words, message);
    constexpr size_t LONGEST = 60'000; // a longer one ends the connection
    // A message of 60,000 bytes or more is dropped without a word, and the connection stays.
    if (message.size() < LONGEST) _peer->send(to, channel, message);
}

// The order gives the two hooks their meaning: before_signing changes the record before its fields
// are signed, after_signing can spoil signed fields or the signature itself. What is signed is up
// to fields, which may ignore the record, as it does in the guest's proof.
void FalsePlayer::say_signed(int to, Call call, Dictionary record, std::string_view domain,
                             std::string_view signature, const std::function<List(const Value&)>& fields) {
    if (before_signing) before_signing(call, record);
    record.set(signature, sign(identity, alias, domain, fields(record)));
    if (after_signing) after_signing(call, record);
    say(to, call, {record});
}

void FalsePlayer::listen() {
    // A pointer of its own keeps the peer alive through the loop, even if an answer makes the
    // player let go of _peer.
    const std::shared_ptr<NetworkPeer> peer = _peer;
    if (!peer) return;
    peer->receive();
    while (const std::optional<NetworkPeer::Event> event = peer->next_event()) {
        if (event->kind == NetworkPeer::Event::CONNECTED) meet(event->peer);
        if (event->kind != NetworkPeer::Event::MESSAGE) continue;
        // Skips the two bytes of the call, so a message has to have at least these. Of the words
        // only the first is kept, or an empty Value if there are none.
        const std::optional<Value> words = _codec.read(std::span(event->data).subspan(2));
        ASSERT_TRUE(words && words->to_list());
        const List& list = *words->to_list();
        heard.emplace_back(Call(event->data[0] | event->data[1] << 8), list.empty() ? Value() : list.front());
        // hear() gets a copy of the word, which stays good if heard grows or is cleared meanwhile.
        hear(event->peer, heard.back().first, Value(heard.back().second));
    }
}

// Gives the code from the server hello, or -1 if none came in time. What the last visit left is
// cleared first, so the same guest can call again. listen() runs inside the condition, so he keeps
// answering while the games go on.
int64_t FalseGuest::visit(TestGames& games, const NetworkSession& host, double patience) {
    _answer.reset();
    heard.clear();
    _look = host.looks().default_snapshot();
    _peer = NetworkPeer::connect(games.stack(), "127.0.0.1", way_to(host.get_host_port()));
    games.run_until(
        [&] {
            listen();
            return _answer.has_value();
        },
        patience);
    return _answer.value_or(-1);
}

// This hello carries no signature, so only after_signing gets to change it.
void FalseGuest::meet(int host) {
    const std::string key = public_key(identity, alias);
    Dictionary hello =
        Entries<IdentityHello>::write({.public_key = key,
                                       .fingerprint = NetworkIdentityCrypto::fingerprint_public_pem(key),
                                       .client_nonce = NONCE,
                                       .attempt_id = ATTEMPT});
    if (after_signing) after_signing(Call::SUBMIT_IDENTITY_HELLO, hello);
    say(host, Call::SUBMIT_IDENTITY_HELLO, {hello});
}

void FalseGuest::hear(int host, Call call, const Value& word) {
    // Noted before says_only_hello is looked at, so that a guest who falls silent still learns his
    // answer.
    if (call == Call::RECEIVE_SERVER_HELLO) _answer = word["rejection_code"].to_integer();
    if (says_only_hello) return;
    // The record returns three ids, but the signature covers the fields of the server's whole
    // proof, read from word. A change that before_signing makes to the record therefore doesn't
    // alter what is signed.
    if (call == Call::RECEIVE_SERVER_IDENTITY_PROOF)
        say_signed(host, Call::SUBMIT_CLIENT_IDENTITY_PROOF,
                   {{"attempt_id", word["attempt_id"]},
                    {"session_id", word["session_id"]},
                    {"client_fingerprint", word["client_fingerprint"]}},
                   "handshake_client_proof", "client_signature",
                   [&](const Value&) { return signed_fields<ServerIdentityProof>(word); });
    else if (call == Call::REQUEST_CLIENT_PROFILE && !waits_at_the_door)
        come_in();
}

// With waits_at_the_door set, hear() doesn't call this, and the profile is held back until
// somebody else does.
void FalseGuest::come_in() {
    say_signed(NetworkPeer::HOST, Call::SUBMIT_CLIENT_HELLO, profile(identity, "Guest", alias, _look),
               "handshake_client_profile", "identity_signature", signed_fields<ClientHello>);
}

FalseHost::FalseHost(TestGames& games, size_t identity) : FalsePlayer(identity) {
    _peer = NetworkPeer::host(games.stack(), 0, 8, "127.0.0.1");
}

void FalseHost::hear(int peer, Call call, const Value& word) {
    // With skips_proof the host asks for the profile at once and then acts as if it had come, so
    // the welcome goes out unasked. If the guest does send his profile, he is welcomed a second
    // time. With asks_often, below, the request goes out 300 times instead of once.
    if (call == Call::SUBMIT_IDENTITY_HELLO && skips_proof) {
        say(peer, Call::REQUEST_CLIENT_PROFILE, {});
        hear(peer, Call::SUBMIT_CLIENT_HELLO, {});
    } else if (call == Call::SUBMIT_IDENTITY_HELLO)
        say_signed(peer, Call::RECEIVE_SERVER_IDENTITY_PROOF,
                   {{"peer_id", peer},
                    {"attempt_id", word["attempt_id"]},
                    {"client_nonce", word["client_nonce"]},
                    {"client_fingerprint", word["fingerprint"]},
                    {"client_public_key", word["public_key"]},
                    {"server_nonce", NONCE},
                    {"server_fingerprint", TestIdentities::fingerprint(identity)},
                    {"session_id", SESSION},
                    {"generation", 1},
                    {"expires_at_msec", 60000},
                    {"server_public_key", TestIdentities::public_pem(identity)}},
                   "handshake_server_proof", "server_signature", signed_fields<ServerIdentityProof>);
    else if (call == Call::SUBMIT_CLIENT_IDENTITY_PROOF)
        for (int i = 0; i < (asks_often ? 300 : 1); ++i) say(peer, Call::REQUEST_CLIENT_PROFILE, {});
    else if (call == Call::SUBMIT_CLIENT_HELLO) {
        // The profile is accepted without a look at it, and guest holds whoever was welcomed last.
        guest = peer;
        Dictionary hello = Entries<ServerHello>::write(
            {.accepted = true,
             .rejection_code = Protocol::NONE,
             .protocol_version = Protocol::PROTOCOL_VERSION,
             .session_id = SESSION,
             .capability_flags = Protocol::ids_of(Protocol::SERVER_CAPABILITIES)});
        if (after_signing) after_signing(Call::RECEIVE_SERVER_HELLO, hello);
        say(peer, Call::RECEIVE_SERVER_HELLO, {hello});
        say(peer, Call::RECEIVE_SPAWN_LIST, {Value(spawn_list)});
    }
}

// Describes a player as a host would announce him to others, with his own signature over his
// profile and the key and nonce to check it by. The peer id isn't in the signed hello, so the
// signature doesn't vouch for it. It also sets the place: peer 3 stands at 3, 0, 0.
Dictionary FalseHost::spawn_entry(size_t identity, int peer_id, const std::string& name, int alias) {
    const Dictionary hello = profile(identity, name, alias);
    return {{"peer_id", peer_id},
            {"profile_id", hello["local_profile_id"]},
            {"display_name", name},
            {"position", List{double(peer_id), 0.0, 0.0}},
            {"yaw", 0.5},
            {"appearance", Dictionary()},
            {"identity_fingerprint", hello["identity_fingerprint"]},
            {"identity_public_key", public_key(identity, alias)},
            {"profile_authorization", Dictionary{{"domain", "handshake_client_profile"},
                                                 {"signature", sign(identity, alias, ClientHello::SIGNED_AS,
                                                                    signed_fields<ClientHello>(hello))},
                                                 {"client_nonce", NONCE}}},
            {"capability_flags", List{"jobs_v1"}}};
}
