#pragma once

#include "engine/interface/Control.h"

class Picture;

// The sky as a small picture, with the weather's name as its tooltip.
class WeatherIcon : public Control {
public:
    WeatherIcon();
    static void describe(Fields& fields);

    // A Weather of WorldWeatherService.
    void set_weather(int weather);
    void set_nighttime(bool is_nighttime);

protected:
    void draw(Painter& painter) override;

private:
    int _weather = 0;
    bool _is_nighttime = false;
};
