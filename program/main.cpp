/*
 * Builds the whole game in one instance: classes, then the action file, then the main scene. After
 * that it either enters the platform's loop or, with KELPMOOR_PICTURE set, steps 90 ticks by hand
 * and writes one picture.
 */
#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Window.h"
#include "engine/input/Input.h"
#include "engine/system/Folders.h"
#include "game/GameClasses.h"
#include "game/main/ReadAhead.h"

namespace {

// Runs for a moment and keeps what is seen then, for whoever wants to look at the game without a display.
int save_picture(Instance& instance, const std::string& file) {
    constexpr int FRAMES = 90;
    for (int i = 0; i < FRAMES; ++i) instance.step(Instance::TICK_SECONDS);
    return instance.window()->picture().save_png(file) ? 0 : 1;
}

} // namespace

int main(int count, char** arguments) {
    Platform platform;
    // Declared between the platform and the instance, so at the end the instance goes first, then
    // this future, then the platform.
    const std::future<void> reading = read_ahead(platform);
    Instance instance(platform, {.arguments = {arguments + 1, arguments + count},
                                 .private_folder = Folders::private_data("kelpmoor"),
                                 .window = Vec2i(1280, 720)});
    if (!instance.window()) return 1;
    instance.window()->set_title("Kelpmoor");
    if (const auto icon = instance.content().get<Picture>("ui/assets/window_icon"))
        instance.window()->set_icon(*icon);
    add_game_classes(instance.classes());
    instance.input().load_action_file("input/actions.txt");
    instance.root().add(instance.make_scene("main/main"));
    // The variable's value is the file to write. The exit code is then 0 if the PNG was saved and
    // 1 if not.
    if (const auto file = instance.environment("KELPMOOR_PICTURE")) return save_picture(instance, *file);
    platform.run(instance);
}
