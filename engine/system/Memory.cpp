#include "engine/system/Memory.h"

#include <malloc.h>

namespace Memory {

void keep_what_is_freed() { mallopt(M_TRIM_THRESHOLD, 256 << 20); }

} // namespace Memory

#ifdef __SANITIZE_ADDRESS__
// The graphics driver leaves things behind when it is unloaded, and a leak can't be traced to code that is
// gone.
extern "C" int dlclose(void*) { return 0; }
#endif

#ifdef __SANITIZE_THREAD__
// The graphics driver and OpenAL have their own ways to wait for their threads, which the sanitizer can't
// see.
extern "C" const char* __tsan_default_suppressions() { return "race:swrast_dri.so\nrace:libopenal.so\n"; }
#endif
