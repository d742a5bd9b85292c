/*
 * Measures how long the game takes to draw the island and its screens, and prints each result as a
 * named figure. A scene is built once and then changed between measurements with animals, paint,
 * weather and rain, all added below the game's root. There are three ways of timing: the median of
 * single frames, the mean of many frames up to the finished picture, and processor time, for the
 * run with the software driver on one thread. Each step advances the game by a fixed amount,
 * whatever time it really took.
 */
#include "tools/bench/drawing.h"

#include <unistd.h>

#include <ctime>
#include <fstream>
#include <functional>

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Lamp.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Particles.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Sun.h"
#include "engine/drawing/Window.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/Stack.h"
#include "engine/physics/Physics.h"
#include "game/drawing/SurfaceDrawingPalette.h"
#include "game/drawing/SurfaceDrawings.h"
#include "game/GameClasses.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/ui/UtilityPageStyle.h"
#include "game/world/WorldLook.h"
#include "tools/bench/figures.h"
#include "tools/gallery/Gallery.h"

namespace {

// The classes are registered before the scene that needs them is made, and the weather is set
// last, because it reaches for the environment and sun which the scene brings along.
struct Island {
    Island() : game(platform, {.seed = 1, .window = Vec2i(1280, 720)}) {
        add_game_classes(game.classes());
        add_gallery_classes(game.classes());
        game.root().add(game.make_scene("world/test_world"));
        Camera& camera = game.root().add_new<Camera>("Camera");
        camera.set_position({0, 5.6f, 14});
        camera.set_rotation(yaw_rotation(glm::radians(-10.0f)) *
                            glm::angleAxis(glm::radians(-11.0f), Vec3(1, 0, 0)));
        camera.make_current();
        game.stage().set_picture_size(Vec2i(640, 360));
        set_weather(WorldWeatherService::SUNNY);
    }

    void add_animals() {
        for (int i = 0; i < 8; ++i) {
            auto& animal = game.root().add_new<Model>("animal");
            animal.set_model("art/exported/characters/character_rig");
            animal.set_position({float(i % 4) * 1.5f - 2, 2.6f, float(i / 4) * 2.0f + 4});
            animal.play(i % 2 ? "walking" : "idle");
            // One head, one pair of ears and one tail each.
            for (const char* hidden :
                 {"head_pointy", "ears_bear", "ears_bunny", "ears_pointy_long", "ears_pointy_short",
                  "ears_antlers", "tails_bear", "tails_bunny", "tails_cat", "tails_gator", "tails_pointy"})
                animal.for_each<Node3D>([&](Node3D& part) {
                    if (part.name().starts_with(hidden)) part.set_visible(false);
                });
        }
    }

    Particles& add_rain() {
        auto& rain = game.root().add_new<Particles>("Rain");
        rain.set_position({0, 11, 9});
        rain.amount = 560;
        rain.life_seconds = 1.25;
        rain.box_extents = {6.5f, 1, 6.5f};
        rain.repeats = 1;
        rain.least_speed = 16;
        rain.most_speed = 20;
        rain.size = {0.014f, 0.34f, 0.014f};
        return rain;
    }

