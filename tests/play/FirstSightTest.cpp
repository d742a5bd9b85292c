#include <filesystem>
#include <thread>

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

// How much a driver has written down there of the shaders that it made, once it has found the time to.
size_t count_shaders(const std::filesystem::path& folder) {
    for (std::ptrdiff_t before = -1;;) {
        std::error_code there_is_none;
        const std::filesystem::recursive_directory_iterator files(folder, there_is_none);
        const std::ptrdiff_t count =
            std::ranges::distance(files, std::filesystem::recursive_directory_iterator());
        if (std::exchange(before, count) == count) return size_t(count);
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
    }
}

// Software drivers take a tenth of a second for a new shader. So all are made behind the title, while nobody
// waits: also those that only a rainy night needs, or a tree that gives way to the camera.
TEST(FirstSight, OfAnyHourAndWeatherHoldsUpNoFrameOfPlay) {
    using Weather = WorldWeatherService;
    const TestFolder folder;
    setenv("MESA_SHADER_CACHE_DIR", (folder / "driver").c_str(), 1); // it has never seen this game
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
    game.step(0.1);
    const size_t known = count_shaders(folder / "driver");

    Node3D& view = *main.require<Player>().at<Node3D>("CameraYaw");
    for (const Weather::Weather weather : {Weather::SUNNY, Weather::RAINY, Weather::FOGGY, Weather::SUNNY}) {
        ASSERT_TRUE(main.require<Weather>().restore_persistent_state(weather, 900));
        for (double hour = 12; hour < 36; hour += 0.25) {
            main.require<WorldTimeService>().set_authoritative_time(WorldTimeService::wrap_hours(hour));
            view.set_yaw(float(hour));
            game.step(0.1);
        }
        EXPECT_EQ(count_shaders(folder / "driver"), known) << Weather::weather_name(weather);
    }
}

} // namespace
