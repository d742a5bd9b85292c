#pragma once

#include "engine/sound/SoundPlayer.h"
#include "game/world/WorldWeatherService.h"

// The sound of rain, as long as it rains in the world and somebody is there.
class RainAmbience : public SoundPlayer {
public:
    static constexpr std::string_view RAIN_STREAM_PATH = "audio/ambience/rain_loop_ontario";
    static constexpr float SILENT_VOLUME_DB = -60;

    static void describe(Fields& fields);

    float rain_volume_db = -8;
    double fade_seconds = 2.5;

    // Follows this weather; none is allowed.
    void configure(WorldWeatherService* weather_service);
    void set_active(bool active);

protected:
    void on_ready() override;

private:
    void _follow(bool is_raining);
    void _fade_to(float volume, bool stops_then);
    void _finish_fade_out();
    bool _is_raining() const { return _weather && _weather->is_raining(); }

    Ref<WorldWeatherService> _weather;
    Connection _weather_connection;
    Animation _fade;
    bool _is_active = false;
};
