#pragma once

#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/players/NetworkProfileProtocol.h"
#include "game/network/session/PeerRegistry.h"
#include "game/player/AnimaleseVoiceProfiles.h"

class NetworkProfilePreferences;
class NetworkSession;
class PlayerAppearanceStore;
class PlayerSpawnService;

// Lets the player change name and look, also while others are watching. The host decides whether the name is
// free, the player's own game saves the change, and only then does everybody see it:
//
//     client                                  host
//     submit_profile_apply            ->      looks for the name among the others
//     saves                           <-      receive_profile_result
//     confirm_profile_saved           ->      tells everybody
//
// The player's signature goes with it, so nobody can be dressed up by somebody else.
class NetworkProfileService : public Node {
public:
    NetworkProfileService(NetworkSession& session, NetworkProfilePreferences& profile,
                          PlayerAppearanceStore& appearance, PlayerSpawnService& avatars);

    // ---- What is saved

    const std::string& get_persisted_name() const;
    const Dictionary& get_persisted_appearance() const;
    const std::string& get_persisted_voice_id() const;
    const std::string& get_persisted_speech_speed_id() const;
    std::string get_identity_fingerprint() const;

    // ---- Changing it

    // Asks whether somebody else has this name, and gives the question's id. The answer, perhaps before this
    // returns, comes as a conflict_result; when others go or change their names, another one follows.
    std::string request_name_check(const std::string& display_name);
    using NameAnswer = NetworkProfileProtocol::NameAnswer;
    Signal<const NameAnswer&> conflict_result;
    // Nobody wants to know any more.
    void forget_name_check();

    // False when something of it can't be. The outcome comes as apply_finished, perhaps before this returns.
    bool apply_profile(const std::string& display_name, const Value& appearance, bool use_anyway,
                       const std::string& voice_id = std::string(AnimaleseVoiceProfiles::DEFAULT_ID),
                       const std::string& speed_id = std::string(AnimaleseVoiceProfiles::DEFAULT_SPEED_ID));
    Signal<bool, const std::string&> apply_finished;

    // Somebody's new name and look have arrived from the host.
    Signal<const PeerProfile&> profile_snapshot_changed;

private:
    using NameQuestion = NetworkProfileProtocol::NameQuestion;
    using ProfileChange = NetworkProfileProtocol::ProfileChange;
    using ProfileResult = NetworkProfileProtocol::ProfileResult;
    struct Change {
        ProfileChange request; // as it was signed
        std::string voice_id, speed_id;
    };

    bool _can_ask_host() const;
    bool _name_conflicts(int peer_id, const std::string& name) const;
    std::vector<std::string> _make_suggestions(int peer_id, const std::string& name) const;
    NameAnswer _answer(int peer_id, const NameQuestion& question) const;
    void _announce(const NameAnswer& answer);
    void _repeat_check();
    void _finish(const ProfileResult& result);
    void _save(const Change& change);
    void _on_kept(const Change& change);
    bool _show(int peer_id, const std::string& display_name, const Value& appearance) const;

    void _on_game_over();
    void _on_peer_authenticated(int peer_id, const std::string& display_name);
    void _on_peer_removed(int peer_id);
    void _on_name_check(int sender, const NameQuestion& question);
    void _on_name_checked(int sender, const NameAnswer& answer);
    void _on_apply(int sender, const ProfileChange& change);
    void _on_result(int sender, const ProfileResult& result);
    void _on_saved(int sender, const std::string& request_id);
    void _on_snapshot(int sender, int peer_id, const std::string& display_name, const Value& appearance,
                      const Value& authorization);

    static constexpr Channel CHANNEL = NetworkProfileProtocol::RELIABLE_CHANNEL;
    static constexpr Budget CHANGES{.at_once = 10, .per_second = 2}; // each is checked, saved and told to all
    RemoteCall<NameQuestion> submit_name_check{this, Call::SUBMIT_NAME_CHECK, FROM_PLAYERS,
                                               &NetworkProfileService::_on_name_check, CHANNEL};
    RemoteCall<NameAnswer> receive_name_check{this, Call::RECEIVE_NAME_CHECK, FROM_HOST,
                                              &NetworkProfileService::_on_name_checked, CHANNEL};
    RemoteCall<ProfileChange> submit_profile_apply{
        this, Call::SUBMIT_PROFILE_APPLY, FROM_PLAYERS, &NetworkProfileService::_on_apply, CHANNEL, CHANGES};
    RemoteCall<ProfileResult> receive_profile_result{this, Call::RECEIVE_PROFILE_RESULT, FROM_HOST,
                                                     &NetworkProfileService::_on_result, CHANNEL};
    RemoteCall<std::string> confirm_profile_saved{
        this, Call::CONFIRM_PROFILE_SAVED, FROM_PLAYERS, &NetworkProfileService::_on_saved, CHANNEL, CHANGES};
    RemoteCall<int, std::string, Value, Value> broadcast_profile_snapshot{
        this, Call::BROADCAST_PROFILE_SNAPSHOT, FROM_HOST, &NetworkProfileService::_on_snapshot, CHANNEL};

    NetworkSession& _session;
    NetworkProfilePreferences& _profile;
    PlayerAppearanceStore& _appearance;
    PlayerSpawnService& _avatars;
    std::map<std::string, Change> _pending; // by request: not yet decided
    // On a host, by player: accepted, and not yet saved there. A later change takes the place of an earlier.
    std::map<int, ProfileChange> _parked;
    std::string _latest_check_id, _latest_check_name;
};
