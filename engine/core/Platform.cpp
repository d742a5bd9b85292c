#include "engine/core/Platform.h"

#include <SDL2/SDL.h>

#include <chrono>
#include <thread>

#include "engine/core/Instance.h"
#include "engine/drawing/Window.h"
#include "engine/input/Controllers.h"
#include "engine/network/Network.h"
#include "engine/network/NetworkStack.h"
#include "engine/sound/SoundDevice.h"
#include "engine/system/Desktop.h"
#include "engine/system/Memory.h"

Platform::Platform(std::filesystem::path content_folder)
    : _content(std::move(content_folder)), _network_stack(std::make_unique<NetworkStack>()),
      _sound(std::make_unique<SoundDevice>()) {
    Memory::keep_what_is_freed();
    SDL_SetMainReady();
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "1");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // closing a window says so itself
    SDL_Init(SDL_INIT_EVENTS); // from here on a wish to end the process is an event
    Desktop::end_with_terminal();
}

Platform::~Platform() {
    _controllers.reset();
    SDL_Quit();
    Desktop::end_within(0);
}

Controllers& Platform::controllers() {
    if (!_controllers) _controllers = std::make_unique<Controllers>(*this);
    return *_controllers;
}

void Platform::pump() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        event_arrived.emit(event);
        if (event.type == SDL_QUIT) _is_ending = true;
        const bool is_for_all = event.type == SDL_KEYMAPCHANGED || event.type == SDL_SYSWMEVENT;
        for (Window* window : std::vector(_windows)) {
            if (event.type == SDL_QUIT)
                window->ask_to_close();
            else if (is_for_all || event.window.windowID == window->id())
                window->take(event);
        }
    }
}

void Platform::run(Instance& instance) {
    using Clock = std::chrono::steady_clock;
    constexpr double MOST_SECONDS = 0.25; // after a pause of the whole machine the game goes on where it was
    _sound->open_loudspeaker();
    Clock::time_point last = Clock::now();
    while (instance.is_running()) {
        const Clock::time_point now = Clock::now();
        const double seconds = std::chrono::duration<double>(now - last).count();
        last = now;
        pump();
        if (!instance.is_running() || (_is_ending && !instance.window())) break;
        _network_stack->advance(seconds);
        instance.step(std::min(seconds, MOST_SECONDS));
        // A display that paces us has waited already. Others, and none, get their frames in good time.
        const double rate =
            instance.window() ? instance.window()->frames_per_second() : 1 / Instance::TICK_SECONDS;
        std::this_thread::sleep_until(
            now + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(0.98 / rate)));
    }
    // Nobody has to look on, or play with somebody who has gone, while something is still being saved.
    if (instance.window()) instance.window()->set_leaving(true);
    if (instance.network().peer()) instance.network().peer()->close();
}
