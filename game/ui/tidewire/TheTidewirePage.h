#pragma once

#include "game/jobs/PlayerJobService.h"
#include "game/ui/LaptopPage.h"

class Button;
class Panel;
class WeatherForecast;
class WorldTimeService;

// The island's notice board on a laptop: jobs, what they have earned, and the weather that is to come.
class TheTidewirePage : public LaptopPage {
public:
    void setup(PlayerJobService& jobs, const WorldTimeService& world_time);

    void activate() override;
    void deactivate() override;
    void forget_game() override { _select_view(DAILY); }
    bool focus_initial() override;

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    enum View { DAILY, LIFETIME, PAYMENTS };

    void _select_view(View view);
    void _refresh();
    void _refresh_time();
    void _show_job(const PlayerJobService::ShownJob& job, Panel& row);

    Ref<PlayerJobService> _jobs;
    View _view = DAILY;
    std::vector<Button*> _tabs; // in the order of the views
    WeatherForecast* _forecast = nullptr;
};
