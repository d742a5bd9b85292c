#pragma once

#include <map>

#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"

// What every state carries.
struct OwnerState {
    std::string session_id;
    int owner_peer_id = 0;
    int64_t revision = 0;

    template <class State>
    static void describe_owner(Entries<State>& entries) {
        entries.add("session_id", &State::session_id, 1, 96);
        entries.add("owner_peer_id", &State::owner_peer_id, 1);
        entries.add("revision", &State::revision, 0);
    }
};

// The way in which everybody sees what a player shows of himself, such as the fish that he holds up:
//
//     player              host                   everybody
//     publish()    ->     is_possible()    ->    is_possible(), show()
//
// Only the newest state of each player counts, so whoever changes his faster than the host listens tells only
// where he stops. Who comes later is told them all, and a state that is here before its player's avatar waits
// for it.
template <class State>
class OwnerRelay : public Node {
protected:
    struct Terms {
        Call submit, receive;
        Channel channel;
        Capability capability;
    };
    OwnerRelay(const Terms& terms, NetworkSession& session, PlayerSpawnService& avatars)
        : _capability(terms.capability), _session(session), _avatars(avatars),
          _submit(this, terms.submit, FROM_PLAYERS, &OwnerRelay::_on_submitted, terms.channel),
          _receive(this, terms.receive, FROM_HOST, &OwnerRelay::_on_received, terms.channel) {
        session.game_over.connect(this, &OwnerRelay::_on_game_over);
        session.peer_authenticated.connect(this, [this](int peer, const std::string&) {
            for (const auto& [owner, state] : _states) _receive.to(peer, state);
        });
        session.peer_removed.connect(this, [this](int peer) { _states.erase(peer); });
        avatars.avatar_spawned.connect(this, [this](int peer, Player* avatar) {
            if (const auto known = _states.find(peer); known != _states.end()) show(*avatar, known->second);
        });
        set_frame_enabled(true);
    }

    // From this machine's player. Outside a game nobody sees it.
    void publish(State state) {
        if (!_session.is_gameplay_session_active()) return;
        state.session_id = _session.get_session_id();
        state.owner_peer_id = _session.get_local_peer_id();
        state.revision = ++_revision;
        // Taken at once, so that what comes back of older ones is out of date.
        if (_session.is_joined_client()) _take(state);
        if (_session.supports_server_capability(_capability)) _untold = state;
        _tell();
    }
    // Whether there is such a thing at all.
    virtual bool is_possible(const State& state) const = 0;
    virtual void show(Player& avatar, const State& state) = 0;
    // The game has ended.
    virtual void put_away(Player& /*avatar*/) {}

private:
    void on_frame(double) override { _tell(); }
    void _tell() {
        // So slowly that the host also hears all that a line has held up for as long as a line can.
        constexpr Budget RATE{.at_once = 10, .per_second = 2};
        if (_untold && (_session.is_host() || _told.spend(RATE, instance().clock().seconds())))
            _submit.ask_host(*std::exchange(_untold, std::nullopt));
    }

    bool _is_news(const State& state) const {
        const auto known = _states.find(state.owner_peer_id);
        const bool is_newer = known == _states.end() ? _states.size() < NetworkSession::MOST_PLAYERS
                                                     : state.revision > known->second.revision;
        return is_newer && state.session_id == _session.get_session_id() && is_possible(state);
    }
    void _take(const State& state) {
        _states[state.owner_peer_id] = state;
        if (Player* avatar = _avatars.get_avatar(state.owner_peer_id)) show(*avatar, state);
    }

    void _on_submitted(int sender, const State& state) {
        if (!_session.is_host() || !_session.is_authenticated_peer(sender) || state.owner_peer_id != sender ||
            !_is_news(state))
            return;
        _take(state);
        _receive.to_all(state);
    }
    void _on_received(int, const State& state) {
        if (_is_news(state)) _take(state);
    }
    void _on_game_over() {
        _untold.reset();
        for (const auto& [owner, state] : std::exchange(_states, {}))
            if (Player* avatar = _avatars.get_avatar(owner)) put_away(*avatar);
    }

    Capability _capability;
    NetworkSession& _session;
    PlayerSpawnService& _avatars;
    RemoteCall<State> _submit, _receive;

    std::map<int, State> _states; // by player
    int64_t _revision = 0;        // grows as long as the game runs
    std::optional<State> _untold; // of this machine's player
    Purse _told;
};
