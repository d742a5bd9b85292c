/*
 * Shares the host's weather and the time it has left. A change of weather triggers tell_all, the
 * interval adds regular updates between changes, and follow applies what arrives. As with the
 * clock, persistence tracking is on only while hosting.
 */
#include "game/network/world/NetworkWorldWeatherService.h"

NetworkWorldWeatherService::NetworkWorldWeatherService(NetworkSession& session,
                                                       WorldWeatherService& world_weather)
    : HostRelay({.receive = Call::RECEIVE_WORLD_WEATHER_SNAPSHOT,
                 .capability = NetworkProtocol::WORLD_WEATHER_CAPABILITY,
                 .interval = SYNC_INTERVAL_SECONDS},
                session),
      _weather(world_weather) {
    world_weather.weather_changed.connect(this, &NetworkWorldWeatherService::tell_all);
}

std::optional<WorldWeatherSnapshot> NetworkWorldWeatherService::observe() const {
    WorldWeatherSnapshot snapshot;
    snapshot.weather = _weather.get_weather();
    // Sent along with the weather so that followers also know how long it is to last.
    snapshot.seconds_remaining = _weather.get_seconds_remaining();
    return snapshot;
}

bool NetworkWorldWeatherService::follow(const WorldWeatherSnapshot& snapshot) {
    _weather.apply_authoritative_snapshot(snapshot.weather, snapshot.seconds_remaining);
    return true;
}

void NetworkWorldWeatherService::begin_hosting(const std::string& session_id) {
    _weather.set_persistence_tracking_enabled(true);
    // The session id is hashed into the number that starts the weather session, so the start
    // depends on the session and not on a saved value.
    _weather.begin_authoritative_session(text_hash(session_id));
}

// In a game as outside it stays sunny until a host says something else.
void NetworkWorldWeatherService::begin_following(bool) { end(); }

void NetworkWorldWeatherService::end() {
    // Tracking is switched off before the session ends, so the return to the weather outside a
    // session is not tracked as the player's own.
    _weather.set_persistence_tracking_enabled(false);
    _weather.end_session();
}
