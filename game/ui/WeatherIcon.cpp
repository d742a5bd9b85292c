#include "game/ui/WeatherIcon.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/interface/Painter.h"

namespace {

struct Look {
    const char *name, *picture;
};
// By weather: sunny, cloudy, rainy, foggy.
constexpr Look LOOKS[] = {{"clear", "clear_day"}, {"cloudy", "cloudy"}, {"rainy", "rain"}, {"foggy", "fog"}};
constexpr Look UNKNOWN{"unknown", "clear_day"};
constexpr int SUNNY = 0;

const Look& look_of(int weather) {
    return weather >= 0 && weather < int(std::size(LOOKS)) ? LOOKS[weather] : UNKNOWN;
}

} // namespace

WeatherIcon::WeatherIcon() {
    set_pointer(Pointer::PASS);
    set_minimum_size({34, 34});
    set_weather(SUNNY);
}

void WeatherIcon::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("weather", &WeatherIcon::set_weather);
    fields.add("nighttime", &WeatherIcon::set_nighttime);
}

void WeatherIcon::set_weather(int weather) {
    set_tooltip(look_of(weather).name);
    if (std::exchange(_weather, weather) != weather) redraw();
}

void WeatherIcon::set_nighttime(bool is_nighttime) {
    if (std::exchange(_is_nighttime, is_nighttime) != is_nighttime) redraw();
}

void WeatherIcon::draw(Painter& painter) {
    const bool is_clear_night = _weather == SUNNY && _is_nighttime;
    const std::string name = is_clear_night ? "clear_night" : look_of(_weather).picture;
    const float side = std::min(size().x, size().y);
    painter.picture(instance().content().get<Picture>("ui/icons/weather/" + name),
                    {(size() - side) * 0.5f, Vec2(side)});
}
