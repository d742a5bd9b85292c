#include "tools/content/Studio.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Window.h"
#include "game/GameClasses.h"
#include "game/world/WorldTimeVisualController.h"

Studio::Studio(const std::string& scene, Vec2i window_size, Vec2i world_size)
    : _game(_platform, {.seed = 1, .window = window_size}) {
    add_game_classes(_game.classes());
    _game.root().add(_game.make_scene(scene));
    _camera = &_game.root().add_new<Camera>("Camera");
    _game.stage().set_picture_size(world_size);
    _clock = &_game.root().add_new<WorldTimeService>("WorldTimeService");
    _weather = &_game.root().add_new<WorldWeatherService>("WorldWeatherService");
    // Rain falls where one's own animal would stand.
    auto& animal = _camera->add_new<Node3D>("Animal");
    animal.set_position({0, -1.5f, -5});
    const Stage& stage = _game.stage();
    if (stage.environments.empty() || stage.suns.empty()) return;
    _game.root()
        .add_new<WorldTimeVisualController>("WorldTimeVisualController")
        .setup(_clock, stage.environments[0], stage.suns[0], _weather, &animal);
}

Picture Studio::take(const Shot& shot) {
    _camera->set_position(shot.from);
    _camera->set_rotation(yaw_rotation(glm::radians(shot.yaw)) *
                          glm::angleAxis(glm::radians(shot.pitch), Vec3(1, 0, 0)));
    _clock->synchronize_time(shot.hour);
    _weather->apply_authoritative_snapshot(shot.weather, 0);
    // Lets the weather settle, rain reach the ground and animals take their pose, unseen.
    _camera->clear_current();
    for (int i = 0; i < 120; ++i) _game.step(0.1);
    _camera->make_current();
    _game.step(0);
    return _game.window()->picture();
}
