#include <filesystem>
#include <thread>

#include "engine/drawing/Visual.h"
#include "engine/input/Input.h"
#include "game/GameClasses.h"
#include "game/main/GameFlow.h"
#include "game/player/Player.h"
#include "game/ui/settings/DataFolderSetup.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"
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

// Somebody plays for the first time, on a computer whose driver has never seen this game.
struct FirstStart {
    explicit FirstStart(const TestFolder& folder)
        : game(platform, {.private_folder = folder / "private",
                          .seed = 1,
                          .prints_log = false,
                          .window = Vec2i(1280, 720)}) {
        add_game_classes(game.classes());
        for (const char* identity : {"player_identity", "host_identity"})
            TestIdentities::install(game, identity, 0);
        game.input().load_action_file("input/actions.txt");
        main = &game.root().add(game.make_scene("main/main"));
    }
    void run(int frames) {
        for (int i = 0; i < frames; ++i) game.step(Instance::TICK_SECONDS);
    }
    template <class T>
    T& get() {
        return main->require<T>();
    }

    Platform platform;
    Instance game;
    Node* main;
};

// Software drivers take a tenth of a second for a new shader. So all are made behind the title, while nobody
// waits: also those that only a rainy night needs, or a tree that gives way to the camera.
TEST(FirstSight, OfAnyHourAndWeatherHoldsUpNoFrameOfPlay) {
    using Weather = WorldWeatherService;
    const TestFolder folder;
    setenv("MESA_SHADER_CACHE_DIR", (folder / "driver").c_str(), 1);
    {
        FirstStart given_up(folder); // while it asks where his data shall live
        ASSERT_TRUE(given_up.game.window());
        given_up.run(100);
    }
    FirstStart start(folder);
    start.run(10);
    start.get<DataFolderSetup>().other_chosen.emit("current");
    start.run(200);
    start.get<GameFlow>().play_at_once();
    start.run(1);
    const size_t known = count_shaders(folder / "driver");

    auto& clock = start.get<WorldTimeService>();
    Node3D& view = *start.get<Player>().at<Node3D>("CameraYaw");
    for (const Weather::Weather weather : {Weather::SUNNY, Weather::RAINY, Weather::FOGGY, Weather::SUNNY}) {
        Weather::DailyPlan plan;
        for (int i = 0; i < Weather::DAILY_PLAN_SEGMENT_COUNT; ++i)
            plan.push_back(
                {WorldTimeService::wrap_hours(8 + i * Weather::DAILY_PLAN_SEGMENT_HOURS), weather});
        ASSERT_TRUE(start.get<Weather>().configure_daily_plan(Weather::weather_name(weather), plan, &clock));
        for (double hour = 12; hour < 36; hour += 0.25) {
            clock.set_authoritative_time(WorldTimeService::wrap_hours(hour));
            view.set_yaw(float(hour));
            start.game.step(0.1);
        }
        EXPECT_EQ(count_shaders(folder / "driver"), known) << Weather::weather_name(weather);
    }
    start.main->for_each<Visual>([](Visual& visual) { visual.set_transparency(0.5f); });
    start.run(30);
    EXPECT_EQ(count_shaders(folder / "driver"), known) << "thinned out";
}

} // namespace
