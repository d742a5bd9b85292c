#include "engine/core/Clock.h"

int64_t Clock::unix_seconds() const {
    return _unix_at_start ? *_unix_at_start + int64_t(_seconds) : int64_t(std::time(nullptr));
}

std::tm Clock::local_time() const {
    const std::time_t now = unix_seconds();
    std::tm parts{};
    localtime_r(&now, &parts);
    return parts;
}

std::string Clock::local_date_time() const {
    const std::tm now = local_time();
    char text[32];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%dT%H-%M-%S", &now)};
}
