#pragma once

#include "engine/core/Node.h"
#include "game/world/WorldWeatherService.h"

class EnvironmentNode;
class Node3D;
class Particles;
class Sun;
struct Environment;
struct Material;

// Lets sky, light, fog and water follow the clock and the weather, and rain fall around one's own animal.
class WorldTimeVisualController : public Node {
public:
    static constexpr double UPDATE_INTERVAL_SECONDS = 0.1;
    static constexpr double WEATHER_TRANSITION_SECONDS = 10;
    static constexpr Vec3 RAIN_EMITTER_OFFSET{0, 7, 0};
    static constexpr int RAIN_PARTICLE_AMOUNT = 560;
    static constexpr float RAIN_VELOCITY_MIN = 16, RAIN_VELOCITY_MAX = 20;
    static constexpr Vec3 RAIN_DROP_SIZE{0.014f, 0.34f, 0.014f};
    static constexpr std::string_view SALT_WATER_MATERIAL = "world/materials/stylized_water",
                                      FRESH_WATER_MATERIAL = "world/materials/stylized_water_fresh",
                                      SURF_MATERIAL = "world/materials/shoreline";

    // The weather and the one on whom it rains may be missing.
    void setup(WorldTimeService* clock, EnvironmentNode* environment, Sun* sun, WorldWeatherService* weather,
               Node3D* rain_target);

protected:
    void on_frame(double seconds) override;

private:
    bool _copy_environment();
    void _add_rain();
    void _follow_target();
    void _on_weather_changed(WorldWeatherService::Weather weather, double seconds);
    void _update_look();

    Ref<WorldTimeService> _clock;
    Ref<EnvironmentNode> _environment;
    Ref<Sun> _sun;
    Ref<Node3D> _rain_target;
    Ref<Particles> _rain;
    std::vector<std::shared_ptr<Material>> _waters; // shared with everything that shows them
    double _gathered_seconds = 0;
    WorldWeatherService::Weather _from = WorldWeatherService::SUNNY, _to = WorldWeatherService::SUNNY;
    double _blend = 1; // 1 when settled
};
