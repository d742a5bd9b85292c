/*
 * Keeps the players' clocks on the host's time. observe reads the hour, at an interval and
 * whenever the time is set by authority, and follow applies it. Persistence tracking is on only
 * while hosting, so that a visit leaves the player's own saved hour alone.
 */
#include "game/network/world/NetworkWorldTimeService.h"

NetworkWorldTimeService::NetworkWorldTimeService(NetworkSession& session, WorldTimeService& world_time)
    : HostRelay({.receive = Call::RECEIVE_WORLD_TIME_SNAPSHOT,
                 .capability = NetworkProtocol::WORLD_TIME_CAPABILITY,
                 .interval = SYNC_INTERVAL_SECONDS},
                session),
      _clock(world_time) {
    world_time.authoritative_time_set.connect(this, &NetworkWorldTimeService::tell_all);
}

std::optional<WorldTimeSnapshot> NetworkWorldTimeService::observe() const {
    WorldTimeSnapshot snapshot;
    snapshot.time_hours = _clock.get_time_hours();
    return snapshot;
}

bool NetworkWorldTimeService::follow(const WorldTimeSnapshot& snapshot) {
    _clock.synchronize_time(snapshot.time_hours);
    // The snapshot's own rule covers the range of the hour, so nothing is left to refuse here.
    return true;
}

void NetworkWorldTimeService::begin_hosting(const std::string&) {
    _clock.set_persistence_tracking_enabled(true);
    // Resumes from the saved hour instead of a fresh start.
    _clock.begin_session(_clock.get_persistent_time_hours());
}

void NetworkWorldTimeService::begin_following(bool is_told) {
    // Closes a hosted session and its tracking first; a new session begins only if is_told is set.
    end();
    if (is_told) _clock.begin_session();
}

void NetworkWorldTimeService::end() {
    _clock.set_persistence_tracking_enabled(false);
    _clock.end_session();
}
