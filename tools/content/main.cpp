#include <cstdio>
#include <cstdlib>

#include "game/world/Authored.h"
#include "game/world/StarterIslandRegion.h"
#include "tools/content/SeaFloor.h"
#include "tools/content/ShorelineRibbonBaker.h"
#include "tools/content/Studio.h"

#include "engine/core/Fields.h"
#include "engine/core/Text.h"

namespace {

constexpr const char* HELP = R"(Draws scenes as the game shows them.

  kelpmoor_content draw SCENE OUT.png [from=X,Y,Z] [look=YAW,PITCH] [hour=H] [weather=sunny] [size=1280x720] [world=640x360]
  kelpmoor_content sheet OUT.png      the island from 24 places and hours
  kelpmoor_content shore              what was made of the island's ground: its surf, and the colours of its water
  kelpmoor_content check              what is missing or wrong in the world's scenes
)";

WorldWeatherService::Weather weather_called(std::string_view name) {
    for (int weather = WorldWeatherService::SUNNY; weather <= WorldWeatherService::FOGGY; ++weather)
        if (WorldWeatherService::weather_name(weather) == name) return WorldWeatherService::Weather(weather);
    return WorldWeatherService::SUNNY;
}

// "1,2,3" or "1280x720"
std::vector<float> numbers(std::string text) {
    std::ranges::replace(text, 'x', ',');
    std::vector<float> result;
    for (const std::string& part : Text::split(text, ','))
        result.push_back(std::strtof(part.c_str(), nullptr));
    result.resize(3);
    return result;
}

int draw(const std::vector<std::string>& words) {
    Shot shot;
    Vec2i size(1280, 720), world(640, 360);
    for (size_t i = 3; i < words.size(); ++i) {
        const size_t equals = words[i].find('=');
        const std::string name = words[i].substr(0, equals),
                          value = equals == std::string::npos ? "" : words[i].substr(equals + 1);
        const std::vector<float> list = numbers(value);
        if (name == "from")
            shot.from = {list[0], list[1], list[2]};
        else if (name == "look")
            shot.yaw = list[0], shot.pitch = list[1];
        else if (name == "hour")
            shot.hour = list[0];
        else if (name == "size")
            size = Vec2(list[0], list[1]);
        else if (name == "world")
            world = Vec2(list[0], list[1]);
        else if (name == "weather")
            shot.weather = weather_called(value);
    }
    return Studio(words[1], size, world).take(shot).save_png(words[2]) ? 0 : 1;
}

// Six places by four hours and weathers, side by side.
int sheet(const std::string& file) {
    struct Place {
        Vec3 from;
        float yaw, pitch;
    };
    constexpr Place PLACES[] = {{{0.2f, 5.9f, 13.9f}, -10, -11}, {{3.2f, 2.2f, -2}, 0, -12},
                                {{-2, 3.6f, 6.5f}, 30, -6},      {{-4, 4.6f, 19.5f}, -55, -6},
                                {{14, 5.4f, -5}, 95, -8},        {{2.6f, 2.6f, -16}, 180, -4}};
    constexpr double HOURS[] = {8, 12, 19.95, 23};
    constexpr int COLUMNS = 4, ROWS = 6;
    const Vec2i size(640, 360);
    Studio studio("world/test_world", size, size);
    Picture all(size * Vec2i(COLUMNS, ROWS));
    for (int row = 0; row < ROWS; ++row)
        for (int column = 0; column < COLUMNS; ++column) {
            Shot shot{"", PLACES[row].from, PLACES[row].yaw, PLACES[row].pitch, HOURS[column], {}};
            // Every other row also shows what the weather does, each at other hours.
            if (row % 2 == 1) shot.weather = WorldWeatherService::Weather((column + row / 2 + 1) % COLUMNS);
            const Picture one = studio.take(shot);
            for (int y = 0; y < size.y; ++y)
                std::copy_n(one.at(0, y), size_t(size.x) * 4, all.at(column * size.x, row * size.y + y));
        }
    return all.save_png(file) ? 0 : 1;
}

int bake_shore() {
    Studio studio("world/test_world", Vec2i(64), Vec2i(64));
    Instance& game = studio.game();
    game.classes().add<ShorelineRibbonBaker>("ShorelineRibbonBaker");
    game.classes().add<ShorelineRibbonConfig>("ShorelineRibbonConfig");
    Node* island = game.root().first<StarterIslandRegion>();
    auto& baker =
        island->add(game.make_scene<ShorelineRibbonBaker>("world/regions/starter_island_shorelines"));
    const auto results = baker.rebuild_all();
    for (const auto& result : results)
        if (!result.skipped)
            std::printf("%s: %zu lines, %zu triangles\n", result.output_path.c_str(), result.loop_count,
                        result.triangle_count);
    const bool is_saved =
        SeaFloor::make(*island).save_png(game.content().folder() / "world/regions/starter_island_floor.png");
    return results.empty() || !is_saved ? 1 : 0;
}

// Prints what the people who build the world should mend.
int check() {
    Studio studio("world/test_world", Vec2i(64), Vec2i(64));
    int count = 0;
    studio.game().root().for_each<Node>([&](Node& node) {
        auto* authored = dynamic_cast<Authored*>(&node);
        if (!authored) return;
        for (const std::string& warning : authored->authoring_warnings()) {
            std::printf("%s: %s\n", node.name().c_str(), warning.c_str());
            ++count;
        }
    });
    return count || studio.game().log().count(LogLevel::ERROR) ? 1 : 0;
}

} // namespace

int main(int count, char** arguments) {
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    const std::vector<std::string> words(arguments + 1, arguments + count);
    if (words.size() >= 3 && words[0] == "draw") return draw(words);
    if (words.size() == 2 && words[0] == "sheet") return sheet(words[1]);
    if (words.size() == 1 && words[0] == "shore") return bake_shore();
    if (words.size() == 1 && words[0] == "check") return check();
    std::fputs(HELP, stderr);
    return 2;
}
