/*
 * Tells the calendar time, from the system or, once set_unix_seconds() was called, from the game's
 * own seconds, and writes it as text.
 */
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

static std::string write(const std::tm& parts, const char* pattern) {
    char text[64];
    // strftime() returns the number of characters without the closing null, just the length the
    // string needs.
    return {text, std::strftime(text, sizeof text, pattern, &parts)};
}

std::string Clock::local_date_time() const { return write(local_time(), "%Y-%m-%dT%H-%M-%S"); }

std::string Clock::utc_date_time(int64_t unix_seconds) {
    const std::time_t time = unix_seconds;
    std::tm parts{};
    return gmtime_r(&time, &parts) ? write(parts, "%Y-%m-%d %H:%M:%S") : std::string();
}
