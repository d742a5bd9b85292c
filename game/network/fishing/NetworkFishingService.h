#pragma once

#include <deque>

#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/fishing/NetworkFishingAttempt.h"
#include "game/network/fishing/NetworkFishingProtocol.h"
#include "game/network/fishing/OtherAnglers.h"
#include "game/network/session/NetworkProtocol.h"
#include "game/player/Belongings.h"

class CastingRules;
class FishableWaterRegion;
class NetworkSession;
class Player;
class PlayerItemEffects;
class PlayerSaveManager;
class PlayerSpawnService;
struct FishingSurfaceSample;

// The road of every cast, between whoever fishes and the host, who decides about it:
//
//     player                              host
//     request_local_cast()          ->    may he cast there, and what will bite?
//     local_cast_accepted           <-    yes; or local_cast_rejected
//     submit_local_input()          ->    reels the waiting bobber in
//     local_bite_started            <-    after a while
//     submit_local_input()          ->    runs the fight
//     local_snapshot_received       <-    twenty times a second
//     has the cooler room?         <->    caught!
//     local_catch_received          <-    the fish, which the player's own game keeps and saves
//
// Any other end is local_attempt_ended. The host's own player goes the same way, inside his own calls.
class NetworkFishingService : public Node {
public:
    struct Collaborators {
        NetworkSession& session;
        PlayerSpawnService& avatars;
        CastingRules& rules; // on a host they count for everybody
        PlayerSaveManager& saves;
        Belongings owned{};
    };
    explicit NetworkFishingService(const Collaborators& collaborators);

    // ---- The player of this machine

    // The request's id; empty when it was refused here.
    std::string request_local_cast(Vec3 origin, Vec3 target, double charge,
                                   const NetworkFishingProtocol::CastEvidence& evidence);
    // Tells whether the button is held, and whether this is a press.
    void submit_local_input(bool held, bool pressed);
    // Also a cast that the host has yet to answer.
    void cancel_local_attempt(const std::string& reason = NetworkFishingProtocol::ENDED);
    bool has_local_attempt() const;

    Signal<const std::string&, const Vec3&> local_cast_accepted; // attempt id, where the bobber rests
    Signal<NetworkFishingProtocol::Refusal, const std::string&> local_cast_rejected; // why, and in words
    Signal<const std::string&> local_bite_started;                                   // attempt id
    Signal<const NetworkFishingProtocol::FishingSnapshot&> local_snapshot_received;
    Signal<const std::shared_ptr<FishCatch>&> local_catch_received; // in the cooler already
    // "escape", "withdrawal" or "cancelled", and a message for the player.
    Signal<const std::string&, const std::string&> local_attempt_ended;

    // ---- On a host

    bool has_peer_attempt(int peer) const { return _attempts.contains(peer); }
    void cancel_peer_attempt(int peer, const std::string& reason);

protected:
    void on_frame(double seconds) override;

private:
    using Attempt = NetworkFishingAttempt;
    using CastEvidence = NetworkFishingProtocol::CastEvidence;
    using CastRequest = NetworkFishingProtocol::CastRequest;
    using CastAcceptance = NetworkFishingProtocol::CastAcceptance;
    using FishingInput = NetworkFishingProtocol::FishingInput;
    using BiteNotice = NetworkFishingProtocol::BiteNotice;
    using FishingSnapshot = NetworkFishingProtocol::FishingSnapshot;
    using CapacityProbe = NetworkFishingProtocol::CapacityProbe;
    using TargetOutcome = NetworkFishingProtocol::TargetOutcome;
    using PublicOutcome = NetworkFishingProtocol::PublicOutcome;

    static constexpr size_t MAX_LEDGER_ENTRIES_PER_PEER = 64;

    // What a host remembers of everybody who has ever cast.
    struct Caster {
        struct Answer {
            std::string request_id, refusal; // empty when it was accepted
            CastAcceptance acceptance{};
        };
        std::deque<Answer> answers; // the newest
        std::optional<double> last_cast, last_input;
    };

    double _now() const { return instance().clock().seconds(); }
    int _own_id() const;
    Attempt* _find(int peer);
    bool _is_asked_by_player(int sender) const;
    bool _is_awaited(const std::string& request_id) const {
        return !request_id.empty() && request_id == _awaited.request_id;
    }
    template <class Record>
    void _tell_everybody(const RemoteCall<Record>& call, const Record& record) const;

    // The host looks at a cast.
    void _on_cast_requested(int sender, const Value& data);
    NetworkFishingProtocol::Refusal _judge_cast(int peer, const CastRequest& request, Attempt& attempt);
    FishingSurfaceSample _find_water(const Player& avatar, const CastRequest& request) const;
    std::shared_ptr<const FishData> _roll_species(const PlayerItemEffects& effects,
                                                  const CastRequest& request,
                                                  const FishableWaterRegion& water,
                                                  const std::vector<std::string>& bait_tags) const;
    CastAcceptance _open(int peer, Attempt attempt);

