#include "engine/system/Memory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>

namespace Memory {

void keep_what_is_freed() {
    constexpr size_t PAGE = 2 << 20, AHEAD = 190 << 20;
    mallopt(M_TRIM_THRESHOLD, 256 << 20);
    mallopt(M_MMAP_THRESHOLD, 32 << 20); // pictures and the like lie in the same stretch
    mallopt(M_TOP_PAD, 1 << 20);
    const auto boundary = [](uintptr_t place) { return (place + PAGE - 1) / PAGE * PAGE; };
    const uintptr_t start = boundary(reinterpret_cast<uintptr_t>(sbrk(0)));
    // Fits into no gap, so the stretch grows by all of it, and nothing is written there that would keep a
    // large page away.
    mallopt(M_MMAP_MAX, 0);
    void* volatile first = std::malloc(AHEAD);
    std::free(first);
    mallopt(M_MMAP_MAX, 65536);
    const uintptr_t end = boundary(reinterpret_cast<uintptr_t>(sbrk(0))) - PAGE;
    if (end > start) madvise(reinterpret_cast<void*>(start), end - start, MADV_HUGEPAGE);
}

void give_back_what_is_free() {
    malloc_trim(0);
    keep_what_is_freed(); // from now on, and in large pages again
}

} // namespace Memory

#ifdef __SANITIZE_ADDRESS__
// The graphics driver leaves things behind when it is unloaded, and a leak can't be traced to code that is
// gone.
extern "C" int dlclose(void*) { return 0; }
// Now and then the sanitizer misjudges where the driver's thread-local memory ends, and crashes after a test.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
#endif

#ifdef __SANITIZE_THREAD__
// The graphics driver and OpenAL have their own ways to wait for their threads, which the sanitizer can't
// see.
extern "C" const char* __tsan_default_suppressions() { return "race:swrast_dri.so\nrace:libopenal.so\n"; }
#endif
