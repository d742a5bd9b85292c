/*
 * Fades a looping rain sound in and out. A change of weather and a switch to active both lead to
 * _follow, which starts the sound if needed and chooses the fade; a finished fade-out stops
 * playback. Switching to inactive skips the fade and silences at once.
 */
#include "game/world/RainAmbience.h"

#include "engine/core/Fields.h"

void RainAmbience::describe(Fields& fields) {
    SoundPlayer::describe(fields);
    fields.add("rain_volume_db", &RainAmbience::rain_volume_db);
    fields.add("fade_seconds", &RainAmbience::fade_seconds);
}

void RainAmbience::on_ready() {
    bus = "SFX";
    loops = true;
    set_sound(std::string(RAIN_STREAM_PATH));
    set_volume_db(SILENT_VOLUME_DB);
}

void RainAmbience::configure(WorldWeatherService* weather_service) {
    // Without this, the former service would go on steering the sound. The present weather isn't
    // read here but in set_active, so configure belongs before it; otherwise the sound waits for
    // the next change.
    _weather_connection.disconnect();
    _weather = weather_service;
    if (weather_service)
        _weather_connection = weather_service->weather_changed.connect(
            this, [this](WorldWeatherService::Weather weather, double) {
                _follow(weather == WorldWeatherService::RAINY);
            });
}

void RainAmbience::set_active(bool active) {
    if (std::exchange(_is_active, active) == active) return;
    if (active) return _follow(_is_raining());
    _fade.stop();
    stop();
    set_volume_db(SILENT_VOLUME_DB);
}

void RainAmbience::_follow(bool is_raining) {
    if (!_is_active) return;
    // Two fades at once would both write the volume.
    _fade.stop();
    if (is_raining && sound()) {
        // When rain returns during a fade-out, the sound is still playing and rises from its
        // present volume instead of starting over.
        if (!is_playing()) {
            set_volume_db(SILENT_VOLUME_DB);
            play();
        }
        _fade_to(rain_volume_db, false);
    } else if (!is_raining && is_playing()) {
        _fade_to(SILENT_VOLUME_DB, true);
    }
}

void RainAmbience::_fade_to(float volume, bool stops_then) {
    if (fade_seconds <= 0) {
        set_volume_db(volume);
        if (stops_then) _finish_fade_out();
        return;
    }
    _fade = animate().change(*this, &SoundPlayer::volume_db, &SoundPlayer::set_volume_db, volume,
                             fade_seconds, Curve::SINE_IN_OUT);
    if (stops_then) _fade.finished([this] { _finish_fade_out(); });
}

void RainAmbience::_finish_fade_out() {
    // Rain may have begun again by the time the fade ends, and then the sound must go on.
    if (_is_raining()) return;
    stop();
    set_volume_db(SILENT_VOLUME_DB);
}
