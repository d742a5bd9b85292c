#pragma once

#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/session/DirectUdpTransport.h"
#include "game/network/session/Hellos.h"
#include "game/network/session/PeerRegistry.h"

class HostBanStore;
class HostIdentityStore;
class KnownPlayerStore;
class MovementRelay;
class NetworkProfilePreferences;
class PlayerIdentityStore;
class PlayerSpawnService;
class PublicKey;
class RosterRelay;
class ServerTrustStore;
class SessionHandshake;

// The game that the player is in. Every game runs in one: alone on a private host, with others on an open
// one, or as a guest of another host. Peer 1 is always the host.
//
// SessionHandshake lets players in, RosterRelay tells them who is there, and MovementRelay where he walks.
class NetworkSession : public Node {
public:
    enum State {
        INACTIVE,
        STARTING_PRIVATE_HOST,
        PRIVATE_HOST,
        OPEN_HOST,
        CONNECTING,
        AUTHENTICATING,
        VERIFYING_SERVER_IDENTITY, // the player must decide whether he trusts this host
        JOINED_CLIENT,
        DISCONNECTING,
        CONNECTION_FAILED,
        SERVER_LOST,
    };
    static constexpr int DEFAULT_PORT = 7777, DEFAULT_PRIVATE_HOST_PORT_ATTEMPTS = 16;
    static constexpr int DEFAULT_SESSION_MAX_PLAYERS = 8, DEFAULT_TRANSPORT_MAX_CLIENTS = 31;
    static constexpr int MOST_PLAYERS = 128; // in any game
    static constexpr double CONNECTION_TIMEOUT_SECONDS = 10, AUTHENTICATION_TIMEOUT_SECONDS = 60;

    struct Collaborators {
        NetworkProfilePreferences* profile = nullptr;
        PlayerSpawnService* spawn_service = nullptr;
        PlayerIdentityStore* player_identity = nullptr;
        HostIdentityStore* host_identity = nullptr;
        KnownPlayerStore* known_players = nullptr;
        ServerTrustStore* server_trust = nullptr;
        HostBanStore* host_bans = nullptr;
    };

    NetworkSession();
    ~NetworkSession();
    static void describe(Fields& fields);

    int first_host_port = DEFAULT_PORT; // where a private game begins to look for a free one
    int session_max_players = DEFAULT_SESSION_MAX_PLAYERS;     // the host included
    int transport_max_clients = DEFAULT_TRANSPORT_MAX_CLIENTS; // those not yet admitted included

    // Loads the profile and the player's identity, or makes them.
    void setup(const Collaborators& collaborators);
    // What keeps the player out of every game, and on a second line what he can do about it; else empty.
    std::string get_problem() const;

    // ---- Playing

    State state = INACTIVE; // changed by the session only

    // Somebody may soon play: begins what takes long at the first game.
    void prepare_host();
    // Tries so many ports, upward from the first.
    bool start_private_host(int port = DEFAULT_PORT, int port_attempts = 1);
    bool set_host_open(bool is_open);
    // Takes what the player typed.
    bool join_direct(std::string_view endpoint_text);
    void cancel_connection();
    // The player's answer to server_trust_required.
    void resolve_server_trust(bool accepted);
    // After a failed or lost connection.
    void reset_failure();
    void disconnect_session(const std::string& message = "Disconnected.");

    // Each once for every game, however it ends, and before the state is told. An attempt that never led into
    // a game is over too.
    Signal<> game_begun, game_over;
    Signal<State> state_changed;
    Signal<const std::string&> status_message_changed; // right after it
    Signal<const ConnectionFailure&> connection_error;
    Signal<bool> host_openness_changed;
    Signal<> join_authenticated, server_lost;
    struct TrustQuestion {
        std::string endpoint;             // as the player knows it
        std::string expected_fingerprint; // empty at the first visit
        std::string received_fingerprint;
        bool is_changed; // another host than before answers there
    };
    Signal<const TrustQuestion&> server_trust_required;

    // ---- Who and where we are

    bool is_host() const { return state == PRIVATE_HOST || state == OPEN_HOST; }
    bool is_open_host() const { return state == OPEN_HOST; }
    bool is_joined_client() const { return state == JOINED_CLIENT; }
    bool is_gameplay_session_active() const { return is_host() || is_joined_client(); }
    bool is_session_active() const { return is_gameplay_session_active(); }

    int get_host_port() const { return _host_port; }
    int get_local_peer_id() const; // 0 outside a game
    const std::string& get_session_id() const { return _session_id; }
    int64_t get_operation_generation() const { return _operation_generation; }
    std::string get_current_route_display() const;
    // Of the last join; nothing after hosting.
    std::optional<ConnectionEndpoint> get_current_endpoint() const;
    // "server_display_name", "protocol_version", "player_count", "max_players" of the last host joined
    const ServerHello& get_last_server_metadata() const { return _server; }

    // ---- The others

