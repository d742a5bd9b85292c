#pragma once

#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/session/NetworkSession.h"

// What every snapshot carries.
struct HostSnapshot {
    std::string session_id;
    int64_t sequence = 0;

    template <class Snapshot>
    static void describe_host(Entries<Snapshot>& entries) {
        entries.add("session_id", &Snapshot::session_id, 1, 96);
        entries.add("sequence", &Snapshot::sequence, 0);
    }
};

// The way in which the world of a joined player follows that of his host: whoever comes is told how it stands
// there, and everybody whenever it changes, or every so many seconds.
template <class Snapshot>
class HostRelay : public Node {
protected:
    struct Terms {
        Call receive;
        Capability capability;
        double interval = 0; // in seconds; 0: only changes are told
    };
    HostRelay(const Terms& terms, NetworkSession& session)
        : _terms(terms), _session(session),
          _receive(this, terms.receive, FROM_HOST, &HostRelay::_on_received) {
        session.game_begun.connect(this, &HostRelay::_on_game_begun);
        session.game_over.connect(this, &HostRelay::end);
        session.peer_authenticated.connect(this,
                                           [this](int peer, const std::string&) { _tell(peer, observe()); });
        set_frame_enabled(_terms.interval > 0);
    }

    // ---- On the host

    void tell_all() {
        _since_told = 0;
        if (!_session.is_host()) return;
        const std::optional<Snapshot> snapshot = observe();
        for (const int peer : _session.get_authenticated_peer_ids()) _tell(peer, snapshot);
    }
    // How the world stands; nothing while there is nothing to tell.
    virtual std::optional<Snapshot> observe() const = 0;

    // ---- On a client

    // False when it can't be so.
    virtual bool follow(const Snapshot& snapshot) = 0;

    // ---- Whose world it is

    virtual void begin_hosting(const std::string& /*session_id*/) {}
    // An older host may tell nothing.
    virtual void begin_following(bool /*is_told*/) {}
    virtual void end() {}

private:
    void on_frame(double seconds) override {
        _since_told += seconds;
        if (_since_told >= _terms.interval) tell_all();
    }

    void _tell(int peer, std::optional<Snapshot> snapshot) {
        if (!snapshot || peer == NetworkPeer::HOST ||
            !_session.peer_supports_capability(peer, _terms.capability))
            return;
        snapshot->session_id = _session.get_session_id();
        snapshot->sequence = ++_sequence;
        _receive.to(peer, *snapshot);
    }
    void _on_received(int, const Snapshot& snapshot) {
        if (_session.is_joined_client() && _session.supports_server_capability(_terms.capability) &&
            snapshot.session_id == _session.get_session_id() && snapshot.sequence > _sequence &&
            follow(snapshot))
            _sequence = snapshot.sequence;
    }

    void _on_game_begun() {
        _sequence = -1;
        _since_told = 0;
        if (_session.is_host()) return begin_hosting(_session.get_session_id());
        begin_following(_session.supports_server_capability(_terms.capability));
    }

    Terms _terms;
    NetworkSession& _session;
    RemoteCall<Snapshot> _receive;

    int64_t _sequence = -1; // the last one told or heard
    double _since_told = 0;
};
