#include "engine/system/Memory.h"

#include <malloc.h>

namespace Memory {

void keep_what_is_freed() { mallopt(M_TRIM_THRESHOLD, 256 << 20); }

} // namespace Memory
