/*
 * Leads one session at a time through its states, as host or as client, and answers the rest of
 * the game's questions about peers, routes and signatures. Events of the network and signals of
 * the handshake arrive here, change the state through _set_state and go on as signals. Hosting
 * runs from a search for a port to a private game that can be opened; joining runs through
 * authentication and, unless the host's identity matches the stored one, a question to the player.
 * Movement, roster and handshake are child nodes that share _with and _roster. The collaborators
 * must be set before anything is hosted or joined, and listeners may change the state in the
 * middle of a method.
 */
#include "game/network/session/NetworkSession.h"

#include "engine/core/Fields.h"
#include "engine/crypto/Crypto.h"
#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/session/EndpointParser.h"
#include "game/network/session/MovementRelay.h"
#include "game/network/session/RosterRelay.h"
#include "game/network/session/SessionHandshake.h"

namespace {

constexpr size_t MOST_MODERATION_LENGTH = 120, MOST_SERVER_NAME_LENGTH = 80;

const char* name_of(NetworkSession::State state) {
    // The state is the index, so a new state needs its name at the same place as in the enum.
    constexpr const char* NAMES[] = {
        "INACTIVE",       "STARTING_PRIVATE_HOST",     "PRIVATE_HOST",  "OPEN_HOST",     "CONNECTING",
        "AUTHENTICATING", "VERIFYING_SERVER_IDENTITY", "JOINED_CLIENT", "DISCONNECTING", "CONNECTION_FAILED",
        "SERVER_LOST"};
    return NAMES[state];
}

bool may_follow(NetworkSession::State from, NetworkSession::State to) {
    using S = NetworkSession;
    // Staying is allowed, so that a state can be told again with a new message, as set_host_open
    // does when nothing changes.
    if (from == to) return true;
    const auto is_one_of = [&](std::initializer_list<S::State> states) {
        return std::ranges::find(states, to) != states.end();
    };
    switch (from) {
    case S::INACTIVE:
        // An address or port that can't be used fails before anything was started, hence the
        // direct way to CONNECTION_FAILED.
        return is_one_of({S::STARTING_PRIVATE_HOST, S::CONNECTING, S::CONNECTION_FAILED});
    case S::STARTING_PRIVATE_HOST:
        return is_one_of({S::PRIVATE_HOST, S::CONNECTION_FAILED, S::DISCONNECTING});
    case S::PRIVATE_HOST:
        return is_one_of({S::OPEN_HOST, S::DISCONNECTING});
    case S::OPEN_HOST:
        return is_one_of({S::PRIVATE_HOST, S::DISCONNECTING});
    case S::CONNECTING:
        return is_one_of({S::AUTHENTICATING, S::CONNECTION_FAILED, S::DISCONNECTING, S::INACTIVE});
    case S::AUTHENTICATING:
        return is_one_of({S::VERIFYING_SERVER_IDENTITY, S::JOINED_CLIENT, S::CONNECTION_FAILED,
                          S::DISCONNECTING, S::INACTIVE});
    case S::VERIFYING_SERVER_IDENTITY:
        // The player's consent leads back to AUTHENTICATING and not straight to JOINED_CLIENT,
        // because this side has yet to prove its own identity.
        return is_one_of({S::AUTHENTICATING, S::CONNECTION_FAILED, S::DISCONNECTING, S::INACTIVE});
    case S::JOINED_CLIENT:
        // Once in the game, a broken connection is SERVER_LOST and no longer a failed attempt.
        return is_one_of({S::DISCONNECTING, S::SERVER_LOST});
    case S::DISCONNECTING:
        return is_one_of({S::INACTIVE, S::CONNECTING});
    case S::CONNECTION_FAILED:
    case S::SERVER_LOST:
        return is_one_of({S::INACTIVE, S::CONNECTING, S::DISCONNECTING});
    }
    return false;
}

} // namespace

// The children hold references to _with and _roster. That is why on_enter and setup assign to
// these members in place, and what they fill in reaches the children too. Each child is made after
// those it is given.
NetworkSession::NetworkSession()
    : _movement(add_new<MovementRelay>("Movement", *this, _with)),
      _roster_relay(add_new<RosterRelay>("Roster", *this, _with, _roster, _movement)),
      _handshake(add_new<SessionHandshake>("Handshake", *this, _with, _roster_relay)) {
    set_frame_enabled(true);
}

