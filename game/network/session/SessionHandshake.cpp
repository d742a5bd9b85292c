/*
 * Lets strangers into a host's game, and on the joining side checks the host before the client
 * proves himself. On a host, incoming calls merely store a stranger's word through _keep();
 * answer_next() then takes up one stranger per call and leads him from a signed challenge to a
 * proven fingerprint, a signed profile and at last _let_in(). Refusals go through _reject(), which
 * explains before it disconnects. On a client greet_host() begins, host_proven leaves the next
 * step to whoever calls prove_identity(), and accepted or failed reports the outcome.
 */
#include "game/network/session/SessionHandshake.h"

#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/session/RosterRelay.h"

using Identity = NetworkIdentityCrypto;
using Protocol = NetworkProtocol;

namespace {

// Host and client sign the same challenge fields. The two names keep their signatures apart, so
// that one made for the first doesn't pass for the second.
constexpr std::string_view SERVER_PROOF = "handshake_server_proof", CLIENT_PROOF = "handshake_client_proof";
// A challenge made at 5'000 msec can be answered up to and including 65'000.
constexpr int64_t CHALLENGE_MSEC = 60'000;
constexpr int ATTEMPT_BYTES = 16;
constexpr double REJECTION_DELAY = 0.15;
constexpr double SILENCE = 2; // seconds; players speak thirty times in one
constexpr size_t MOST_SESSION_ID_LENGTH = 96;
// Whoever comes and goes all the time waits at the door, and so does a crowd.
constexpr Budget OF_ONE{.at_once = 4, .per_second = 0.1}, OF_HOME{.at_once = 16, .per_second = 1};
constexpr size_t MOST_KNOWN = 1000;

bool is_signed_by(const std::string& public_pem, std::string_view domain, const List& fields,
                  const Bytes& signature) {
    return Identity::verify_fields(Identity::load_public_key(public_pem), domain, fields, signature);
}

} // namespace

void SessionHandshake::clear() {
    _strangers.clear();
    _arrivals.clear();
    _crowds.clear();
    _claims.clear();
    _attempt_id.clear();
    // greet_host() doesn't reset this. If it stayed, _on_server_proof() would take the next host
    // for proven already and ignore his proof.
    _server_proof.reset();
    _server_fingerprint.clear();
    _server_public_key.clear();
}

// ---- The host

void SessionHandshake::expect_peer(int peer_id) {
    if (!_session.is_host()) return;
    NetworkPeer& peer = *instance().network().peer();
    if (_session.state != NetworkSession::OPEN_HOST) return peer.disconnect_peer(peer_id);
    // A whole new Stranger is assigned, so nothing remains of an earlier visitor with the same id.
    _strangers[peer_id] = {instance().clock().seconds() + NetworkSession::AUTHENTICATION_TIMEOUT_SECONDS,
                           peer.home_of(peer_id)};
}

void SessionHandshake::forget_peer(int peer_id) { _strangers.erase(peer_id); }

void SessionHandshake::reject_late_peers() {
    // The ids are gathered first because _reject() erases from the map that this loop walks.
    std::vector<int> late;
    for (const auto& [peer_id, stranger] : _strangers)
        if (instance().clock().seconds() >= stranger.deadline) late.push_back(peer_id);
    for (const int peer_id : late) _reject(peer_id, Protocol::AUTHENTICATION_TIMEOUT);
}

bool SessionHandshake::_is_banned(const std::string& fingerprint) const {
    return _with.host_bans->is_banned(_with.host_identity->fingerprint, fingerprint);
}

void SessionHandshake::reject_banned_peers() {
    std::vector<int> banned;
    for (const auto& [peer_id, stranger] : _strangers)
        if (_is_banned(stranger.fingerprint)) banned.push_back(peer_id);
    for (const int peer_id : banned) _reject(peer_id, Protocol::BANNED);
}

// Gives 0 when nobody matches. Strangers aren't searched, so two of them with one identity both
// get past this until one is in; that is why _let_in() asks again.
int SessionHandshake::_find_player(const std::string& fingerprint) const {
    for (const int id : _session.get_authenticated_peer_ids())
        if (_session.get_peer_record(id)->identity_fingerprint == fingerprint) return id;
    return 0;
}

