// Shows the gallery, one of its pages, or any scene of the interface such as
// ui/components/cooler_fish_sprite. With a file for it, it saves a picture instead:
//
//     gallery [PAGE or SCENE] [--size 1280x720] [--pixels 3] [--press CONTROL]... [--picture FILE.png]
//     [--measure]

#include <chrono>
#include <ctime>

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "engine/drawing/Window.h"
#include "engine/input/Input.h"
#include "engine/interface/Control.h"
#include "game/GameClasses.h"
#include "tools/gallery/Gallery.h"

namespace {

// What the command line asks for. Whatever it leaves out keeps the value given here; an empty page
// leaves the gallery as it starts, and an empty picture means that no file is written.
struct Wishes {
    std::string page, picture;
    std::vector<std::string> pressed; // one after another
    Vec2i size{1280, 720};
    int pixel_size = 3;
    bool measures = false;
};

// Zero and negative numbers are refused, as neither a window nor a pixel can have such a size.
bool read_number(std::string_view text, int& number) { return read_field(text, number) && number > 0; }

bool read_wishes(std::span<char*> arguments, Wishes& wishes) {
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view name = arguments[i];
        if (name == "--measure") {
            wishes.measures = true;
            continue;
        }
        // Anything without dashes is the page; if there are several, the last one counts.
        if (!name.starts_with("--")) {
            wishes.page = name;
            continue;
        }
        // The options from here on take a value, so the index moves on to it. An option at the
        // very end has none and is refused.
        if (++i == arguments.size()) return false;
        const std::string_view value = arguments[i];
        const size_t cross = value.find('x');
        // An option whose value can't be read fails its own test and falls through to the last
        // else, just like an unknown one. For 1280x720 the cross is at 4, which leaves 1280 before
        // it and 720 after it.
        if (name == "--picture")
            wishes.picture = value;
        else if (name == "--press")
            wishes.pressed.emplace_back(value);
        else if (name == "--pixels" && read_number(value, wishes.pixel_size))
            continue;
        else if (name == "--size" && cross != value.npos &&
                 read_number(value.substr(0, cross), wishes.size.x) &&
                 read_number(value.substr(cross + 1), wishes.size.y))
            continue;
        else
            return false;
    }
    return true;
}

// What a frame costs with everything on the page moving: on the clock, and of all processors together.
void measure(Instance& instance) {
    constexpr int FRAMES = 300;
    for (int i = 0; i < 30; ++i) instance.step(Instance::TICK_SECONDS); // until everything has been loaded
    std::vector<double> milliseconds;
    // Counts the processor time of the whole process with all its threads, so it can exceed the
    // time on the clock.
    const std::clock_t begun = std::clock();
    for (int i = 0; i < FRAMES; ++i) {
        const auto start = std::chrono::steady_clock::now();
        instance.step(Instance::TICK_SECONDS);
        milliseconds.push_back(
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    // An average in milliseconds: 3 seconds of processor time over 300 frames make 10 ms each.
    const double used = double(std::clock() - begun) / CLOCKS_PER_SEC * 1000 / FRAMES;
    // Sorted so that the middle one can be taken; a few slow frames don't move it.
    std::ranges::sort(milliseconds);
    std::puts(format("a frame takes %.2f ms, and %.2f ms of all processors together",
                     milliseconds[FRAMES / 2], used)
                  .c_str());
}

} // namespace

int main(int count, char** arguments) {
    Wishes wishes;
    if (!read_wishes({arguments + 1, size_t(count - 1)}, wishes)) {
        std::fputs("gallery [PAGE or SCENE] [--size 1280x720] [--pixels 3] [--press CONTROL]... [--picture "
                   "FILE.png] "
                   "[--measure]\n",
                   stderr);
        return 2;
    }
    // Has to happen before the Platform is made, since SDL reads it when its video starts. The 0
    // leaves a driver alone that the environment already names.
    if (wishes.measures || !wishes.picture.empty()) setenv("SDL_VIDEODRIVER", "offscreen", 0);
    Platform platform;
    const auto folder = std::filesystem::temp_directory_path() / "kelpmoor-gallery"; // what samples save
    Instance instance(platform, {.private_folder = folder, .window = wishes.size});
    if (!instance.window()) return 1;
    instance.window()->set_title("Kelpmoor: gallery");
    // The classes must be known before make_scene builds the gallery out of them.
    add_game_classes(instance.classes());
    add_gallery_classes(instance.classes());
    std::string error;
    if (!instance.input().load_actions(instance.content().read("gallery/actions.txt").value_or(""), error))
        instance.log().error("gallery/actions.txt, %s", error);

    auto& gallery = instance.root().add(instance.make_scene<Gallery>("gallery/gallery"));
    gallery.set_pixel_size(wishes.pixel_size);
    // A name is tried as a page first, and as a scene only if there is no such page.
    if (!wishes.page.empty() && !gallery.show_page(wishes.page) && !gallery.show_scene(wishes.page)) {
        std::fputs("There is no such page, and no such scene below content/. Pages are:", stderr);
        for (const std::string& page : gallery.pages()) std::fprintf(stderr, " %s", page.c_str());
        std::fputs("\n", stderr);
        return 2;
    }
    const auto rest = [&] {
        constexpr int FRAMES = 120; // until everything has found its place
        for (int i = 0; i < FRAMES; ++i) instance.step(Instance::TICK_SECONDS);
    };
    for (const std::string& pressed : wishes.pressed) {
        // Lets the page settle before each press, so that the next control is looked for in what
        // the last press has led to.
        rest();
        // If several controls have this name, each takes the focus in turn and the last one keeps
        // it.
        gallery.page()->for_each<Control>([&](Control& control) {
            if (control.name() == pressed) control.grab_focus();
        });
        for (const bool is_pressed : {true, false})
            instance.input().push(InputEvent::controller_press(0, 0, is_pressed));
    }
    // Measuring goes before saving: with both options no picture is written.
    if (wishes.measures) {
        measure(instance);
        return 0;
    }
    if (wishes.picture.empty()) {
        platform.run(instance);
        return 0;
    }
    // The bar goes before the last rest, so that the page has time to settle without it.
    gallery.set_bar_visible(false);
    rest();
    return instance.window()->picture().save_png(wishes.picture) ? 0 : 1;
}