NetworkSession::~NetworkSession() = default;

void NetworkSession::describe(Fields& fields) {
    fields.add("first_host_port", &NetworkSession::first_host_port);
    fields.add("session_max_players", &NetworkSession::session_max_players);
    fields.add("transport_max_clients", &NetworkSession::transport_max_clients);
}

void NetworkSession::on_enter() {
    // The players are limited first because the next line builds on the result. The host needs no
    // connection to himself, so 8 players need room for at least 7 clients.
    session_max_players = std::clamp(session_max_players, 2, MOST_PLAYERS);
    transport_max_clients = std::clamp(transport_max_clients, session_max_players - 1, 256);
    _looks = instance().content().get<CharacterCustomizationCatalog>(CharacterCustomizationCatalog::PATH);
    _roster = PeerRegistry(_looks);
    _local_appearance = _looks->default_snapshot();

    Network& network = instance().network();
    network.set_known_keys(NetworkProtocol::known_keys());
    network.peer_connected.connect(&_handshake, &SessionHandshake::expect_peer);
    network.peer_disconnected.connect(this, &NetworkSession::_on_peer_disconnected);
    network.host_connected.connect(this, &NetworkSession::_on_connected);
    network.connection_failed.connect(this, &NetworkSession::_on_connection_failed);
    network.host_disconnected.connect(this, &NetworkSession::_on_server_disconnected);
    _handshake.host_proven.connect(this, &NetworkSession::_on_host_proven);
    _handshake.accepted.connect(this, &NetworkSession::_on_accepted);
    _handshake.failed.connect(this, &NetworkSession::_give_up);
}

void NetworkSession::setup(const Collaborators& collaborators) {
    _with = collaborators;
    // Tried early, but a failure doesn't matter yet: start_private_host and join_direct try again
    // and refuse if it still fails.
    _has_profile();
    _with.host_bans->bans_changed.connect(&_handshake, &SessionHandshake::reject_banned_peers);
}

// What was wrong may have been put right since.
bool NetworkSession::_has_profile() {
    // Only success is remembered. The identity isn't touched until the profile has loaded.
    if (!_profile_ready)
        _profile_ready =
            _with.profile && _with.profile->load_or_create() && _with.player_identity->load_or_create();
    return _profile_ready;
}

std::string NetworkSession::get_problem() const {
    // The first problem in this order is the one shown. The collaborators must be there, so ask
    // only after setup.
    for (const std::string& problem : {_with.profile->get_problem(), _with.player_identity->get_problem(),
                                       _with.host_identity->get_problem()})
        if (!problem.empty()) return problem;
    return {};
}

// ---- States

bool NetworkSession::_set_state(State new_state, const std::string& message) {
    // A step that may_follow doesn't know changes nothing and sends no signal. Callers that ignore
    // the result rely on having checked the state before.
    if (!may_follow(state, new_state)) {
        instance().log().warning("Rejected invalid network state transition %s -> %s.", name_of(state),
                                 name_of(new_state));
        return false;
    }
    // Taken before the change, so that game_begun and game_over are sent only when play really
    // begins or ends, and not on a move between two states of play. Listeners may set another
    // state while the signals go out, so a caller who goes on must look at the state again.
    const bool was_playing = is_gameplay_session_active(), was_over = _is_over();
    state = new_state;
    if (is_gameplay_session_active() && !was_playing) game_begun.emit();
    if (_is_over() && !was_over) game_over.emit();
    state_changed.emit(new_state);
    status_message_changed.emit(message);
    return true;
}

void NetworkSession::_fail(const ConnectionFailure& failure) {
    // Tears nothing down. Whatever was already started stays until _give_up, on_frame,
    // reset_failure or disconnect_session clears it.
    _set_state(CONNECTION_FAILED, failure.message);
    connection_error.emit(failure);
}

void NetworkSession::_give_up(const ConnectionFailure& failure) {
    // Torn down before anybody is told, so a listener that starts anew at once doesn't have its
    // new connection cleared away.
    _teardown_peer();
    _fail(failure);
}

void NetworkSession::_teardown_peer() {
    // Leaves the state, the route and the moderation message to the caller. The transport is only
    // disconnected here; the object itself stays until _replace_transport frees it.
    _movement.clear();
    _handshake.clear();
    _roster_relay.clear();
    if (_transport) _transport->disconnect_transport();
    instance().network().set_peer(nullptr);
    _connection_deadline = 0;
    // Without this, supports_server_capability would go on answering for a host who is gone.
    _server.capability_flags.clear();
    _host_port = 0;
}

