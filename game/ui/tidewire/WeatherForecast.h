#pragma once

#include "engine/interface/Panel.h"

class PlayerJobService;
class WorldTimeService;

// The weather of the next hours, as the plan of the day has it.
class WeatherForecast : public Panel {
public:
    void setup(const PlayerJobService& jobs, const WorldTimeService& world_time);
    void refresh();
    // Moves on when the next part of the day has begun.
    void follow_time();

    // "8am", or "8:30am".
    static std::string compact_time(double hour);

private:
    Ref<const PlayerJobService> _jobs;
    Ref<const WorldTimeService> _world_time;
    int _first_segment = -1;
};
