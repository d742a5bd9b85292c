#pragma once

#include <fstream>
#include <malloc.h>

// Of this process, in MB. What lies there free, to be used again, is given back before. Sanitizers keep what
// is freed, so that under them there is nothing to tell.
inline double resident_memory() {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    return 0;
#else
    malloc_trim(0);
    size_t whole = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> whole >> resident;
    return double(resident) * 4096 / 1e6;
#endif
}