void NetworkSession::_arm_deadline() {
    _connection_deadline = instance().clock().seconds() + CONNECTION_TIMEOUT_SECONDS;
}

bool NetworkSession::_is_deadline_over() const {
    // A deadline of 0 means that none is running, as while the player is asked about the host's
    // identity.
    return _is_joining() && _connection_deadline > 0 && instance().clock().seconds() >= _connection_deadline;
}

void NetworkSession::on_frame(double seconds) {
    if (_is_deadline_over()) {
        // Here the failure is told before the teardown. A listener that calls reset_failure has
        // had the old peer torn down there, and a second teardown would hit whatever it began
        // afterwards. If nobody reacted, the state is still CONNECTION_FAILED and the teardown is
        // done here.
        _fail({"Connection timed out.", ConnectionFailure::TIMEOUT});
        // Whoever heard of it may have begun something new.
        return state == CONNECTION_FAILED ? _teardown_peer() : void();
    }
    if (is_host()) {
        _handshake.reject_late_peers();
        _handshake.answer_next();
    }
    if (is_gameplay_session_active()) _movement.step(seconds);
}

// ---- Hosting

DirectUdpTransport& NetworkSession::_replace_transport() {
    // Each attempt gets a fresh transport, also each port that is tried, so nothing of a failed
    // one is carried over.
    if (_transport) {
        _transport->disconnect_transport();
        _transport->free();
    }
    _transport = &add_new<DirectUdpTransport>("Transport");
    // Passes on the text only; the state stays as it is.
    _transport->transport_error.connect(
        this, [this](const std::string& message) { connection_error.emit(message); });
    return *_transport;
}

int NetworkSession::_find_port_and_host(int first_port, int last_port) {
    for (int port = first_port; port <= last_port; ++port) {
        // The probe is a temporary that ends with the condition, so start_host can take the port
        // right after. If somebody else is quicker, start_host fails and the loop goes on to the
        // next one.
        if (!UdpSocket::open(port)) continue; // somebody else's
        if (_replace_transport().start_host(port, transport_max_clients) == NetworkTransport::Error::NONE)
            return port;
    }
    // No port has this number, so callers take it as failure.
    return 0;
}

void NetworkSession::prepare_host() {
    if (_with.host_identity) _with.host_identity->prepare();
}

bool NetworkSession::start_private_host(int port, int port_attempts) {
    // Only from INACTIVE: after a failure or a loss, reset_failure or disconnect_session must come
    // first.
    if (state != INACTIVE || !_has_profile()) return false;
    _current_route.reset();
    _moderation_message.clear();
    const auto fail = [this](const std::string& message) {
        _fail(message);
        return false;
    };
    if (!_with.host_identity->load_or_create()) return fail(_with.host_identity->error_message);
    if (port < 1 || port > 65535 || port_attempts < 1)
        return fail("The hosting port must be from 1 to 65535.");

    // Grows with each beginning and end, so that what belongs to an earlier operation can be told
    // apart. The records of a rescue carry it.
    ++_operation_generation;
    _set_state(STARTING_PRIVATE_HOST, "Starting private game...");
    if (state != STARTING_PRIVATE_HOST) return false; // called off by a listener
    // Added in 64 bits, as a large number of attempts would overflow an int. Port 65530 with 10
    // attempts would reach 65539 and is cut to 65535.
    const int last_port = int(std::min<int64_t>(int64_t(port) + port_attempts - 1, 65535));
    _host_port = _find_port_and_host(port, last_port);
    if (_host_port == 0)
        return fail(format("Could not start a private game on UDP ports %d–%d.", port, last_port));

    // Set before the network gets the peer, so nobody comes in while the session has no id and the
    // roster isn't filled. set_host_open lifts it.
    _transport->get_multiplayer_peer()->set_refusing(true);
    instance().network().set_peer(_transport->get_multiplayer_peer());
    _session_id = Crypto::random_id();
    // Makes the host's own record, which is looked up and authorized just below.
    _roster_relay.begin(NetworkPeer::HOST, NetworkProtocol::ids_of(NetworkProtocol::CLIENT_CAPABILITIES));
    // The host writes a hello as a client would, so that his name and look carry an authorization
    // that the others can check like anybody's.
    const ClientHello own =
        _handshake.make_hello(NetworkIdentityCrypto::secure_id(SessionHandshake::NONCE_BYTES));
    _roster.get_peer(NetworkPeer::HOST)
        ->authorize(own.authorization(), own.display_name, own.cosmetic_snapshot);
    _set_state(PRIVATE_HOST, format("Private game • UDP %d", _host_port));
    host_openness_changed.emit(false);
    _roster_relay.tell_count();
    return true;
}

