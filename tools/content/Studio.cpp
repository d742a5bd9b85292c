#include "tools/content/Studio.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Window.h"
#include "game/GameClasses.h"
#include "game/world/WorldLook.h"

Studio::Studio(const std::string& scene, Vec2i window_size, Vec2i world_size)
    : _game(_platform, {.arguments = {}, .private_folder = {}, .environment = {}, .seed = 1, .window = window_size}) {
    add_game_classes(_game.classes());
    _game.root().add(_game.make_scene(scene));
    _camera = &_game.root().add_new<Camera>("Camera");
    _camera->make_current();
    _game.stage().set_picture_size(world_size);
}

Picture Studio::take(const Shot& shot) {
    _camera->set_position(shot.from);
    _camera->set_rotation(yaw_rotation(glm::radians(shot.yaw)) * glm::angleAxis(glm::radians(shot.pitch), Vec3(1, 0, 0)));
    const WorldLook look(shot.hour, shot.weather, shot.weather, 1);
    const Stage& stage = _game.stage();
    if (!stage.environments.empty() && !stage.suns.empty()) look.apply(*stage.environments[0]->environment, *stage.suns[0]);
    for (const char* water : {"world/materials/stylized_water", "world/materials/stylized_water_fresh"})
        if (const auto material = _game.own<Material>(water)) look.apply_to_water(*material);
    for (Lamp* lamp : stage.lamps) lamp->energy = float(1 - look.daylight);
    constexpr int FRAMES = 40; // so that animals have taken their pose and rain has reached the ground
    for (int i = 0; i < FRAMES; ++i) _game.step(0.05);
    return _game.window()->picture();
}
