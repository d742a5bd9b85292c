#pragma once

#include <fstream>
#include <malloc.h>

// Of this process, in MB. What lies there free, to be used again, is given back before.
inline double resident_memory() {
    malloc_trim(0);
    size_t whole = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> whole >> resident;
    return double(resident) * 4096 / 1e6;
}
