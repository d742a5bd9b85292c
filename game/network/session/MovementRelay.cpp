/*
 * Carries movement between host and clients, and news of rescues beside it. A client sends its
 * player's input up to thirty times a second, and the host moves the avatars by it and sends a
 * list of all their snapshots up to twenty times a second. The client corrects its own avatar by
 * that list and passes the other entries to theirs, walking them on for a moment when lists fail
 * to come. A rescue goes from a player to the host, who checks it against the attempt that is
 * running, enters it and tells everybody. Counters and rescues outlive a connection, so clear must
 * run between two sessions.
 */
#include "game/network/session/MovementRelay.h"

#include "engine/core/Text.h"
#include "engine/core/VectorValue.h"
#include "engine/network/Codec.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"

namespace {

constexpr size_t MOST_ATTEMPT_LENGTH = 96;

bool is_attempt(const std::string& id) { return !id.empty() && Text::length(id) <= MOST_ATTEMPT_LENGTH; }

// Once so much time has passed. Of a long frame only the rest counts on.
bool is_due(double& since, double interval) {
    // At most one call for each step: with an interval of 0.05 and 0.12 gathered it fires once and
    // keeps 0.02, so a long frame causes no burst.
    if (since < interval) return false;
    since = std::fmod(since, interval);
    return true;
}

} // namespace

void RescuePresentation::describe(Entries<RescuePresentation>& entries) {
    entries.add("session_id", &RescuePresentation::session_id);
    entries.add("generation", &RescuePresentation::generation, 1);
    entries.add("peer_id", &RescuePresentation::peer_id, 1);
    entries.add("active", &RescuePresentation::active);
    entries.add("attempt_id", &RescuePresentation::attempt_id, 1, MOST_ATTEMPT_LENGTH);
}

void MovementRelay::clear() {
    _since_input = _since_snapshots = _since_heard = _since_answered = 0;
    // _input_sequence stays, so the first differences afterwards count from 0. With 1010 sent and
    // 1005 acknowledged they are 1010 and 1005, and the correction still goes through.
    _answered_input = _sent_before = 0;
    _others.clear();
    while (!_rescues.empty()) forget_peer(_rescues.begin()->first);
}

void MovementRelay::forget_peer(int peer_id) {
    const auto rescue = _rescues.find(peer_id);
    if (rescue == _rescues.end()) return;
    // Copied because the erase destroys it. The entry is gone before the signal, so a listener
    // that asks again finds the rescue ended.
    const std::string attempt_id = rescue->second;
    _rescues.erase(rescue);
    _session.remote_recovery_presentation_changed.emit({peer_id, false, attempt_id});
}

void MovementRelay::step(double seconds) {
    _since_input += seconds;
    _since_snapshots += seconds;
    _since_answered += seconds;
    if (_session.is_joined_client()) {
        if (is_due(_since_input, INPUT_INTERVAL)) send_input();
        _bridge_gap(seconds);
    }
    if (_session.is_host() && is_due(_since_snapshots, SNAPSHOT_INTERVAL)) _send_snapshots();
}

// ---- Walking

void MovementRelay::send_input() {
    Player* avatar = _with.spawn_service->get_avatar(_session.get_local_peer_id());
    // The number grows only when an input is really sent, since _on_snapshots compares it with
    // what the host acknowledges.
    if (avatar) submit_movement_input.ask_host(avatar->capture_network_input(++_input_sequence));
}

bool MovementRelay::is_held_up() const {
    constexpr double MOST_WITHOUT_ANSWER = 0.5; // seconds; he answers twenty times in one
    return _session.is_joined_client() && _since_answered > MOST_WITHOUT_ANSWER;
}

void MovementRelay::_on_input(int sender, const MovementInput& input) {
    // The avatar is chosen by the sender and not by anything in the message, so an input moves
    // only the sender's own.
    if (!_session.is_host() || !_session.is_authenticated_peer(sender)) return;
    if (Player* avatar = _with.spawn_service->get_avatar(sender))
        avatar->apply_authoritative_network_input(input);
}

Player* MovementRelay::_avatar_of(const MovementSnapshot& snapshot) const {
    return _with.spawn_service->get_avatar(NetworkProtocol::read_peer_id(snapshot.peer_id));
}

void MovementRelay::_send_snapshots() {
    if (_session.get_player_count() < 2) return;
    List snapshots;
    for (const int peer_id : _session.get_authenticated_peer_ids()) {
        const Player* avatar = _with.spawn_service->get_avatar(peer_id);
        if (!avatar) continue;
        Dictionary snapshot = Entries<MovementSnapshot>::write(avatar->make_network_snapshot(peer_id));
        // Only the copy that travels is rounded; the avatar keeps its exact values.
        for (const char* key : {"position", "velocity", "visual_yaw"})
            snapshot.set(key, rounded_for_the_wire(snapshot[key]));
        snapshots.push_back(std::move(snapshot));
    }
    receive_movement_snapshots.to_all(snapshots);
}

