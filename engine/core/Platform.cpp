#include "engine/core/Platform.h"

#include <chrono>

#include "engine/core/Instance.h"
#include "engine/network/NetworkStack.h"

Platform::Platform(std::filesystem::path content_folder)
    : _content(std::move(content_folder)), _network_stack(std::make_unique<NetworkStack>()) {}
Platform::~Platform() = default;

void Platform::run(Instance& instance) {
    using Clock = std::chrono::steady_clock;
    constexpr double MOST_SECONDS = 0.25; // after a pause of the whole machine the game goes on where it was
    Clock::time_point last = Clock::now();
    while (instance.is_running()) {
        const Clock::time_point now = Clock::now();
        const double seconds = std::chrono::duration<double>(now - last).count();
        last = now;
        _network_stack->advance(seconds);
        instance.step(std::min(seconds, MOST_SECONDS));
    }
}
