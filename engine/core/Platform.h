#pragma once

#include <memory>
#include <vector>

#include "engine/core/Content.h"
#include "engine/core/Signal.h"

class Controllers;
class Instance;
class NetworkStack;
class SoundDevice;
class Window;
union SDL_Event;

// What a process has only once, shared by all games that run in it. Made by main or by a test, and handed to
// every instance.
class Platform {
public:
    explicit Platform(std::filesystem::path content_folder = Content::find_folder());
    ~Platform();
    Platform(const Platform&) = delete;
    Platform& operator=(const Platform&) = delete;

    Content& content() { return _content; }
    NetworkStack& network_stack() { return *_network_stack; }
    // Opened when a game first asks for them.
    Controllers& controllers();
    SoundDevice& sound() { return *_sound; }

    // Steps a game in real time until it quits, as often as its display shows a new picture. Then it is gone
    // for everybody, and the process has a minute to save.
    void run(Instance& instance);
    // Takes in what has happened outside since the last round, for all games.
    void pump();
    // Hears everything that the system reports.
    Signal<const SDL_Event&> event_arrived;

    // Windows name themselves here to get their events.
    void add_window(Window& window) { _windows.push_back(&window); }
    void remove_window(Window& window) { std::erase(_windows, &window); }

private:
    Content _content;
    std::unique_ptr<NetworkStack> _network_stack;
    std::unique_ptr<Controllers> _controllers;
    std::unique_ptr<SoundDevice> _sound;
    std::vector<Window*> _windows;
    bool _is_ending = false; // somebody asked the process to end
};