    // As much as there can be in one game, all of it in view.
    SurfaceDrawings& paint_everywhere() {
        constexpr int GRIDS = int(SurfaceDrawingProtocol::MAX_CANVASES), SIZE = 32, ACROSS = 8;
        auto& drawings = game.root().add_new<SurfaceDrawings>("SurfaceDrawings", game.root(),
                                                              [](const std::string&) { return false; });
        for (int i = 0; i < GRIDS; ++i) {
            // With eight in a row, canvas 9 is the second of the second row, above x = -4.6 and z
            // = 6. The ray falls from height 8 to -4; where it meets nothing, the canvas stays
            // hanging at its start.
            const Vec3 above(float(i % ACROSS) * 2.4f - 7, 8, 8.4f - float(i / ACROSS) * 2.4f);
            const auto hit = game.physics().ray(above, above - UP * 12.0f);
            SurfaceDrawings::State state{.canvas_id = std::to_string(i), .guide_visible = false, .layer = i};
            state.set({.origin = hit ? hit->point : above, .size = SIZE});
            SurfaceDrawingCanvas* canvas = drawings.add_canvas(state);
            SurfaceDrawingCanvas::Update cells{.revision = 1};
            // Fills every cell, four neighbours in one colour: on canvas 0, cells 0 to 3 get
            // colour 1 and cells 4 to 7 colour 2. Each canvas starts one colour further on.
            for (int cell = 0; cell < SIZE * SIZE; ++cell)
                cells.edits.add({{cell % SIZE, cell / SIZE},
                                 1 + (cell / 4 + i) % int(SurfaceDrawingPalette::COLORS.size()),
                                 "somebody"});
            canvas->apply_update(cells);
        }
        return drawings;
    }

    void set_weather(WorldWeatherService::Weather weather, double hour = 12) {
        // The same weather as start and end of a full blend gives the settled look, with no change
        // in progress.
        const WorldLook look(hour, weather, weather, 1);
        // Needs an environment and a sun on the stage; only the first of each is changed, but
        // every lamp.
        look.apply(*game.stage().environments[0]->environment, *game.stage().suns[0]);
        for (Lamp* lamp : game.stage().lamps) {
            lamp->energy = float(look.lamps);
            lamp->glow = float(look.lamps_in_air);
        }
    }

    // The first 20 frames are run but not counted, so that changes made just before can settle;
    // the median of the other 300 isn't moved by a few slow ones.
    double median_frame() {
        std::vector<double> times;
        for (int i = 0; i < 320; ++i) {
            const Steady::time_point start = Steady::now();
            game.step(1.0 / 60);
            if (i >= 20) times.push_back(milliseconds(Steady::now() - start));
        }
        return median(times);
    }

    // Where nothing waits for the driver, only many frames together tell what one takes.
    double mean_frame() {
        constexpr int FRAMES = 300;
        game.step(1.0 / 60);
        // Waits for frames begun earlier, so that their rest isn't counted with the 300.
        game.window()->picture();
        const Steady::time_point start = Steady::now();
        for (int i = 0; i < FRAMES; ++i) game.step(1.0 / 60);
        game.window()->picture(); // waits until all are finished
        return milliseconds(Steady::now() - start) / FRAMES;
    }

    // What a frame takes of the processor, all threads together.
    double work() {
        constexpr int FRAMES = 10;
        // std::clock adds up the processor time of the whole process, so waiting costs nothing
        // here; the ticks become milliseconds per frame below.
        const std::clock_t start = std::clock();
        for (int frame = 0; frame < FRAMES; ++frame) game.step(1.0 / 60);
        return 1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC / FRAMES;
    }

