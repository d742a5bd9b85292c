/*
 * Runs the measurements one after another, or a single task when the first argument names one.
 */
#include <cstdlib>
#include <string_view>

#include "tools/bench/drawing.h"
#include "tools/bench/playing.h"
#include "tools/bench/saving.h"
#include "tools/bench/title.h"

int main(int count, char** arguments) {
    // The last 0 keeps a driver that is already set in the environment.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    if (count > 1 && std::string_view(arguments[1]) == "--first-picture") return draw_first_picture();
    if (count > 1 && std::string_view(arguments[1]) == "--one-core") return measure_one_core(), 0;
    measure_start("/proc/self/exe");
    measure_title();
    measure_frames();
    measure_saving();
    measure_playing_together();
    measure_one_core();
}
