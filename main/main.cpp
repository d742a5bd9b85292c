/*
 * Opens a 1280 by 720 window with an instance behind it and gives that to the platform's loop;
 * without a window it returns 1 before the loop.
 */
#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "engine/drawing/Window.h"
#include "engine/system/Folders.h"

int main(int count, char** arguments) {
    Platform platform;
    Instance instance(platform, {.arguments = {arguments + 1, arguments + count},
                                 .private_folder = Folders::private_data("kelpmoor"),
                                 .environment = {},
                                 .window = Vec2i(1280, 720)});
    if (!instance.window()) return 1;
    platform.run(instance);
}
