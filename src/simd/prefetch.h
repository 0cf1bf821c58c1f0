// Asking for memory before it is needed. For the nearest cache there is __builtin_prefetch(p).
#pragma once

#include "simd/lanes.h"

namespace q6 {

// For lines that are needed later than the nearest cache would keep them. Any address will do: nothing is read.
KRO_INLINE void prefetchToSecondCache(const void* p) { _mm_prefetch((const char*)p, _MM_HINT_T1); }

}  // namespace q6
