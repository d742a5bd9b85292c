/*
 * Opens windows through SDL and checks what they show, what they take in and how they go away.
 * Layers are drawn by a game's step and read back with picture(). Input is pushed into SDL's
 * queue, so the tests call platform.pump() to fetch it and then step the game before they look at
 * what arrived. Two tests run two games on one Platform, where textures and input must keep to
 * their own game. The tests about closing also ask for the process's alarm, which is to end it
 * should something hang.
 */
#include "engine/drawing/Window.h"

#include <SDL2/SDL.h>
#include <unistd.h>

#include <csignal>

#include "engine/drawing/Shader.h"
#include "engine/drawing/Target.h"
#include "engine/drawing/Vertices.h"
#include "engine/input/Input.h"
#include "engine/network/Network.h"
#include "tests/TestGame.h"

// Of the display's library, whose header claims names such as Window for itself.
using TellOfLostDisplay = int(void*);
// Returns the handler that was set before, which is how a test below gets hold of the installed
// one. The parameter is a plain pointer here; with C linkage only the name matters for finding the
// function.
extern "C" TellOfLostDisplay* XSetIOErrorHandler(TellOfLostDisplay*);

namespace {

Instance::Options seen(Vec2i size) { return {.seed = 1, .prints_log = false, .window = size}; }

// Shows one picture and counts how often it is asked for. pixel_size is the number of window
// pixels that one pixel of the picture takes up each way: 4 by 3 at size 2 fills a window of 8 by
// 6. The result points at the sheet's own texture, so the sheet has to be there whenever the
// window draws it.
struct Sheet : Layer {
    Sheet(Window& window, Picture picture, float pixel_size)
        : texture(window, picture), pixel_size(pixel_size) {}
    Result draw(Window&) override {
        ++times_drawn;
        return {&texture, pixel_size};
    }
    Texture texture;
    float pixel_size;
    int times_drawn = 0;
};

// Repeats the four bytes, red, green, blue and alpha, over the whole picture.
Picture filled(Vec2i size, std::array<uint8_t, 4> color) {
    Picture picture(size);
    for (size_t i = 0; i < picture.pixels().size(); ++i) picture.pixels()[i] = color[i % 4];
    return picture;
}

TEST(Window, LaysItsLayersOverEachOtherWithTheirOwnPixels) {
    Platform platform;
    Instance game(platform, seen({8, 6}));
    ASSERT_TRUE(game.window());
    Picture ground = filled({4, 3}, {200, 100, 0, 255});
    std::fill_n(ground.at(0, 0), 4, 255); // a white pixel in the upper left corner
    Sheet below(*game.window(), ground, 2);
    Sheet above(*game.window(), filled({8, 6}, {0, 0, 100, 128}), 1); // half see-through
    // Added in the reverse order, so the number given with each layer has to decide which lies on
    // top.
    game.window()->add_layer(above, 5);
    game.window()->add_layer(below, 0);
    game.step(0);
    Picture picture = game.window()->picture();
    EXPECT_EQ(picture.size, Vec2i(8, 6));
    // Colours come already multiplied by their alpha: blue 100 is added in full, while what lies
    // below is kept by 1 - 128 / 255, about half. So red 200 becomes 100, and the green of the
    // white pixel, 255, becomes 127. That pixel covers window pixels 0 and 1 each way; at x = 2
    // the ground's green of 100 begins, which gives 50.
    EXPECT_NEAR(picture.at(7, 5)[0], 100, 1);
    EXPECT_NEAR(picture.at(7, 5)[2], 100, 1);
    EXPECT_NEAR(picture.at(1, 1)[1], 127, 1);
    EXPECT_NEAR(picture.at(2, 1)[1], 50, 1);

    game.window()->remove_layer(above);
    game.step(0);
    EXPECT_EQ(game.window()->picture().at(7, 5)[0], 200);
    EXPECT_EQ(game.log().count(LogLevel::ERROR), 0u);
}

TEST(Window, OpensOnADisplayOrSaysThatThereIsNone) {
    if (std::filesystem::exists("/dev/dri")) GTEST_SKIP() << "A text console may be a display here";
    // Runs in the child process of EXPECT_EXIT, so the other tests keep their environment. The
    // exit code says whether there was a window, and prints_log is not turned off here because the
    // message is looked for in the error output.
    const auto start_without_display = [] {
        for (const char* name : {"SDL_VIDEODRIVER", "DISPLAY", "WAYLAND_DISPLAY", "XDG_RUNTIME_DIR"})
            unsetenv(name);
        Platform platform;
        Instance game(platform, {.window = Vec2i(8, 6)});
        std::exit(game.window() ? 0 : 1);
    };
    EXPECT_EXIT(start_without_display(), testing::ExitedWithCode(1), "no display");
}

TEST(Window, IsNotDrawnWhileNobodyCanSeeItAndLetsTheDisplayRest) {
    Platform platform;
    Instance game(platform, seen({4, 4}));
    Sheet sheet(*game.window(), filled({4, 4}, {9, 8, 7, 255}), 1);
    game.window()->add_layer(sheet);
    // Pumps first, so that hiding or showing the window has reached it before the step decides
    // whether to draw. In the checks below it stands before the screen saver's state, which is
    // thus read after the step.
    const auto draws_anew = [&] {
        platform.pump();
        const int before = sheet.times_drawn;
        game.step(0.1);
        return sheet.times_drawn > before;
    };
    EXPECT_TRUE(draws_anew() && !SDL_IsScreenSaverEnabled());
    SDL_Window* window = SDL_GetWindowFromID(game.window()->id());
    SDL_HideWindow(window);
    EXPECT_TRUE(!draws_anew() && SDL_IsScreenSaverEnabled());
    SDL_ShowWindow(window);
    EXPECT_TRUE(draws_anew() && !SDL_IsScreenSaverEnabled());
}

TEST(Window, OfOneGameKeepsItsTexturesWhenAnotherGameDropsItsOwn) {
    Platform platform;
    Instance first(platform, seen({4, 4}));
    Sheet sheet(*first.window(), filled({4, 4}, {9, 8, 7, 255}), 1);
    first.window()->add_layer(sheet);
    {
        Instance second(platform, seen({4, 4}));
        for (int i = 0; i < 3; ++i) {
            // Dropped at the end of each round, when the other game's context is current. Two
            // contexts may give their textures the same numbers, so deleting in the wrong one
            // could take the first game's sheet away. Its red of 9 must still be there at the end.
            const auto dropped = std::make_unique<Sheet>(*second.window(), filled({4, 4}, {1, 1, 1, 255}), 1);
            first.step(0); // now the first game's context is current
        }
        second.step(0);
    }
    first.step(0);
    EXPECT_EQ(first.window()->picture().at(3, 3)[0], 9);
}

TEST(Picture, OfTheContentTakesNoRoomUntilSomebodyReadsIt) {
    Platform platform;
    const auto picture = platform.content().get<Picture>("ui/assets/notepad/notepad");
    ASSERT_TRUE(picture);
    EXPECT_TRUE(picture->is_packed());
    // Reading pixels() unpacks this copy, four bytes to a pixel. The picture of the content must
    // stay packed all the while, even when it is asked for its margins, and still compare equal to
    // the unpacked one.
    Picture whole = *picture;
    EXPECT_EQ(whole.pixels().size(), size_t(whole.size.x * whole.size.y * 4));
    EXPECT_EQ(picture->without_margins(), whole.without_margins());
    EXPECT_TRUE(picture->is_packed());
    EXPECT_EQ(*picture, whole);
    picture->pack();
    EXPECT_EQ(picture->color(99, 99), whole.color(99, 99));

    *whole.at(99, 99) ^= 1; // which is nowhere else
    // Differs by the lowest bit of one red byte. Packing must keep even that, so the two pictures
    // may not compare equal.
    whole.pack();
    EXPECT_NE(whole, *picture);
}

TEST(Window, HandsWhatPeopleDoToItsOwnGame) {
    Platform platform;
    Instance game(platform, seen({100, 50})), other(platform, seen({100, 50}));
    std::vector<InputEvent> arrived;
    int others = 0;
    game.input().arrived.connect([&](InputEvent& event) { arrived.push_back(event); });
    other.input().arrived.connect([&](InputEvent&) { ++others; });
    platform.pump();

    // SDL_Event is a union, and the kinds used here have the window's id in the same place, so one
    // line addresses them all. The event is taken by value, which leaves the caller's free to be
    // changed and pushed again.
    const auto push = [&](SDL_Event event) {
        event.window.windowID = game.window()->id();
        SDL_PushEvent(&event);
    };
    SDL_Event key{};
    key.type = SDL_KEYDOWN;
    key.key.keysym = {SDL_SCANCODE_LCTRL, SDLK_LCTRL, 0, 0};
    push(key);
    // The key is what the layout makes of it, a, and physical_key is where it lies, q. The
    // modifiers are given as 0, so ctrl in the arrived event has to come from the Ctrl key pushed
    // before.
    key.key.keysym = {SDL_SCANCODE_Q, SDLK_a, 0, 0}; // on a French keyboard
    push(key);
    SDL_Event wheel{};
    wheel.type = SDL_MOUSEWHEEL;
    wheel.wheel.preciseY = -0.5f;
    push(wheel);
    push(wheel);
    key.type = SDL_KEYUP;
    key.key.keysym = {SDL_SCANCODE_LCTRL, SDLK_LCTRL, 0, 0};
    push(key);
    SDL_Event text{};
    text.type = SDL_TEXTINPUT;
    std::strcpy(text.text.text, "é");
    push(text);
    platform.pump();
    game.step(0);
    other.step(0);

    // Six events were pushed but five arrive, because the two half turns of the wheel make one
    // step: Ctrl down, the letter, the wheel, Ctrl up, the text.
    ASSERT_EQ(arrived.size(), 5u);
    EXPECT_EQ(arrived[1].key, key_of('a'));
    EXPECT_EQ(arrived[1].physical_key, key_of('q'));
    EXPECT_EQ(arrived[2].button, MouseButton::WHEEL_DOWN);
    EXPECT_EQ(arrived[4].text, "é");
    // Each knows what was held when it happened, though Ctrl has been let go by now.
    EXPECT_TRUE(arrived[1].ctrl && arrived[2].ctrl && !arrived[4].ctrl);
    EXPECT_EQ(others, 0);

    wheel.wheel.mouseX = 30; // where it has come to since the last frame
    push(wheel);
    push(wheel);
    platform.pump();
    game.step(0);
    EXPECT_EQ(arrived.back().button, MouseButton::WHEEL_DOWN);
    EXPECT_EQ(arrived.back().position, Vec2(30, 0));

    // Through one folder after the other.
    SDL_Event click{};
    click.type = SDL_MOUSEBUTTONDOWN;
    click.button.button = SDL_BUTTON_LEFT;
    std::string doubles;
    // SDL counts quick clicks on and on. The second and fourth are double clicks, while the third
    // begins a new pair.
    for (click.button.clicks = 1; click.button.clicks <= 4; ++click.button.clicks) {
        push(click);
        platform.pump();
        game.step(0);
        doubles += arrived.back().is_double_click ? "x" : "-";
    }
    EXPECT_EQ(doubles, "-x-x");

    SDL_Event quit{};
    quit.type = SDL_QUIT;
    SDL_PushEvent(&quit);
    bool is_asked = false;
    // A game whose close_requested has a listener goes on running and leaves the decision to it.
    other.window()->close_requested.connect([&] { is_asked = true; });
    platform.pump();
    EXPECT_FALSE(game.is_running()); // nobody wanted to say a word before
    EXPECT_TRUE(other.is_running() && is_asked);
}

// One of those who hear of it asks a disk, which may never answer.
TEST(Window, IsGoneBeforeAnybodyHearsThatItLeaves) {
    Platform platform;
    Instance game(platform, seen({64, 36}));
    bool is_gone = false;
    game.window()->leaving_changed.connect([&](bool) {
        // alarm() returns the seconds left of an earlier alarm, or 0 if there was none. A result
        // above 0 therefore says that one was already running when the listener was called; the
        // call also sets it anew to 60 seconds.
        is_gone = !game.window()->is_shown() && ::alarm(60) > 0; // which ends the process
    });
    game.window()->set_leaving(true);
    EXPECT_TRUE(is_gone);
}

TEST(Window, KnowsWhatAKeyTypes) {
    Platform platform;
    Instance game(platform, seen({100, 50}));
    std::string typed;
    game.input().arrived.connect([&](InputEvent& event) {
        typed += (event.type == InputEvent::Type::KEY ? "key " : "text ") + event.text + ", ";
    });
    // Pushes a key press and, if types is given, the text that the system sends right after it.
    const auto press = [&](SDL_Keycode key, int held = 0, const char* types = nullptr) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.windowID = game.window()->id();
        event.key.keysym = {SDL_SCANCODE_UNKNOWN, key, uint16_t(held), 0};
        SDL_PushEvent(&event);
        if (!types) return;
        event = {};
        event.type = SDL_TEXTINPUT;
        event.text.windowID = game.window()->id();
        std::strcpy(event.text.text, types);
        SDL_PushEvent(&event);
    };
    const auto take_typed = [&] {
        platform.pump();
        game.step(0);
        return std::exchange(typed, {});
    };
    // Throws away whatever opening the window has brought.
    take_typed();
    // Nobody listens for text yet, and somebody may open a field with the first of these.
    press(SDLK_a, KMOD_SHIFT);
    press(SDLK_SLASH);
    press(SDLK_SLASH, KMOD_SHIFT); // whatever that is on his keyboard
    press(SDLK_KP_DIVIDE);
    press(SDLK_v, KMOD_CTRL);
    EXPECT_EQ(take_typed(), "key A, key /, key , key /, key , ");