bool NetworkSession::set_host_open(bool is_open) {
    if (!is_host() || !instance().network().peer()) return false;
    // Closing only keeps newcomers out; the players who are there aren't sent away.
    instance().network().peer()->set_refusing(!is_open);
    _set_state(is_open ? OPEN_HOST : PRIVATE_HOST, _host_status(is_open ? "Open" : "Private"));
    host_openness_changed.emit(is_open);
    return true;
}

std::string NetworkSession::_host_status(const char* kind) const {
    return format("%s game • UDP %d • %d / %d players", kind, _host_port, get_player_count(),
                  session_max_players);
}

// ---- Joining and leaving

bool NetworkSession::join_direct(std::string_view endpoint_text) {
    if (state != INACTIVE || !_has_profile()) return false;
    // Cleared before the address is read, or a mistyped one would leave the last host's route on
    // display.
    _current_route.reset();
    const ConnectionEndpoint endpoint = EndpointParser::parse(endpoint_text);
    if (!endpoint.is_valid()) {
        _fail(endpoint.error_message);
        return false;
    }
    ++_operation_generation;
    _moderation_message.clear();
    // Set before the state changes, so listeners to CONNECTING can already show the route.
    // _on_host_proven also counts on it.
    _current_route = ConnectionRoute::direct(endpoint);
    _set_state(CONNECTING, format("Connecting to %s...", endpoint.normalized_display));
    if (state != CONNECTING) return false; // called off by a listener
    // A connection that can't even be started is told as a host not found. Later failures come
    // through _on_connection_failed.
    if (_replace_transport().connect_to_route(*_current_route) != NetworkTransport::Error::NONE) {
        _fail(DirectUdpTransport::not_found(endpoint));
        return false;
    }
    instance().network().set_peer(_transport->get_multiplayer_peer());
    // One deadline covers both connecting and authenticating. Only the question about the host's
    // identity stops it, and the consent starts it afresh.
    _arm_deadline();
    return true;
}

void NetworkSession::_on_connected() {
    // A connection may come up after the player has cancelled; then there is nobody left to greet.
    if (state != CONNECTING) return;
    _set_state(AUTHENTICATING, "Authenticating...");
    _handshake.greet_host();
}

void NetworkSession::_on_host_proven() {
    using Verification = ServerTrustStore::Verification;
    ServerTrustStore& trust = *_with.server_trust;
    // join_direct has set the route before it connected, so there is an endpoint here.
    const ConnectionEndpoint endpoint = *get_current_endpoint();
    const std::string fingerprint = _handshake.server_fingerprint();
    const Verification verdict = trust.verify(endpoint, fingerprint);
    // A host whose fingerprint matches the stored one is answered at once. For any other, this
    // player's proof is held back until resolve_server_trust hears a yes.
    if (verdict == Verification::MATCH) {
        trust.touch(endpoint);
        return _handshake.prove_identity();
    }
    _set_state(VERIFYING_SERVER_IDENTITY, "Confirm this server identity before continuing.");
    _connection_deadline = 0; // the player may take his time
    // Without a stored record the expected fingerprint is empty. is_changed tells a host with
    // another identity than before from one met for the first time.
    server_trust_required.emit({.endpoint = endpoint.normalized_display,
                                .expected_fingerprint = trust.get_record(endpoint)["fingerprint"].text_or(""),
                                .received_fingerprint = fingerprint,
                                .is_changed = verdict == Verification::CHANGED});
}

