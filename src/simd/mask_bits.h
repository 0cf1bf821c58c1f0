// Masks of narrow lanes as integers.
#pragma once

#include "simd/lanes.h"

namespace q6 {

// A mask of up to 64 bytes with a bit for each byte.
template <class T, int N> KRO_INLINE uint64_t bitOfEachByte(Lanes<T, N> mask) {
    uint64_t bits = 0;
#pragma GCC unroll 4
    for (int i = 0; i < mask.registers; ++i) bits |= uint64_t(_mm_movemask_epi8((__m128i)mask.r[i])) << (16 * i);
    return bits;
}

}  // namespace q6
