// Boundaries in the caller's memory.
#pragma once

#include "frame/sizes.h"

namespace q6 {

// The first boundary of a block that is used in one piece; a Cursor divides the others.
template <class T> T* alignedIn(void* block, int boundary = 64) { return (T*)roundedUp(uintptr_t(block), boundary); }

// Some results group their floats from a 16-byte boundary on, so that their last bits depend on the address of a row.
// Floats at odd addresses never meet a boundary.
inline bool canAlign(const float* p) { return uintptr_t(p) % sizeof(float) == 0; }
inline int floatsBeforeBoundary(const float* p) { return int((0 - uintptr_t(p)) % 16 / sizeof(float)); }

}  // namespace q6