void NetworkSession::resolve_server_trust(bool accepted) {
    // Only the first answer counts, since either one leaves this state.
    if (state != VERIFYING_SERVER_IDENTITY) return;
    if (!accepted) return cancel_connection();
    // Stored before the proof is sent, so the next join with the same fingerprint is a MATCH and
    // asks nothing. If it can't be stored, the attempt ends here.
    if (!_with.server_trust->trust(*get_current_endpoint(), _handshake.server_fingerprint(),
                                   std::string(NetworkProtocol::SERVER_NAME)))
        return _give_up("The server identity could not be pinned.");
    _set_state(AUTHENTICATING, "Authenticating identity...");
    // The question had set the deadline to 0; without a new one, a host who falls silent now would
    // keep the player waiting without end.
    _arm_deadline();
    _handshake.prove_identity();
}

void NetworkSession::_on_accepted(const ServerHello& hello) {
    _session_id = hello.session_id;
    _server = hello;
    // Name and capabilities are the host's words, so the name is cut to 80 characters, and ids
    // that are empty, too long or repeated are dropped.
    _server.server_display_name = Text::first(hello.server_display_name, MOST_SERVER_NAME_LENGTH);
    _server.capability_flags = NetworkProtocol::sanitized_capabilities(hello.capability_flags);
    std::vector<std::string> capabilities = NetworkProtocol::ids_of(NetworkProtocol::CLIENT_CAPABILITIES);
    std::erase(capabilities, std::string_view(NetworkProtocol::JOBS_CAPABILITY));
    // The roster must be begun before JOINED_CLIENT is set, because that sends game_begun and its
    // listeners may ask for peers.
    _roster_relay.begin(instance().network().id(), capabilities);
    _connection_deadline = 0;
    _set_state(JOINED_CLIENT, format("Connected • %d / %d players", hello.player_count, hello.max_players));
    join_authenticated.emit();
}

void NetworkSession::cancel_connection() {
    // Each state of joining may go straight to INACTIVE, so DISCONNECTING is left out here.
    if (!_is_joining()) return;
    const std::string message = "Connection cancelled.";
    ++_operation_generation;
    _teardown_peer();
    _set_state(INACTIVE, message);
    connection_error.emit({message, ConnectionFailure::CANCELLED});
}

void NetworkSession::reset_failure() {
    if (state != CONNECTION_FAILED && state != SERVER_LOST) return;
    // A failure told by _fail alone may have left a transport behind. Only INACTIVE lets the
    // player host or join again.
    _teardown_peer();
    _set_state(INACTIVE, "Ready for a direct connection.");
}

void NetworkSession::disconnect_session(const std::string& message) {
    if (state == INACTIVE) return;
    // After a failure or a loss no operation is running, so only the clearing up remains.
    if (state != CONNECTION_FAILED && state != SERVER_LOST) {
        ++_operation_generation;
        _set_state(DISCONNECTING, "Disconnecting...");
    }
    // Done while the state is DISCONNECTING, so if the network reports the host as gone meanwhile,
    // _on_server_disconnected takes no notice.
    _teardown_peer();
    _set_state(INACTIVE, message);
}

void NetworkSession::_on_connection_failed() {
    // The network peer knows whether the name led to an address. It must be asked before _give_up,
    // which takes the peer away.
    if (!_is_joining()) return;
    // A slow search for a name that nobody has ends here too.
    if (!instance().network().peer()->has_found_host())
        return _give_up(DirectUdpTransport::not_found(_current_route->direct_endpoint));
    _give_up({"Could not connect. The server may be private, unavailable, or unreachable.",
              ConnectionFailure::UNREACHABLE});
}

void NetworkSession::_on_server_disconnected() {
    if (state == INACTIVE || state == DISCONNECTING) return;
    ++_operation_generation;
    // Before the game has begun, the end counts as a failed attempt and not as a lost server.
    if (_is_joining()) return _give_up("The server rejected or ended authentication.");
    _teardown_peer();
    // Taken out and emptied in one step, so a kick explains this loss and not a later one.
    std::string message = std::exchange(_moderation_message, {});
    if (message.empty()) message = "The server connection was lost.";
    _set_state(SERVER_LOST, message);
    server_lost.emit();
    connection_error.emit(message);
}

void NetworkSession::_on_peer_disconnected(int peer_id) {
    _handshake.forget_peer(peer_id);
    // A peer can leave during the handshake, before the roster has a record of him.
    if (_roster.has_peer(peer_id)) _roster_relay.remove(peer_id);
}

// ---- Who and where we are

int NetworkSession::get_local_peer_id() const {
    // 0 outside of play, which is no peer's id, so lookups find nobody.
    return is_gameplay_session_active() ? instance().network().id() : 0;
}

