#pragma once

#include <future>

class Platform;

// Begins what takes a while, beside the window that opens meanwhile: the loudspeaker, and whatever is seen
// first, as content/main/read_ahead.txt names it.
std::future<void> read_ahead(Platform& platform);