    Signal<int, int> peer_count_changed;                // players, at most
    Signal<int, const std::string&> peer_authenticated; // on a host: somebody was let in
    Signal<int> peer_removed;
    Signal<int, const std::string&> peer_identity_observed; // what is known of somebody, in words
    Signal<int, const std::string&> peer_display_name_changed;
    Signal<const PeerProfile&> peer_profile_changed;

    bool is_authenticated_peer(int peer_id) const { return _roster.has_peer(peer_id); }
    std::vector<int> get_authenticated_peer_ids() const { return _roster.get_peer_ids(); }
    std::shared_ptr<PeerRecord> get_peer_record(int peer_id) const { return _roster.get_peer(peer_id); }
    int get_player_count() const { return _roster.size(); }
    int get_session_max_players() const;
    bool peer_supports_capability(int peer_id, Capability capability) const;
    bool supports_server_capability(Capability capability) const;
    int get_peer_rtt_ms(int peer_id) const; // -1 when it isn't measured here
    // On a host: says why, and ends the connection.
    bool kick_authenticated_peer(int peer_id, const std::string& fingerprint, bool banned = false);

    // ---- Names and looks

    bool update_local_display_name(const std::string& value);
    // The look with which the player hosts and joins.
    void set_local_appearance_snapshot(const Value& snapshot);
    const Dictionary& get_local_appearance_snapshot() const { return _local_appearance; }
    bool apply_canonical_profile(int peer_id, const std::string& display_name, const Value& appearance);
    const CharacterCustomizationCatalog& looks() const { return *_looks; }

    // ---- Signed statements

    std::string get_local_identity_fingerprint() const;
    Bytes sign_local_action(std::string_view domain, const List& fields) const;
    bool verify_peer_action(int peer_id, std::string_view domain, const List& fields,
                            const Bytes& signature) const;
    // The key of somebody who was met in this game, also when he has left.
    std::optional<PublicKey> find_session_key(const std::string& fingerprint) const;
    // Whether this identity was met in this game, also when its player has left.
    bool matches_authenticated_session_identity(const std::string& fingerprint,
                                                std::string_view public_pem) const;
    bool verify_session_identity(const std::string& fingerprint, std::string_view public_pem,
                                 std::string_view domain, const List& fields, const Bytes& signature) const;
    std::string get_host_identity_fingerprint() const;
    Bytes sign_host_action(std::string_view domain, const List& fields) const;
    bool verify_host_action(std::string_view domain, const List& fields, const Bytes& signature) const;

    // Whether the line to the host stalls. What is told meanwhile comes to him all at once, and of many
    // requests he would drop some.
    bool is_held_up() const;

    // ---- Movement and rescue

    // Tells the host at once that the player has stopped steering.
    void submit_neutral_local_movement();
    // Shows everybody an avatar where it stands now.
    void publish_authoritative_teleport(int peer_id);
    // Somebody fell into the water there.
    void request_safe_respawn(const Vec3& entry_position);
    void request_recovery_presentation(bool active, const std::string& attempt_id);

    Signal<int, const Vec3&> remote_recovery_requested;
    struct RecoveryPresentation {
        int peer_id;
        bool active;
        std::string attempt_id;
    };
    Signal<const RecoveryPresentation&> remote_recovery_presentation_changed;

protected:
    void on_enter() override;
    void on_frame(double seconds) override;

private:
    bool _has_profile();
    bool _set_state(State new_state, const std::string& message);
    void _fail(const ConnectionFailure& failure);
    void _give_up(const ConnectionFailure& failure); // ends the connection first
    void _teardown_peer();
    bool _is_over() const { return state == INACTIVE || state >= DISCONNECTING; }
    bool _is_joining() const { return state >= CONNECTING && state <= VERIFYING_SERVER_IDENTITY; }
    bool _is_deadline_over() const;
    void _arm_deadline();
    DirectUdpTransport& _replace_transport();
    int _find_port_and_host(int first_port, int last_port);
    std::string _host_status(const char* kind) const;

    void _on_peer_disconnected(int peer_id);
    void _on_connected();
    void _on_host_proven();
    void _on_accepted(const ServerHello& hello);
    void _on_connection_failed();
    void _on_server_disconnected();
    void _on_moderation_disconnect(int sender, const std::string& message);

    RemoteCall<std::string> receive_moderation_disconnect{
        this, Call::RECEIVE_MODERATION_DISCONNECT, FROM_HOST, &NetworkSession::_on_moderation_disconnect};

    Collaborators _with;
    std::shared_ptr<const CharacterCustomizationCatalog> _looks;
    PeerRegistry _roster;
    MovementRelay& _movement;
    RosterRelay& _roster_relay;
    SessionHandshake& _handshake;
    Ref<DirectUdpTransport> _transport;
    bool _profile_ready = false;
    std::string _session_id;
    int64_t _operation_generation = 0;
    int _host_port = 0;
    double _connection_deadline = 0; // 0: none
    std::optional<ConnectionRoute> _current_route;
    ServerHello _server; // what the last host said of itself
    Dictionary _local_appearance;
    std::string _moderation_message; // why the host removes us
};
