// Some results group their floats from a 16-byte boundary on, so that their last bits depend on the address of a row.
#pragma once

#include <cstdint>

namespace q6::statistics {

// Floats at other addresses never meet a boundary.
inline bool canAlign(const float* p) { return uintptr_t(p) % sizeof(float) == 0; }
inline int floatsBeforeBoundary(const float* p) { return int((0 - uintptr_t(p)) % 16 / sizeof(float)); }

}  // namespace q6::statistics
