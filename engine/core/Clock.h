#pragma once

#include <cstdint>
#include <ctime>
#include <optional>
#include <string>

// The time of one running game. It goes on by what step() is handed, so a test can let an hour pass at once.
class Clock {
public:
    // Since the game was started.
    double seconds() const { return _seconds; }
    int64_t msec() const { return int64_t(_seconds * 1e3); }

    int64_t unix_seconds() const;
    std::tm local_time() const;
    // "2031-05-17T08-30-00", fit for the name of a file.
    std::string local_date_time() const;
    // "2031-05-17 08:30:00", the same everywhere on earth.
    static std::string utc_date_time(int64_t unix_seconds);

    // From now on the calendar follows the game's own time, beginning here.
    void set_unix_seconds(int64_t seconds) { _unix_at_start = seconds - int64_t(_seconds); }
    void advance(double seconds) { _seconds += seconds; }

private:
    double _seconds = 0;
    std::optional<int64_t> _unix_at_start;
};