std::string NetworkSession::get_current_route_display() const {
    // A host has no route and shows what his transport says of itself.
    if (_current_route) return _current_route->display_description();
    return _transport ? _transport->get_route_description() : std::string();
}

std::optional<ConnectionEndpoint> NetworkSession::get_current_endpoint() const {
    return _current_route ? std::optional(_current_route->direct_endpoint) : std::nullopt;
}

int NetworkSession::get_session_max_players() const {
    // A client goes by the number that the host named in his hello, not by his own setting.
    return is_joined_client() ? _server.max_players : session_max_players;
}

bool NetworkSession::peer_supports_capability(int peer_id, Capability capability) const {
    // A peer without a record supports nothing, so nothing is sent to somebody who is unknown or
    // already gone.
    const std::shared_ptr<PeerRecord> record = _roster.get_peer(peer_id);
    return record && capability.is_in(record->capability_flags);
}

bool NetworkSession::supports_server_capability(Capability capability) const {
    // The host's own job board needs no announcement.
    return is_host() ? capability != NetworkProtocol::JOBS_CAPABILITY
                     : capability.is_in(_server.capability_flags);
}

int NetworkSession::get_peer_rtt_ms(int peer_id) const {
    // The host counts as 0 everywhere, and -1 means not known. A client measures only his own way
    // to the host, so he gets a number for his own id and -1 for the other players.
    if (peer_id == NetworkPeer::HOST) return 0;
    const std::shared_ptr<NetworkPeer>& peer = instance().network().peer();
    if (!peer) return -1;
    if (is_host()) return peer->round_trip_ms(peer_id);
    const bool is_own =
        is_joined_client() && peer_id == get_local_peer_id() && _roster.has_peer(NetworkPeer::HOST);
    return is_own ? peer->round_trip_ms(NetworkPeer::HOST) : -1;
}

// ---- Removing players

bool NetworkSession::kick_authenticated_peer(int peer_id, const std::string& fingerprint, bool banned) {
    const std::shared_ptr<PeerRecord> record = _roster.get_peer(peer_id);
    // The id alone isn't enough: the fingerprint makes sure that it still belongs to the player
    // who was meant. The host himself can't be removed.
    if (!is_host() || peer_id <= NetworkPeer::HOST || !record || record->identity_fingerprint != fingerprint)
        return false;
    // Whether he is banned only chooses the words here; the ban itself isn't entered. The reason
    // goes out first and the disconnection follows later, so that it can still reach him.
    receive_moderation_disconnect.to(peer_id, banned
                                                  ? NetworkProtocol::rejection_text(NetworkProtocol::BANNED)
                                                  : "You were removed by the host.");
    _handshake.disconnect_later(peer_id);
    return true;
}

void NetworkSession::_on_moderation_disconnect(int, const std::string& message) {
    if (!_moderation_message.empty()) return; // once is enough, however often the host presses his button
    // Kept until the connection ends, when _on_server_disconnected shows it in place of the
    // general text.
    _moderation_message = Text::visible(message, MOST_MODERATION_LENGTH);
    connection_error.emit(_moderation_message);
}

// ---- Names and looks

bool NetworkSession::update_local_display_name(const std::string& value) {
    // The profile decides whether the name will do. The others are then told the name as the
    // profile holds it, not as it was typed.
    if (!_with.profile->set_display_name(value)) return false;
    _roster_relay.rename_own(_with.profile->display_name);
    return true;
}

void NetworkSession::set_local_appearance_snapshot(const Value& snapshot) {
    // A look that isn't valid is dropped without a word, and the old one stays.
    if (!_looks->validate_snapshot(snapshot)) return;
    // Others sign and check the look as it is now called, not as an older game called it.
    _local_appearance = _looks->sanitized_snapshot(snapshot);
    // Outside of play there is no record to change, and only the local copy is replaced.
    if (is_gameplay_session_active()) _roster.update_appearance(get_local_peer_id(), _local_appearance);
}

