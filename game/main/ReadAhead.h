#pragma once

#include <future>

class Platform;

// Reads what is seen first, as content/main/read_ahead.txt names it, beside the window that opens meanwhile.
std::future<void> read_ahead(Platform& platform);
