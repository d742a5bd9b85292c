/*
 * Draws a wait in two steps, first one of four adjoining spans by its probability, then an even
 * moment within it.
 */
#include "game/fishing/BiteWait.h"

#include "engine/core/Random.h"

double BiteWait::roll(Random& rng) {
    const double draw = rng.real();
    if (draw < BITE_QUICK_PROBABILITY) return rng.real(BITE_QUICK_MIN_SECONDS, BITE_QUICK_MAX_SECONDS);
    if (draw < BITE_QUICK_PROBABILITY + BITE_TYPICAL_PROBABILITY)
        return rng.real(BITE_QUICK_MAX_SECONDS, BITE_TYPICAL_MAX_SECONDS);
    if (draw < BITE_QUICK_PROBABILITY + BITE_TYPICAL_PROBABILITY + BITE_LONG_PROBABILITY)
        return rng.real(BITE_TYPICAL_MAX_SECONDS, BITE_LONG_MAX_SECONDS);
    // Gets what the others leave: 1 - 0.3 - 0.65 - 0.04 = 0.01.
    return rng.real(BITE_LONG_MAX_SECONDS, BITE_MAX_SECONDS);
}