bool NetworkSession::apply_canonical_profile(int peer_id, const std::string& display_name,
                                             const Value& appearance) {
    // Everything is checked before the first change, so name and look are taken over together or
    // not at all.
    if (!NetworkProfilePreferences::is_valid_display_name(display_name) ||
        !_looks->validate_snapshot(appearance))
        return false;
    if (!_roster.has_peer(peer_id)) return false;
    const Dictionary look = *appearance.to_dictionary();
    _roster.update_display_name(peer_id, display_name);
    _roster.update_appearance(peer_id, look);
    _roster.get_peer(peer_id)->authorized_display_name = display_name;
    // Else a stranger could take a friend's new name until they meet again.
    const std::string& fingerprint = _roster.get_peer(peer_id)->identity_fingerprint;
    // Only a player who already has a record is brought up to date; a stranger isn't added by
    // changing his name.
    if (!_with.known_players->get_record(fingerprint).empty())
        _with.known_players->observe(fingerprint, display_name);
    // Sent last, so listeners who look into the roster find both the new name and the new look.
    peer_display_name_changed.emit(peer_id, display_name);
    peer_profile_changed.emit({peer_id, display_name, look});
    return true;
}

// ---- Signed statements

std::string NetworkSession::get_local_identity_fingerprint() const {
    return _with.player_identity ? _with.player_identity->fingerprint : std::string();
}

Bytes NetworkSession::sign_local_action(std::string_view domain, const List& fields) const {
    // Whoever verifies must use the same domain and the same fields in the same order. Without an
    // identity the signature is empty.
    return _with.player_identity ? _with.player_identity->sign(domain, fields) : Bytes();
}

bool NetworkSession::verify_peer_action(int peer_id, std::string_view domain, const List& fields,
                                        const Bytes& signature) const {
    const std::shared_ptr<PeerRecord> record = _roster.get_peer(peer_id);
    // The key is looked up by the fingerprint in the peer's record and never taken from the
    // message, so a signature counts only for the player who was authenticated under that id.
    return record && record->identity_authenticated &&
           NetworkIdentityCrypto::verify_fields(_roster_relay.find_key(record->identity_fingerprint), domain,
                                                fields, signature);
}

bool NetworkSession::verify_session_identity(const std::string& fingerprint, std::string_view public_pem,
                                             std::string_view domain, const List& fields,
                                             const Bytes& signature) const {
    // Goes by fingerprint and key and needs no peer id. The pair must be one that the roster relay
    // has met; the check then uses the relay's key, not the text that was handed in.
    return matches_authenticated_session_identity(fingerprint, public_pem) &&
           NetworkIdentityCrypto::verify_fields(_roster_relay.find_key(fingerprint), domain, fields,
                                                signature);
}

std::optional<PublicKey> NetworkSession::find_session_key(const std::string& fingerprint) const {
    return _roster_relay.find_key(fingerprint);
}

bool NetworkSession::matches_authenticated_session_identity(const std::string& fingerprint,
                                                            std::string_view public_pem) const {
    return _roster_relay.has_met(fingerprint, public_pem);
}

std::string NetworkSession::get_host_identity_fingerprint() const {
    // On a client this is what the host showed in the handshake.
    return is_host() ? _with.host_identity->fingerprint : _handshake.server_fingerprint();
}

Bytes NetworkSession::sign_host_action(std::string_view domain, const List& fields) const {
    // Only the host holds this identity, so a client gets an empty signature.
    return is_host() ? _with.host_identity->sign(domain, fields) : Bytes();
}

bool NetworkSession::verify_host_action(std::string_view domain, const List& fields,
                                        const Bytes& signature) const {
    // The host checks with his own identity, and a client with the key from the handshake, so both
    // can run the same code on a signed statement.
    if (is_host()) return _with.host_identity->verify(domain, fields, signature);
    return NetworkIdentityCrypto::verify_fields(
        NetworkIdentityCrypto::load_public_key(_handshake.server_public_key()), domain, fields, signature);
}

bool NetworkSession::is_held_up() const { return _movement.is_held_up(); }

// ---- Movement and rescue

void NetworkSession::submit_neutral_local_movement() {
    // Sends at once, without waiting for the next input interval.
    if (is_joined_client()) _movement.send_input();
}

void NetworkSession::publish_authoritative_teleport(int peer_id) {
    // Positions are the host's to decide, so on a client this does nothing.
    if (is_host()) _movement.publish_teleport(peer_id);
}

void NetworkSession::request_safe_respawn(const Vec3& entry_position) {
    _movement.request_respawn(entry_position);
}

void NetworkSession::request_recovery_presentation(bool active, const std::string& attempt_id) {
    _movement.request_presentation(active, attempt_id);
}