    // The host runs the attempts.
    void _wait(Attempt& attempt, double seconds);
    bool _reel_in(Attempt& attempt, double seconds);
    void _bite(Attempt& attempt);
    void _on_input(int sender, const FishingInput& input);
    void _send_snapshots();

    // The host ends them.
    void _on_cancel_requested(int sender, const std::string& attempt_id);
    void _on_caught(int peer);
    void _on_capacity_answered(int sender, const std::string& attempt_id, const std::string& nonce,
                               bool can_accept);
    void _end(int peer, Attempt::Phase phase, const std::string& outcome, const std::string& message);
    void _dispose(int peer);
    void _on_acknowledged(int, const std::string&, const std::string&) {} // nothing waits for it

    // Everybody hears of it.
    void _on_cast_accepted(int, const CastAcceptance& acceptance);
    void _on_cast_rejected(int, const std::string& request_id, const std::string& message);
    void _on_bite(int, const BiteNotice& notice);
    void _on_snapshots(int, const Value& snapshots);
    void _on_public_outcome(int, const PublicOutcome& outcome);
    void _show_outcome(const PublicOutcome& outcome);
    // None when this game doesn't know the species.
    std::shared_ptr<FishCatch> _read_catch(const Dictionary& data) const;

    // The one who caught it takes it.
    void _on_capacity_probe(int, const CapacityProbe& probe);
    void _on_target_outcome(int, const TargetOutcome& outcome);
    void _keep(const std::shared_ptr<FishCatch>& fish_catch);
    bool _has_room_for(const std::string& catch_id) const;
    void _send_input();

    void _on_peer_came(int peer, const std::string&);
    void _on_peer_removed(int peer);
    void _on_game_over();

    RemoteCall<Value> submit_cast_request{this, Call::SUBMIT_CAST_REQUEST, FROM_PLAYERS,
                                          &NetworkFishingService::_on_cast_requested};
    RemoteCall<FishingInput> submit_fishing_input{this,
                                                  Call::SUBMIT_FISHING_INPUT,
                                                  FROM_PLAYERS,
                                                  &NetworkFishingService::_on_input,
                                                  NetworkProtocol::FISHING_INPUT_CHANNEL,
                                                  {.at_once = 60, .per_second = 60}};
    RemoteCall<std::string> submit_cancel_request{this, Call::SUBMIT_FISHING_CANCEL, FROM_PLAYERS,
                                                  &NetworkFishingService::_on_cancel_requested};
    RemoteCall<std::string, std::string, bool> submit_capacity_response{
        this, Call::SUBMIT_CAPACITY_RESPONSE, FROM_PLAYERS, &NetworkFishingService::_on_capacity_answered};
    RemoteCall<std::string, std::string> acknowledge_fishing_result{
        this, Call::ACKNOWLEDGE_FISHING_RESULT, FROM_PLAYERS, &NetworkFishingService::_on_acknowledged};

    RemoteCall<CastAcceptance> receive_cast_accepted{this, Call::RECEIVE_CAST_ACCEPTED, FROM_HOST,
                                                     &NetworkFishingService::_on_cast_accepted};
    RemoteCall<std::string, std::string> receive_cast_rejected{this, Call::RECEIVE_CAST_REJECTED, FROM_HOST,
                                                               &NetworkFishingService::_on_cast_rejected};
    RemoteCall<BiteNotice> receive_bite_started{this, Call::RECEIVE_BITE_STARTED, FROM_HOST,
                                                &NetworkFishingService::_on_bite};
    RemoteCall<Value> receive_fishing_snapshots{this, Call::RECEIVE_FISHING_SNAPSHOTS, FROM_HOST,
                                                &NetworkFishingService::_on_snapshots,
                                                NetworkProtocol::FISHING_SNAPSHOT_CHANNEL};
    RemoteCall<CapacityProbe> receive_capacity_probe{this, Call::RECEIVE_CAPACITY_PROBE, FROM_HOST,
                                                     &NetworkFishingService::_on_capacity_probe};
    RemoteCall<TargetOutcome> receive_target_outcome{this, Call::RECEIVE_TARGET_OUTCOME, FROM_HOST,
                                                     &NetworkFishingService::_on_target_outcome};
    RemoteCall<PublicOutcome> receive_public_outcome{this, Call::RECEIVE_PUBLIC_OUTCOME, FROM_HOST,
                                                     &NetworkFishingService::_on_public_outcome};

    Collaborators _with;
    std::map<int, Attempt> _attempts; // by player; a guest has his own only
    std::map<int, Caster> _casters;
    OtherAnglers _others{*this, _with.avatars};
    double _snapshot_time = 0;

    // The cast that the host has yet to answer.
    struct {
        std::string request_id, bait_id;
    } _awaited;
    std::deque<std::string> _received_results;
    // What the host is to hear as soon as it listens again.
    struct {
        int64_t sequence = 0;
        int presses = 0;
        bool is_held = false, is_news = false;
        double last_sent = 0;
    } _input;
};
