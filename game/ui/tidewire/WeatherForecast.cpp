/*
 * Shows the weather from the current part of the day onwards, out of the plan that the job service
 * holds. A refresh remembers the segment it began with, and following the clock builds the rows
 * again only once that segment has changed. Both read what setup stores, so setup comes first.
 */
#include "game/ui/tidewire/WeatherForecast.h"

#include "engine/core/Text.h"
#include "engine/interface/Rows.h"
#include "game/jobs/PlayerJobService.h"
#include "game/ui/WeatherIcon.h"

namespace {

constexpr int MOST_SLOTS = 4;

struct Slot {
    std::string hour;
    WorldWeatherService::Weather weather;
    bool is_night;
};

void show_slot(const Slot& slot, Control& row) {
    set_texts(row, {{"Hour", slot.hour}});
    auto& icon = row.require<WeatherIcon>("Icon");
    icon.set_weather(slot.weather);
    icon.set_nighttime(slot.is_night);
}

} // namespace

void WeatherForecast::setup(const PlayerJobService& jobs, const WorldTimeService& world_time) {
    _jobs = &jobs;
    _world_time = &world_time;
}

void WeatherForecast::follow_time() {
    if (WorldWeatherService::daily_plan_segment(_world_time->get_time_hours()) != _first_segment) refresh();
}

void WeatherForecast::refresh() {
    _first_segment = WorldWeatherService::daily_plan_segment(_world_time->get_time_hours());
    const WorldWeatherService::DailyPlan& segments = _jobs->get_forecast();
    const int count = int(segments.size());
    std::vector<Slot> slots;
    // An empty plan ends the loop before the remainder by count is taken. A plan of 6 begun at
    // segment 4 shows 4, 5, 0 and 1.
    for (int i = 0; i < std::min(count, MOST_SLOTS); ++i) {
        const auto& [hour, weather] = segments[size_t((_first_segment + i) % count)];
        slots.push_back(
            {compact_time(hour), weather, WorldTimeService::phase_for_hour(hour) == WorldTimeService::NIGHT});
    }
    require<Cells>("Slots").show(slots, &Slot::hour, show_slot);
    require<Control>("Unavailable").set_visible(slots.empty());
}

std::string WeatherForecast::compact_time(double hour) {
    // 8.5 gives 510 minutes, and (8 + 11) % 12 + 1 is 8, so "8:30am". Hours 0 and 12 both come out
    // as 12.
    const int minutes = int(WorldTimeService::wrap_hours(hour) * 60);
    const std::string past = minutes % 60 ? format(":%02d", minutes % 60) : "";
    return format("%d%s%s", (minutes / 60 + 11) % 12 + 1, past, minutes < 12 * 60 ? "am" : "pm");
}
