#pragma once

class Random;

// How long the bobber lies still before something bites, in seconds.
namespace BiteWait {

constexpr double BITE_QUICK_MIN_SECONDS = 6.0;
constexpr double BITE_QUICK_MAX_SECONDS = 18.0;
constexpr double BITE_TYPICAL_MAX_SECONDS = 48.0;
constexpr double BITE_LONG_MAX_SECONDS = 72.0;
constexpr double BITE_MAX_SECONDS = 90.0;
constexpr double BITE_QUICK_PROBABILITY = 0.3;
constexpr double BITE_TYPICAL_PROBABILITY = 0.65;
constexpr double BITE_LONG_PROBABILITY = 0.04;

double roll(Random& rng);

} // namespace BiteWait