// A player last heard 1.9 seconds ago is still here, after 2.1 he seems gone. The host's own
// player never does.
bool SessionHandshake::_seems_gone(int peer_id) const {
    return peer_id != NetworkPeer::HOST && instance().network().peer()->seconds_silent(peer_id) > SILENCE;
}

// A friend never waits for strangers, nor does anybody for those who live where more have come from. Among
// equals the last to speak comes first, or all would have to wait for a crowd; but every second time the
// first word is answered, or a crowd that never stops coming would bury whoever lives where it does.
int SessionHandshake::_next(const std::function<bool(const Stranger&)>& is_waiting) const {
    // The smallest tuple wins: friends first, then fewer vain visits, then the word's number. Of
    // words 5 and 9, a newest-first turn compares -5 with -9 and takes 9; an oldest-first turn
    // takes 5. Somebody who only waits to be let in has no word, so his number stays negative and
    // he precedes his equals on either kind of turn, unless a newer word beats him on a
    // newest-first one.
    const auto turn = [this](const Stranger& stranger) {
        const int visits = instance().network().peer()->vain_visits_from(stranger.home);
        const bool is_oldest_first = stranger.word && _is_oldest_next;
        return std::tuple(!stranger.is_friend, visits, is_oldest_first ? stranger.spoke : -stranger.spoke);
    };
    int next = 0;
    for (const auto& [peer_id, stranger] : _strangers)
        if (is_waiting(stranger) && (next == 0 || turn(stranger) < turn(_strangers.at(next)))) next = peer_id;
    return next;
}

// Only one word is kept for each stranger: a second one that comes before the first is answered
// replaces it.
void SessionHandshake::_keep(int sender, const Word& word) {
    const auto found = _strangers.find(sender);
    if (found == _strangers.end()) return;
    Stranger& stranger = found->second;
    stranger.word = word;
    stranger.spoke = ++_words;
    if (stranger.is_friend || !stranger.fingerprint.empty()) return;
    // Whoever has met a friend can say that he is that friend. So this is believed only now and then.
    const std::string claim = word.data["fingerprint"].text_or("");
    // The claim is looked up before the budget is touched, so _claims gets entries only for
    // identities that count as friends, not for invented ones.
    if (!_is_friend(claim) || !_claims[claim].spend(OF_ONE, instance().clock().seconds())) return;
    stranger.is_friend = true;
    instance().network().peer()->forget_visits_from(stranger.home);
}

void SessionHandshake::answer_next() {
    const double now = instance().clock().seconds();
    _is_oldest_next = !_is_oldest_next;
    // A word goes before an arrival: whoever speaks again after sending his profile is answered
    // first. While waits_until lies ahead he is passed over, and others get their turn.
    const int sender = _next([&](const Stranger& stranger) {
        return stranger.word ? now >= stranger.waits_until : stranger.profile && _may_arrive(stranger);
    });
    if (sender == 0) return;
    Stranger& stranger = _strangers.at(sender);
    // _let_in() erases the map's entry, so it works on a copy.
    if (!stranger.word) return _let_in(sender, Stranger(stranger));
    // Taken out before the answer runs, because the answer may store a word again, as the wait for
    // a twin does, or erase the stranger by refusing him. The local copy keeps the data alive
    // through both.
    const Word word = *std::exchange(stranger.word, std::nullopt);
    (this->*word.answer)(sender, stranger, word.data);
}

// Somebody first seen at 999 is a friend in a game that the host joined at 1000; somebody first
// seen at 1000 is not. So nobody gains precedence by having visited this same game.
bool SessionHandshake::_is_friend(const std::string& fingerprint) const {
    const auto first_seen = _with.known_players->get_record(fingerprint)["first_seen_unix"].to_number();
    return first_seen && *first_seen < double(_session.get_peer_record(NetworkPeer::HOST)->joined_at_unix);
}

