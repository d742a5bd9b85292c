#include <cstdio>
#include <cstdlib>

#include "tools/content/Studio.h"

#include "engine/core/Text.h"

namespace {

constexpr const char* HELP = R"(Draws scenes as the game shows them.

  kelpmoor_content draw SCENE OUT.png [from=X,Y,Z] [look=YAW,PITCH] [hour=H] [weather=sunny] [size=1280x720] [world=640x360]
  kelpmoor_content sheet OUT.png      the island from 24 places and hours
)";

constexpr const char* WEATHERS[] = {"sunny", "cloudy", "rainy", "foggy"};

// "1,2,3" or "1280x720"
std::vector<float> numbers(std::string text) {
    std::ranges::replace(text, 'x', ',');
    std::vector<float> result;
    for (const std::string& part : Text::split(text, ',')) result.push_back(std::strtof(part.c_str(), nullptr));
    result.resize(3);
    return result;
}

int draw(const std::vector<std::string>& words) {
    Shot shot;
    Vec2i size(1280, 720), world(640, 360);
    for (size_t i = 3; i < words.size(); ++i) {
        const size_t equals = words[i].find('=');
        const std::string name = words[i].substr(0, equals), value = equals == std::string::npos ? "" : words[i].substr(equals + 1);
        const std::vector<float> list = numbers(value);
        if (name == "from") shot.from = {list[0], list[1], list[2]};
        else if (name == "look") shot.yaw = list[0], shot.pitch = list[1];
        else if (name == "hour") shot.hour = list[0];
        else if (name == "size") size = Vec2(list[0], list[1]);
        else if (name == "world") world = Vec2(list[0], list[1]);
        else if (name == "weather") shot.weather = int(std::ranges::find(WEATHERS, value) - WEATHERS) % 4;
    }
    return Studio(words[1], size, world).take(shot).save_png(words[2]) ? 0 : 1;
}

// Six places by four hours and weathers, side by side.
int sheet(const std::string& file) {
    struct Place {
        Vec3 from;
        float yaw, pitch;
    };
    constexpr Place PLACES[] = {{{0, 5.6f, 14}, -10, -11}, {{3.2f, 2.2f, -2}, 0, -9}, {{-2, 3.6f, 6.5f}, 30, -6},
                                {{19, 3.4f, 14}, 45, -8}, {{-17, 6.4f, -7}, -75, -14}, {{6, 2.6f, 21}, 10, -2}};
    constexpr struct {
        double hour;
        int weather;
    } TIMES[] = {{8, 0}, {12, 0}, {19.95, 0}, {23, 0}};
    constexpr int COLUMNS = 4, ROWS = 6;
    const Vec2i size(640, 360);
    Studio studio("world/test_world", size, size);
    Picture all(size * Vec2i(COLUMNS, ROWS));
    for (int row = 0; row < ROWS; ++row)
        for (int column = 0; column < COLUMNS; ++column) {
            Shot shot{"", PLACES[row].from, PLACES[row].yaw, PLACES[row].pitch, TIMES[column].hour, TIMES[column].weather};
            // Every other row also shows what the weather does.
            if (row % 2 == 1) shot.weather = column;
            const Picture one = studio.take(shot);
            for (int y = 0; y < size.y; ++y) std::copy_n(one.at(0, y), size_t(size.x) * 4, all.at(column * size.x, row * size.y + y));
        }
    return all.save_png(file) ? 0 : 1;
}

} // namespace

int main(int count, char** arguments) {
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    const std::vector<std::string> words(arguments + 1, arguments + count);
    if (words.size() >= 3 && words[0] == "draw") return draw(words);
    if (words.size() == 2 && words[0] == "sheet") return sheet(words[1]);
    std::fputs(HELP, stderr);
    return 2;
}
