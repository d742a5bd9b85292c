#pragma once

#include <deque>
#include <mutex>
#include <string>

#include "engine/core/Text.h"

enum class LogLevel { INFO, WARNING, ERROR };

// What a running game has to say to whoever looks after it, one line each. Never a secret.
class Log {
public:
    struct Line {
        LogLevel level;
        std::string text;
    };

    template <class... Arguments>
    void info(std::string_view pattern, const Arguments&... arguments) {
        write(LogLevel::INFO, format(pattern, arguments...));
    }
    template <class... Arguments>
    void warning(std::string_view pattern, const Arguments&... arguments) {
        write(LogLevel::WARNING, format(pattern, arguments...));
    }
    template <class... Arguments>
    void error(std::string_view pattern, const Arguments&... arguments) {
        write(LogLevel::ERROR, format(pattern, arguments...));
    }
    // Several threads may write, but only one reads, when the others are done.
    void write(LogLevel level, std::string text);

    // The newest lines, oldest first.
    const std::deque<Line>& lines() const { return _lines; }
    bool has(LogLevel level, std::string_view part) const;
    size_t count(LogLevel level) const;
    void clear() { _lines.clear(); }

    // Whether lines also go to the terminal.
    void set_printed(bool printed) { _is_printed = printed; }

private:
    std::mutex _writing;
    std::deque<Line> _lines;
    bool _is_printed = true;
};