// Serves for yes and no alike: NONE makes it an acceptance, while SERVER_FULL, for example, gives
// accepted = false along with that code.
ServerHello SessionHandshake::_make_server_hello(int peer_id, Protocol::RejectionCode code) const {
    return {.accepted = code == Protocol::NONE,
            .rejection_code = code,
            .protocol_version = Protocol::PROTOCOL_VERSION,
            .session_id = _session.get_session_id(),
            .assigned_peer_id = peer_id,
            .server_display_name = std::string(Protocol::SERVER_NAME),
            .player_count = _session.get_player_count(),
            .max_players = _session.session_max_players,
            .capability_flags = Protocol::ids_of(Protocol::SERVER_CAPABILITIES)};
}

// Erases the peer's Stranger, so a reference to it is dead afterwards; the handlers therefore
// return at once.
void SessionHandshake::_reject(int peer_id, Protocol::RejectionCode code) {
    receive_server_hello.to(peer_id, to_value(_make_server_hello(peer_id, code)));
    forget_peer(peer_id);
    disconnect_later(peer_id);
}

void SessionHandshake::disconnect_later(int peer_id) {
    // Held weakly, so that a pending farewell doesn't keep the connection of an ended game alive.
    const std::weak_ptr<NetworkPeer> peer = instance().network().peer();
    later([this, peer_id, peer] {
        after(REJECTION_DELAY, [this, peer_id, peer] {
            // It may be another game by now, in which somebody else has this id.
            const std::shared_ptr<NetworkPeer> current = instance().network().peer();
            if (_session.is_host() && current == peer.lock()) current->disconnect_peer(peer_id);
        });
    });
}

void SessionHandshake::_on_identity_hello(int sender, Stranger& stranger, const Value& data) {
    if (!stranger.fingerprint.empty()) return; // or his profile could be another's
    const auto hello = Entries<IdentityHello>::read(data);
    if (!hello || hello->protocol_version != Protocol::PROTOCOL_VERSION)
        return _reject(sender, Protocol::PROTOCOL_MISMATCH);
    // The fingerprint is worked out from the key and only compared with the one sent, so nobody
    // can go by a fingerprint that isn't his key's.
    const std::string key = Identity::normalize_public_pem(hello->public_key);
    const std::string fingerprint = Identity::fingerprint_public_pem(key);
    if (hello->fingerprint != fingerprint || !Identity::load_public_key(key))
        return _reject(sender, Protocol::INVALID_IDENTITY_PROOF);
    // Say the old connection fell silent at 99.5 and this hello is answered at 100. The twin still
    // seems present, so the hello is put back until 102; by then the silence is 2.5 seconds and
    // the newcomer may go on. A twin who is still speaking at the second look gets him refused.
    if (const int twin = _find_player(fingerprint); twin && !_seems_gone(twin)) {
        if (stranger.waits_until > 0) return _reject(sender, Protocol::DUPLICATE_IDENTITY);
        // He may have crashed and be back at once, which only shows in a moment.
        stranger.waits_until = instance().clock().seconds() + SILENCE;
        stranger.word = {&Self::_on_identity_hello, data};
        return;
    }

    const HostIdentityStore& host = *_with.host_identity;
    ServerIdentityProof proof{.peer_id = sender,
                              .attempt_id = hello->attempt_id,
                              .client_nonce = hello->client_nonce,
                              .client_fingerprint = fingerprint,
                              .client_public_key = key,
                              .server_nonce = Identity::secure_id(NONCE_BYTES),
                              .server_fingerprint = host.fingerprint,
                              .session_id = _session.get_session_id(),
                              .generation = _session.get_operation_generation(),
                              .expires_at_msec = instance().clock().msec() + CHALLENGE_MSEC,
                              .server_public_key = host.public_pem};
    // Signed once the fields are filled in, and sent before the move below empties proof. Another
    // hello before the client's proof comes through here again and replaces the challenge.
    proof.server_signature = host.sign(SERVER_PROOF, proof.signed_fields());
    receive_server_identity_proof.to(sender, proof);
    stranger.challenge = std::move(proof);
}

