/*
 * Carries the clock and the weather over to the scene by way of WorldLook. setup puts a copy of
 * the environment in place, collects the water materials, adds the rain and connects the signals.
 * After that on_frame moves the rain every frame but renews the look only about every tenth of a
 * second. A new weather is blended in over ten seconds through _from, _to and _blend.
 */
#include "game/world/WorldTimeVisualController.h"

#include "engine/core/Instance.h"
#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Lamp.h"
#include "engine/drawing/Particles.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Sun.h"
#include "game/world/WorldLook.h"

void WorldTimeVisualController::setup(WorldTimeService* clock, EnvironmentNode* environment, Sun* sun,
                                      WorldWeatherService* weather, Node3D* rain_target) {
    _clock = clock;
    _environment = environment;
    _sun = sun;
    _rain_target = rain_target;
    // Frames stay off if setup returns early, so a half-prepared scene is not updated.
    set_frame_enabled(false);
    if (!clock || !environment || !environment->environment || !sun)
        return instance().log().error("World time visuals require an environment and sun.");
    if (!_copy_environment()) return;
    _waters.clear();
    for (const std::string_view path : {SALT_WATER_MATERIAL, FRESH_WATER_MATERIAL, SURF_MATERIAL})
        if (const auto water = instance().own<Material>(path)) _waters.push_back(water);
    _add_rain();
    if (weather) {
        // Begins settled in the present weather instead of blending into it.
        _from = _to = weather->get_weather();
        _blend = 1;
        weather->weather_changed.connect(this, &WorldTimeVisualController::_on_weather_changed);
        // On arrival the weather shows at once. The service emits weather_changed before arrived,
        // so _to is already right, and with both ends equal the blend no longer matters.
        weather->arrived.connect(this, [this] { _from = _to; });
    }
    // A saved game or a friend's may begin at night, and nobody should see the morning first.
    clock->time_changed.connect(this, [this](double, WorldTimeService::Phase) { _update_look(); });
    set_frame_enabled(true);
    _update_look();
}

bool WorldTimeVisualController::_copy_environment() {
    Log& log = instance().log();
    const auto copy = std::make_shared<Environment>(*_environment->environment);
    if (!copy->sky) {
        log.error("World time visuals could not duplicate the world environment.");
        return false;
    }
    // Copying the environment copies only the pointer to its sky, and copying the sky only the
    // pointer to its material. Each level needs its own copy, or the look would be written into
    // the shared originals.
    copy->sky = std::make_shared<Environment::Sky>(*copy->sky);
    if (!copy->sky->material) {
        log.error("World time visuals require a sky material.");
        return false;
    }
    copy->sky->material = std::make_shared<Material>(*copy->sky->material);
    if (copy->sky->material->shader != "sky") {
        log.error("World time visuals require the Kelpmoor sky material.");
        return false;
    }
    // Put in place only after all checks, so a failure leaves the node with the environment it
    // had.
    _environment->environment = copy;
    return true;
}

void WorldTimeVisualController::_add_rain() {
    // A second setup replaces the rain instead of adding another.
    if (_rain) _rain->free();
    auto& rain = add_new<Particles>("LocalRain");
    rain.amount = RAIN_PARTICLE_AMOUNT;
    // Starts dry; _update_look sets the share and the emitting from the weather.
    rain.amount_share = 0;
    rain.is_emitting = false;
    rain.life_seconds = 1.25;
    rain.seen_from = {{-7, -9, -7}, {7, 5, 7}};
    rain.box_extents = {6.5f, 1, 6.5f};
    rain.repeats = 1;
    rain.spread = 5;
    rain.least_speed = RAIN_VELOCITY_MIN;
    rain.most_speed = RAIN_VELOCITY_MAX;
    rain.gravity = {0, -2, 0};
    rain.size = RAIN_DROP_SIZE;
    rain.color = {0.48f, 0.78f, 0.9f, 0.72f};
    _rain = &rain;
    _follow_target();
}

void WorldTimeVisualController::_follow_target() {
    // Uses the position as drawn, so the rain keeps to the animal that is seen, with its source 7
    // above.
    if (_rain && _rain_target)
        _rain->set_world_position(_rain_target->drawn_world_transform().position + RAIN_EMITTER_OFFSET);
}

void WorldTimeVisualController::_on_weather_changed(WorldWeatherService::Weather weather, double) {
    // The service may announce the same weather again. Starting over would set _from to the target
    // and cut a running blend short.
    if (weather == _to) return;
    _from = _to;
    _to = weather;
    _blend = 0;
}

void WorldTimeVisualController::on_frame(double seconds) {
    _follow_target();
    // A step of 0.1 seconds adds 0.01, and the cap at 1 marks the end of the blend.
    _blend = std::min(_blend + seconds / WEATHER_TRANSITION_SECONDS, 1.0);
    _gathered_seconds += seconds;
    if (_gathered_seconds < UPDATE_INTERVAL_SECONDS) return;
    _gathered_seconds = 0;
    _update_look();
}

void WorldTimeVisualController::_update_look() {
    if (!_clock || !_environment || !_sun) return;
    const WorldLook look(_clock->get_time_hours(), _from, _to, _blend);
    look.apply(*_environment->environment, *_sun);
    for (const auto& water : _waters) look.apply_to_water(*water);
    for (Lamp* lamp : Stage::of(*_environment).lamps) {
        lamp->energy = float(look.lamps);
        lamp->glow = float(look.lamps_in_air);
    }
    if (!_rain) return;
    _rain->amount_share = look.rain;
    // Below a hundredth, fewer than six of the 560 drops would be left, so emitting stops.
    _rain->is_emitting = look.rain > 0.01;
}
