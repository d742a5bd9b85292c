#include <cstdio>

#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Window.h"
#include "game/GameClasses.h"

int main(int count, char** arguments) {
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    Platform platform;
    Instance game(platform, {.arguments = {arguments + 1, arguments + count},
                             .private_folder = {},
                             .environment = {},
                             .seed = 1,
                             .window = Vec2i(1280, 720)});
    add_game_classes(game.classes());
    game.root().add(game.make_scene("world/test_world"));
    Camera& camera = game.root().add_new<Camera>("Camera");
    const auto number = [&](int i) { return float(std::atof(arguments[i])); };
    camera.set_position({number(2), number(3), number(4)});
    camera.set_rotation(yaw_rotation(glm::radians(number(5))) *
                        glm::angleAxis(glm::radians(number(6)), Vec3(1, 0, 0)));
    camera.make_current();
    game.stage().set_picture_size(Vec2i(640, 360));
    game.step(0.1);
    std::printf("%zu triangles, %zu draws\n", game.window()->renderer().count().triangles,
                game.window()->renderer().count().draws);
    return game.window()->picture().save_png(arguments[1]) ? 0 : 1;
}
