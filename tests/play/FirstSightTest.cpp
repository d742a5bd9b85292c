#include <ctime>

#include "engine/input/Input.h"
#include "game/GameClasses.h"
#include "game/main/GameFlow.h"
#include "game/player/Player.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"
#include "tests/FirstStart.h"
#include "tests/network/TestIdentities.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

namespace {

// What this thread has worked, however busy the machine is.
double worked_milliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// Software drivers take a tenth of a second for a new shader. So all are made behind the title, while nobody
// waits: also those that only a rainy night needs, or a tree that gives way to the camera.
TEST(FirstSight, OfAnyHourAndWeatherHoldsUpNoFrameOfPlay) {
    using Weather = WorldWeatherService;
    const TestFolder folder;
    setenv("MESA_SHADER_CACHE_DIR", folder.path().c_str(), 1); // a driver that has never seen this game
    Platform platform;
    Instance game(
        platform,
        {.private_folder = folder / "private", .seed = 1, .prints_log = false, .window = Vec2i(1280, 720)});
    ASSERT_TRUE(game.window());
    add_game_classes(game.classes());
    for (const char* identity : {"player_identity", "host_identity"})
        TestIdentities::install(game, identity, 0);
    game.input().load_action_file("input/actions.txt");
    choose_data_folder(game);
    const Node& main = game.root().add(game.make_scene("main/main"));
    for (int i = 0; i < 200; ++i) game.step(Instance::TICK_SECONDS);
    main.require<GameFlow>().play_at_once();
    for (int i = 0; i < 10; ++i) game.step(Instance::TICK_SECONDS);

    Node3D& view = *main.require<Player>().at<Node3D>("CameraYaw");
    for (const Weather::Weather weather : {Weather::SUNNY, Weather::RAINY, Weather::FOGGY, Weather::SUNNY}) {
        ASSERT_TRUE(main.require<Weather>().restore_persistent_state(weather, 900));
        for (double hour = 12; hour < 36; hour += 0.25) {
            main.require<WorldTimeService>().set_authoritative_time(WorldTimeService::wrap_hours(hour));
            view.set_yaw(float(hour));
            const double start = worked_milliseconds();
            game.step(0.1);
            EXPECT_LT(worked_milliseconds() - start, 50)
                << Weather::weather_name(weather) << ", " << WorldTimeService::format_clock_time(hour);
        }
    }
}

} // namespace
