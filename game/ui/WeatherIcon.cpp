/*
 * Draws one picture for the weather and, when it is sunny, for day or night. The setters redraw
 * only on a change; _picture chooses a name under ui/icons/weather, and draw fetches that picture
 * and centres it as a square.
 */
#include "game/ui/WeatherIcon.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/interface/Painter.h"

WeatherIcon::WeatherIcon() {
    set_pointer(Pointer::PASS);
    set_minimum_size({34, 34});
    // Changes no weather and redraws nothing, but gives a new icon its tooltip.
    set_weather(_weather);
}

void WeatherIcon::describe(Fields& fields) {
    Control::describe(fields);
    fields.add<WeatherIcon, int>("weather", [](WeatherIcon& icon, int weather) {
        icon.set_weather(WorldWeatherService::Weather(weather));
    });
    fields.add("nighttime", &WeatherIcon::set_nighttime);
}

void WeatherIcon::set_weather(WorldWeatherService::Weather weather) {
    set_tooltip(weather == WorldWeatherService::SUNNY ? "clear" : WorldWeatherService::weather_name(weather));
    if (std::exchange(_weather, weather) != weather) redraw();
}

void WeatherIcon::set_nighttime(bool is_nighttime) {
    if (std::exchange(_is_nighttime, is_nighttime) != is_nighttime) redraw();
}

std::string WeatherIcon::_picture() const {
    switch (_weather) {
    case WorldWeatherService::CLOUDY:
        return "cloudy";
    case WorldWeatherService::RAINY:
        return "rain";
    case WorldWeatherService::FOGGY:
        return "fog";
    default:
        // Only a sunny sky has a night picture. Any weather without a case of its own looks like a
        // clear day.
        return _is_nighttime && _weather == WorldWeatherService::SUNNY ? "clear_night" : "clear_day";
    }
}

void WeatherIcon::draw(Painter& painter) {
    const float side = std::min(size().x, size().y);
    painter.picture(instance().content().get<Picture>("ui/icons/weather/" + _picture()),
                    {(size() - side) * 0.5f, Vec2(side)});
}
