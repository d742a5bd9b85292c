/*
 * Measures the start of the program and the frames of its title. For the start, measure_start()
 * runs the program again as a child, whose draw_first_picture() sends back the time at which its
 * picture was finished. Both processes read the same steady clock, so the two readings can be
 * subtracted. For the frames, measure_title() steps a Title in this process.
 */
#include "tools/bench/title.h"

#include <epoxy/gl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "engine/drawing/Window.h"
#include "engine/input/Input.h"
#include "game/GameClasses.h"
#include "game/main/ReadAhead.h"
#include "game/ui/title/TitleBackground.h"
#include "tests/FirstStart.h"
#include "tools/bench/figures.h"

namespace {

// As the program starts it, on data of its own.
struct Title {
    Title()
        : reading(read_ahead(platform)),
          game(platform, {.private_folder = folder(), .prints_log = false, .window = Vec2i(1280, 720)}) {
        add_game_classes(game.classes());
        game.input().load_action_file("input/actions.txt");
        choose_data_folder(game);
        game.root().add(game.make_scene("main/main"));
    }
    static std::filesystem::path folder() {
        return std::filesystem::canonical("/proc/self/exe").parent_path() / "bench-title";
    }

    // The order matters: reading ahead needs the platform and begins before the game is built, so
    // that both go on side by side.
    Platform platform;
    std::future<void> reading;
    Instance game;
};

} // namespace

int draw_first_picture() {
    Title title;
    title.game.step(0);
    // Waits until the picture is really drawn and not merely ordered.
    glFinish();
    const int64_t now = Steady::now().time_since_epoch().count();
    // The raw eight bytes go to the pipe that stands in for standard output. Nothing may be
    // printed before them, because the parent takes the first eight bytes as the time.
    return write(STDOUT_FILENO, &now, sizeof now) == sizeof now ? 0 : 1;
}

void measure_start(const char* program) {
    std::vector<double> times;
    for (int i = 0; i < 6; ++i) {
        int pipe_ends[2];
        if (pipe(pipe_ends) != 0) return;
        const int64_t start = Steady::now().time_since_epoch().count();
        const pid_t child = fork();
        if (child == 0) {
            dup2(pipe_ends[1], STDOUT_FILENO);
            execl(program, program, "--first-picture", nullptr);
            // Reached only if the program could not be run. The parent then reads no answer and
            // leaves the round out.
            _exit(1);
        }
        // The parent must close its own writing end, or read() would wait forever for a child that
        // ended without an answer.
        close(pipe_ends[1]);
        int64_t end = 0;
        const bool is_answered = read(pipe_ends[0], &end, sizeof end) == sizeof end;
        close(pipe_ends[0]);
        waitpid(child, nullptr, 0);
        // The first of the six rounds only warms the caches, so the median is that of at most
        // five.
        if (i > 0 && is_answered) times.push_back(milliseconds(Steady::duration(end - start)));
    }
    if (!times.empty()) print_figure("start_ms", median(times), "ms");
}

void measure_title() {
    constexpr int FRAMES = 300;
    constexpr double FRAME = 1.0 / 60;
    Title title;
    for (int i = 0; i < 3; ++i) title.game.step(FRAME);
    title.game.input().push(InputEvent::key_press(Key::SPACE));
    for (int i = 0; i < 180; ++i) title.game.step(FRAME);
    title.game.root().first<TitleBackground>()->emit_navigation_bubble_flurry();
    // Waits for the frames drawn so far, so that they do not count towards the 300 timed ones.
    title.game.window()->picture();
    const Steady::time_point start = Steady::now();
    for (int i = 0; i < FRAMES; ++i) title.game.step(FRAME);
    title.game.window()->picture(); // waits until all are finished
    print_figure("title_frame_ms", milliseconds(Steady::now() - start) / FRAMES, "ms");
}
