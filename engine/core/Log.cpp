/*
 * Keeps the newest thousand lines in memory, printing them to stderr if wanted.
 */
#include "engine/core/Log.h"

#include <cstdio>

void Log::write(LogLevel level, std::string text) {
    constexpr size_t MOST_LINES = 1000;
    // Indexed by LogLevel, so both must keep the same order.
    constexpr const char* NAMES[] = {"info", "warning", "error"};
    // Keeps an entry to one line.
    std::ranges::replace(text, '\n', ' ');
    const std::lock_guard lock(_writing);
    if (_is_printed) std::fprintf(stderr, "%s: %s\n", NAMES[int(level)], text.c_str());
    // Moves the text away, so printing comes first.
    _lines.push_back({level, std::move(text)});
    if (_lines.size() > MOST_LINES) _lines.pop_front();
}

bool Log::has(LogLevel level, std::string_view part) const {
    return std::ranges::any_of(_lines, [&](const Line& line) {
        return line.level == level && line.text.find(part) != line.text.npos;
    });
}

size_t Log::count(LogLevel level) const { return std::ranges::count(_lines, level, &Line::level); }