    // Must stay above game, which is built with it and is destroyed before it.
    Platform platform;
    Instance game;
};

// A long shop: a picture, a name, a price and a button in each row. One price changes with every frame.
void open_shop(Instance& game) {
    struct Price : Label {
        Price() { set_frame_enabled(true); }
        void on_frame(double) override { set_text(format("$%d", ++price)); }
        int price = 0;
    };
    auto presenter = std::make_unique<UIPixelationPresenter>();
    auto& scroll = presenter->add_new<Control>("UIViewport")
                       .add_new<Control>("GameUI")
                       .add_new<Control>("UIRoot")
                       .add_new<ScrollArea>("Scroll");
    scroll.set_position({40, 60});
    scroll.set_size({640, 440});
    auto& list = scroll.add_new<Column>("List");
    const std::vector<std::string> fish = game.content().list("art/exported/fish", ".png");
    for (size_t i = 0; i < 300; ++i) {
        auto& panel = list.add_new<Panel>("Panel");
        panel.set_style(UtilityPageStyle::row_style());
        auto& row = panel.add_new<Row>("Row");
        auto& item = row.add_new<Button>("Item");
        item.set_icon(game.content().get<Picture>("art/exported/fish/" + fish[i % fish.size()]));
        item.set_text(format("fish %d", int(i)));
        item.set_grow(1);
        // Price is a Label, so both branches give a Label reference. Row 3 starts with $21 and
        // shows $1 after its first frame.
        auto& price = i == 3 ? row.add_new<Price>("Price") : row.add_new<Label>("Price");
        price.set_text(format("$%d", int(i) * 7));
        row.add_new<Button>("Buy").set_text("buy");
    }
    game.root().add(std::move(presenter));
}

double memory_in_use() {
    std::ifstream status("/proc/self/statm");
    double all = 0, resident = 0;
    // The second number of statm is the resident memory in pages: 25600 pages of 4096 bytes make
    // 100 MB. If it can't be read, both stay 0 and so does the result.
    status >> all >> resident;
    return resident * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

} // namespace

void measure_frames() {
    Island island;
    island.add_animals();
    print_figure("frame_ms", island.median_frame(), "ms");
    SurfaceDrawings& drawings = island.paint_everywhere();
    print_figure("frame_painted_ms", island.median_frame(), "ms");
    // The paint goes before the next figure, but animals, rainy weather and rain stay until the
    // end, so the screen and list figures include them.
    drawings.free();
    island.set_weather(WorldWeatherService::RAINY);
    island.add_rain();
    print_figure("frame_rain_ms", island.median_frame(), "ms");
    print_figure("memory_mb", memory_in_use(), "MB");
    auto& gallery = island.game.root().add(island.game.make_scene<Gallery>("gallery/gallery"));
    gallery.show_scene("ui/menu/player_menu"); // the fullest cooler, and everything in it floats
    print_figure("frame_screen_ms", island.mean_frame(), "ms");
    gallery.free();
    open_shop(island.game);
    print_figure("frame_list_ms", island.mean_frame(), "ms");
}

void measure_one_core() {
    // Has to come before Island, whose game opens the window; the last 1 replaces a value already
    // set.
    setenv("LP_NUM_THREADS", "1", 1); // the software driver's, for windows from now on
    using Weather = WorldWeatherService;
    Island island;
    island.add_animals();
    struct Hour {
        const char* name;
        Weather::Weather weather;
        double hour;
        // Rows that add nothing keep this default, and the null tells the loop that there's
        // nothing to free.
        std::function<Node*()> add = [] { return nullptr; };
        double least = INFINITY;
    };
    std::vector<Hour> hours{
        {"one_core_noon_ms", Weather::SUNNY, 12},
        {"one_core_dusk_ms", Weather::SUNNY, 20},
        {"one_core_night_ms", Weather::SUNNY, 0},
        {"one_core_fog_ms", Weather::FOGGY, 12},
        {"one_core_rain_ms", Weather::RAINY, 12, [&] { return &island.add_rain(); }},
        {"one_core_painted_ms", Weather::SUNNY, 12, [&] { return &island.paint_everywhere(); }}};
    // In turns, because a machine is faster in one minute than in the next. Whatever else it does only adds
    // to the time, so the least tells what a frame takes.
    constexpr int ROUNDS = 6, TIMES = 4;
    // Each row gets 24 measurements of 10 frames, 4 in each of 6 rounds.
    for (int round = 0; round < ROUNDS; ++round)
        for (Hour& hour : hours) {
            island.set_weather(hour.weather, hour.hour);
            Node* added = hour.add();
            // Ten steps of 0.125 make 1.25 seconds, as long as one raindrop lives.
            for (int i = 0; i < 10; ++i) island.game.step(0.125); // until all the rain falls
            for (int i = 0; i < TIMES; ++i) hour.least = std::min(hour.least, island.work());
            // Freed at once, or the next row would be measured with it.
            if (added) added->free();
        }
    for (const Hour& hour : hours) print_figure(hour.name, hour.least, "ms");
}
