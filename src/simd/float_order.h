// The bits of floats as signed integers of the same order, and back: NaNs with a sign, -infinity to -0, +0 to infinity,
// the other NaNs.
#pragma once

#include "simd/lanes.h"

namespace q6 {

// Bits is int32_t, or lanes of it. Negative floats have their magnitude flipped, which runs the wrong way.
template <class Bits> KRO_INLINE Bits inOrder(Bits bits) { return bits ^ ((bits >> 31) & 0x7FFFFFFF); }

}  // namespace q6