void SessionHandshake::_on_client_proof(int sender, Stranger& stranger, const Value& data) {
    // Taking the challenge out makes it good for one try: a second proof finds none and is
    // refused.
    const auto challenge = std::exchange(stranger.challenge, {});
    const auto proof = Entries<ClientIdentityProof>::read(data);
    // The first two tests guard the dereferences after them. The signature is checked against the
    // fields and key that the host has kept, not against anything sent along with it, and comes
    // last because it takes the most time.
    const bool is_proven = challenge && proof && proof->attempt_id == challenge->attempt_id &&
                           proof->session_id == _session.get_session_id() &&
                           proof->client_fingerprint == challenge->client_fingerprint &&
                           instance().clock().msec() <= challenge->expires_at_msec &&
                           is_signed_by(challenge->client_public_key, CLIENT_PROOF,
                                        challenge->signed_fields(), proof->client_signature);
    if (!is_proven) return _reject(sender, Protocol::INVALID_IDENTITY_PROOF);
    stranger.fingerprint = challenge->client_fingerprint;
    stranger.public_key = challenge->client_public_key;
    // Replaces what _keep() may have believed on a mere claim.
    stranger.is_friend = _is_friend(stranger.fingerprint);
    if (_is_banned(stranger.fingerprint)) return _reject(sender, Protocol::BANNED);
    // He has crashed and is back, sooner than his old connection is given up.
    if (const int twin = _find_player(stranger.fingerprint); twin && _seems_gone(twin))
        instance().network().peer()->disconnect_peer(twin);
    request_client_profile.to(sender);
}

void SessionHandshake::_on_client_hello(int sender, Stranger& stranger, const Value& data) {
    const auto hello = Entries<ClientHello>::read(data);
    if (!hello) return _reject(sender, Protocol::MALFORMED_HANDSHAKE);
    if (!Protocol::FISH_QUALITY_CAPABILITY.is_in(hello->capability_flags))
        return _reject(sender, Protocol::UNSUPPORTED_CLIENT);
    // Keeps the rule that whoever has a profile also has a proven fingerprint and key, on which
    // _may_arrive() and _let_in() rely.
    if (stranger.fingerprint.empty() || hello->identity_fingerprint != stranger.fingerprint ||
        !hello->is_signed_by(stranger.public_key))
        return _reject(sender, Protocol::INVALID_IDENTITY_PROOF);
    // He isn't let in yet, for a budget may hold him back; answer_next() finds him by this profile
    // in a later call.
    stranger.profile = hello;
}

void SessionHandshake::_let_in(int peer_id, const Stranger& stranger) {
    // Time may have passed since his proof, so the game's state, a twin and the free places are
    // looked at anew. The refusals all come before the purses are charged and cost no arrival.
    if (!_session.is_open_host()) return _reject(peer_id, Protocol::SERVER_SHUTTING_DOWN);
    if (_find_player(stranger.fingerprint)) return _reject(peer_id, Protocol::DUPLICATE_IDENTITY);
    if (_session.get_player_count() >= _session.session_max_players)
        return _reject(peer_id, Protocol::SERVER_FULL);
    if (!NetworkProfilePreferences::is_valid_display_name(stranger.profile->display_name))
        return _reject(peer_id, Protocol::MALFORMED_HANDSHAKE);
    if (!_roster.add(peer_id, *stranger.profile, stranger.public_key))
        return _reject(peer_id, Protocol::MALFORMED_HANDSHAKE);
    const double now = instance().clock().seconds();
    _arrivals[stranger.fingerprint].spend(OF_ONE, now);
    _crowds[stranger.home].spend(OF_HOME, now);
    forget_peer(peer_id);
    instance().network().admit(peer_id);
    receive_server_hello.to(peer_id, to_value(_make_server_hello(peer_id, Protocol::NONE)));
    _roster.introduce(peer_id);
}

// Only asks; _let_in() does the spending, because _next() may ask about many strangers and picks
// one. A friend isn't held up by his home's budget, though his arrival is charged to it.
bool SessionHandshake::_may_arrive(const Stranger& stranger) {
    const double now = instance().clock().seconds();
    // Asking about an identity already makes an entry for it, so the maps need a bound: at 1001
    // identities both are emptied.
    if (_arrivals.size() > MOST_KNOWN) _arrivals.clear(), _crowds.clear(); // nearly all have left long ago
    return _arrivals[stranger.fingerprint].can_spend(OF_ONE, now) &&
           (stranger.is_friend || _crowds[stranger.home].can_spend(OF_HOME, now));
}

// ---- The client