void MovementRelay::_on_snapshots(int, const Value& snapshots) {
    if (!_session.is_joined_client() || !snapshots.to_list()) return;
    const int own_id = _session.get_local_peer_id();
    // The new list replaces the old one whole, so whoever is missing from it is no longer walked
    // on by _bridge_gap.
    _others.clear();
    _since_heard = _bridged = 0;
    for (const Value& data : *snapshots.to_list()) {
        const auto snapshot = Entries<MovementSnapshot>::read(data);
        Player* avatar = snapshot ? _avatar_of(*snapshot) : nullptr;
        if (!avatar) continue;
        if (snapshot->peer_id == own_id) {
            // Both are counted since the last list. With 4 inputs sent and 1 answered, 1 is less
            // than 4 / 2 and the correction is left out; with 3 sent, 3 / 2 is 1 and one answer is
            // enough.
            const int64_t heard = snapshot->acknowledged_input,
                          answered = heard - std::exchange(_answered_input, heard),
                          sent = _input_sequence - std::exchange(_sent_before, _input_sequence);
            // A list that acknowledges nothing new doesn't reset _since_answered, so is_held_up
            // also notices when only the way to the host is stalled.
            if (answered <= 0) continue;
            _since_answered = 0;
            // Without news of him his copy there goes astray, and he shouldn't follow it.
            if (answered >= sent / 2) avatar->apply_local_prediction_correction(*snapshot);
        } else {
            avatar->push_network_snapshot(*snapshot);
            _others.push_back(*snapshot);
        }
    }
}

// When a list is lost, the others walk on for a moment as they did, or they would falter at every loss.
void MovementRelay::_bridge_gap(double seconds) {
    constexpr int MOST_BRIDGED = 4;
    _since_heard += seconds;
    // The first bridge comes 0.06 seconds after a list, which leaves a late one some slack, and
    // the next ones 0.05 apart. After four the others stand still until a list comes.
    if (_since_heard < 1.2 * SNAPSHOT_INTERVAL || _bridged == MOST_BRIDGED) return;
    _since_heard -= SNAPSHOT_INTERVAL;
    ++_bridged;
    for (MovementSnapshot& other : _others) {
        // The stored snapshot moves too, so each bridge starts where the last one ended: at a
        // speed of 5 that is 0.25 further each time.
        other.position += other.velocity * float(SNAPSHOT_INTERVAL);
        if (Player* avatar = _avatar_of(other)) avatar->push_network_snapshot(other);
    }
}

void MovementRelay::publish_teleport(int peer_id) {
    if (const Player* avatar = _with.spawn_service->get_avatar(peer_id))
        receive_authoritative_teleport.to_all(avatar->make_network_snapshot(peer_id));
}

void MovementRelay::_on_teleport(int, const MovementSnapshot& snapshot) {
    if (!_session.is_joined_client()) return;
    // Otherwise _bridge_gap would walk him on from where he was before the teleport. The next list
    // brings him back in.
    std::erase_if(_others, [&](const MovementSnapshot& other) { return other.peer_id == snapshot.peer_id; });
    if (Player* avatar = _avatar_of(snapshot)) avatar->apply_network_teleport(snapshot);
}

// ---- Rescue from the water

void MovementRelay::request_respawn(const Vec3& position) {
    if (_session.is_gameplay_session_active()) submit_safe_respawn_request.ask_host(position);
}

void MovementRelay::_on_respawn_request(int sender, const Vec3& position) {
    if (_session.is_host() && _session.is_authenticated_peer(sender) && MovementSnapshot::is_near(position))
        _session.remote_recovery_requested.emit(sender, position);
}

void MovementRelay::request_presentation(bool active, const std::string& attempt_id) {
    if (_session.is_gameplay_session_active() && is_attempt(attempt_id))
        submit_recovery_presentation.ask_host(_session.get_session_id(), active, attempt_id);
}

void MovementRelay::_on_presentation(int sender, const std::string& session_id, bool active,
                                     const std::string& attempt_id) {
    if (_session.is_host() && _session.is_authenticated_peer(sender) &&
        session_id == _session.get_session_id() && is_attempt(attempt_id))
        _present_rescue(sender, active, attempt_id);
}

void MovementRelay::_present_rescue(int peer_id, bool active, const std::string& attempt_id) {
    const auto rescue = _rescues.find(peer_id);
    // Without a running rescue only a start passes; with one, only news of the same attempt. While
    // "a" runs, both a start and an end of "b" are dropped.
    if (rescue == _rescues.end() ? !active : rescue->second != attempt_id) return;
    const RescuePresentation record{_session.get_session_id(), _session.get_operation_generation(), peer_id,
                                    active, attempt_id};
    // The host enters the record by the same handler as the clients, so his own listeners hear of
    // it too.
    _on_presentation_record(NetworkPeer::HOST, record);
    receive_recovery_presentation.to_all(record);
}

// One rescue at a time: a late end of an old one doesn't end the new one.
void MovementRelay::_on_presentation_record(int, const RescuePresentation& record) {
    const auto& [session_id, generation, peer_id, active, attempt_id] = record;
    if (session_id != _session.get_session_id() || !_session.is_authenticated_peer(peer_id)) return;
    const auto rescue = _rescues.find(peer_id);
    if (rescue == _rescues.end() ? !active : rescue->second != attempt_id) return;
    // An end gets this far only when an entry was found, so the erase below has something to
    // erase.
    if (active)
        _rescues[peer_id] = attempt_id;
    else
        _rescues.erase(rescue);
    _session.remote_recovery_presentation_changed.emit({peer_id, active, attempt_id});
}
