#pragma once

#include "engine/crypto/SigningKey.h"
#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/session/NetworkSession.h"

// Lets everybody know who is in the game and what he is called. The host tells a newcomer of the others and
// the others of him; what it says of somebody's name and look counts only when he has signed it.
class RosterRelay : public Node {
public:
    RosterRelay(NetworkSession& session, const NetworkSession::Collaborators& with, PeerRegistry& roster,
                MovementRelay& movement);

    // This machine's player takes part like everybody else, and is the first whom it knows.
    void begin(int own_id, const std::vector<std::string>& capabilities);
    void clear();

    // On a host: a place among the players for somebody who has proved himself. False when there is none.
    bool add(int peer_id, const ClientHello& hello, const std::string& public_key);
    // On a host: gives him an avatar, and tells him and the others of each other.
    void introduce(int peer_id);
    void remove(int peer_id);
    // This machine's player is now called so.
    void rename_own(const std::string& name);
    void tell_count();

    // Whether this identity was met in this game, also when its player has left.
    bool has_met(const std::string& fingerprint, std::string_view public_pem) const;
    // Its key. Reading one takes ten times as long as looking at a signature.
    std::optional<PublicKey> find_key(const std::string& fingerprint) const;

private:
    void _archive_identity(const PeerRecord& record);
    void _observe_identity(const PeerRecord& record);
    void _rename(int peer_id, const std::string& name);
    SpawnEntry _make_entry(const PeerRecord& record, const Transform& place) const;
    void _apply_entry(SpawnEntry entry);

    void _on_spawn_list(int sender, const Value& entries);
    void _on_peer_spawn(int sender, const SpawnEntry& entry);
    void _on_peer_despawn(int sender, int peer_id);
    void _on_display_name_submitted(int sender, const std::string& value);
    void _on_display_name_received(int sender, int peer_id, const std::string& value);

    RemoteCall<Value> receive_spawn_list{this, Call::RECEIVE_SPAWN_LIST, FROM_NEW_HOST,
                                         &RosterRelay::_on_spawn_list};
    RemoteCall<SpawnEntry> receive_peer_spawn{this, Call::RECEIVE_PEER_SPAWN, FROM_HOST,
                                              &RosterRelay::_on_peer_spawn};
    RemoteCall<int> receive_peer_despawn{this, Call::RECEIVE_PEER_DESPAWN, FROM_HOST,
                                         &RosterRelay::_on_peer_despawn};
    static constexpr Budget NAMES{.at_once = 10, .per_second = 1};
    RemoteCall<std::string> submit_display_name{
        this, Call::SUBMIT_DISPLAY_NAME, FROM_PLAYERS, &RosterRelay::_on_display_name_submitted, {}, NAMES};
    RemoteCall<int, std::string> receive_display_name{this, Call::RECEIVE_DISPLAY_NAME, FROM_HOST,
                                                      &RosterRelay::_on_display_name_received};

    NetworkSession& _session;
    const NetworkSession::Collaborators& _with;
    PeerRegistry& _roster;
    MovementRelay& _movement;
    struct Identity {
        std::string public_pem;
        std::optional<PublicKey> key;
    };
    std::map<std::string, Identity> _archived_identities; // by fingerprint
    std::map<std::string, Purse> _new_faces;              // by the host in whose games they were met
};