void SessionHandshake::greet_host() {
    const PlayerIdentityStore& player = *_with.player_identity;
    // Both values are new for each greeting and the host must return them, which ties his proof to
    // this attempt and not to an earlier one.
    _client_nonce = Identity::secure_id(NONCE_BYTES);
    _attempt_id = Identity::secure_id(ATTEMPT_BYTES);
    submit_identity_hello.ask_host(to_value(IdentityHello{.public_key = player.public_pem,
                                                          .fingerprint = player.fingerprint,
                                                          .client_nonce = _client_nonce,
                                                          .attempt_id = _attempt_id}));
}

void SessionHandshake::_on_server_proof(int, const ServerIdentityProof& proof) {
    if (_session.state != NetworkSession::AUTHENTICATING || _is_host_proven()) return;
    if (proof.attempt_id != _attempt_id || proof.client_nonce != _client_nonce)
        return failed.emit("The server identity proof did not match this connection.");
    const std::string key = Identity::normalize_public_pem(proof.server_public_key);
    const std::string fingerprint = Identity::fingerprint_public_pem(key);
    // This shows that the host owns the key he sent, not that it is the key the player expects.
    // That question is left to whoever listens to host_proven.
    if (proof.server_fingerprint != fingerprint ||
        !is_signed_by(key, SERVER_PROOF, proof.signed_fields(), proof.server_signature))
        return failed.emit("The server identity proof was invalid.");
    // Stored before the signal, since a listener may call prove_identity() straight away, which
    // reads it.
    _server_proof = proof;
    _server_fingerprint = fingerprint;
    _server_public_key = key;
    host_proven.emit();
}

// Needs a proven host, so it belongs between host_proven and the next clear().
void SessionHandshake::prove_identity() {
    submit_client_identity_proof.ask_host(to_value(ClientIdentityProof{
        .attempt_id = _server_proof->attempt_id,
        .session_id = _server_proof->session_id,
        .client_fingerprint = _session.get_local_identity_fingerprint(),
        .client_signature = _session.sign_local_action(CLIENT_PROOF, _server_proof->signed_fields())}));
}

void SessionHandshake::_on_profile_requested(int) {
    if (_session.state != NetworkSession::AUTHENTICATING || !_is_host_proven()) return;
    if (_client_nonce.empty()) return; // once: a signature takes time
    // The exchange empties the member, which is how a repeated request stops at the check above.
    submit_client_hello.ask_host(to_value(make_hello(std::exchange(_client_nonce, {}))));
}

ClientHello SessionHandshake::make_hello(const std::string& nonce) const {
    ClientHello hello{.local_profile_id = _with.profile->profile_id,
                      .display_name = _with.profile->display_name,
                      .client_nonce = nonce,
                      .cosmetic_snapshot = _session.get_local_appearance_snapshot(),
                      .identity_fingerprint = _with.player_identity->fingerprint};
    // Comes last, because signed_fields() reads what was filled in above.
    hello.identity_signature = _with.player_identity->sign(ClientHello::SIGNED_AS, hello.signed_fields());
    return hello;
}

void SessionHandshake::_on_server_hello(int, const Value& data) {
    if (_session.state != NetworkSession::AUTHENTICATING) return;
    ServerHello hello;
    Entries<ServerHello>::read_into(hello, data); // what else is unsound in it doesn't matter
    // A session id of 96 characters still passes, one of 97 doesn't.
    if (!hello.accepted || !hello.protocol_version || !hello.rejection_code ||
        Text::length(hello.session_id) > MOST_SESSION_ID_LENGTH)
        return failed.emit("The server sent an invalid handshake response.");
    // A refusal counts even from a host who hasn't proven himself, since it may come before his
    // proof, as a protocol mismatch does. It is told before the versions are compared, so the
    // player reads the host's own reason.
    if (!*hello.accepted) return failed.emit(Protocol::rejection(*hello.rejection_code));
    if (hello.protocol_version != Protocol::PROTOCOL_VERSION)
        return failed.emit(Protocol::rejection(Protocol::PROTOCOL_MISMATCH));
    if (!Protocol::FISH_QUALITY_CAPABILITY.is_in(hello.capability_flags))
        return failed.emit("This server does not support fish quality data.");
    if (!_is_host_proven()) return failed.emit("The server sent an invalid handshake response.");
    accepted.emit(hello);
}
