#pragma once

#include "engine/interface/Control.h"
#include "game/world/WorldWeatherService.h"

class Picture;

// The sky as a small picture, with the weather's name as its tooltip.
class WeatherIcon : public Control {
public:
    WeatherIcon();
    static void describe(Fields& fields);

    void set_weather(WorldWeatherService::Weather weather);
    void set_nighttime(bool is_nighttime);

protected:
    void draw(Painter& painter) override;

private:
    std::string _picture() const;

    WorldWeatherService::Weather _weather = WorldWeatherService::SUNNY;
    bool _is_nighttime = false;
};
