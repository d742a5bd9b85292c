#pragma once

#include <memory>

#include "engine/core/Content.h"

class Instance;
class NetworkStack;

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

    // Steps a game in real time until it quits.
    void run(Instance& instance);

private:
    Content _content;
    std::unique_ptr<NetworkStack> _network_stack;
};