    game.window()->begin_text_input({});
    // Once text input has begun, the system's text decides what a key types, and it is joined to
    // the key's event: Shift and 7 give one "key /" and no separate "text /".
    press(SDLK_7, KMOD_SHIFT, "/");
    press(SDLK_LEFT);
    press(SDLK_b, 0, "b");
    EXPECT_EQ(take_typed(), "key /, key , key b, ");
}

TEST(Window, ClosesWithTheTerminalThatTheGameWasStartedFrom) {
    // Set before the platform is built, so as not to undo a handler that it may install. By
    // default the signal would end the process, so reaching pump() shows that it has been taken
    // over.
    std::signal(SIGHUP, SIG_DFL); // whatever the tests were started from
    Platform platform;
    Instance game(platform, seen({8, 6}));
    std::raise(SIGHUP);
    platform.pump();
    EXPECT_FALSE(game.is_running());
}

// Asking for the handler and calling it at once stands in for a lost connection. It must return
// here, and the game ends with the next pump.
TEST(Window, ClosesWithItsDisplay) {
    Platform platform;
    Instance game(platform, seen({8, 6}));
    ::XSetIOErrorHandler(nullptr)(nullptr); // as the system does then
    platform.pump();
    EXPECT_FALSE(game.is_running());
}

TEST(Window, GoesAtOnceWhenTheGameEndsAndTheProcessSoonAfter) {
    Platform platform;
    Instance game(platform, seen({8, 6}));
    game.network().set_peer(NetworkPeer::host(platform.network_stack(), 0, 1));
    game.quit();
    platform.run(game);
    EXPECT_FALSE(game.window()->is_shown());
    EXPECT_EQ(game.network().id(), 0); // others need not wait for him
    // Cancels the alarm, so that it does not end the tests, and returns the seconds it had left;
    // above 0 means that it had been set.
    EXPECT_GT(::alarm(0), 0u);
}

} // namespace
