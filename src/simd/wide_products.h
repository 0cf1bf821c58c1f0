// Products of 32-bit integers in 64 bits, and the way back: halves of elements.
//
//     const Lanes<uint32_t, 4> scaled = lowHalves(multiplyWide(a, b) >> 31);
#pragma once

#include "simd/lanes.h"

namespace q6 {

template <int N> KRO_INLINE Lanes<uint64_t, N> multiplyWide(Lanes<uint32_t, N> a, Lanes<uint32_t, N> b) {
    const auto x = interleave(a, a), y = interleave(b, b);
    return eachRegister<Lanes<uint64_t, N>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_mul_epu32((__m128i)x.r[i], (__m128i)y.r[i]); });
}

// The lower and the upper 32 bits of 64-bit elements.
template <class T, int N> KRO_INLINE Lanes<uint32_t, N> lowHalves(Lanes<T, N> a) {
    static_assert(sizeof(T) == 8);
    return evenElements(bitsAs<uint32_t>(a));
}
template <class T, int N> KRO_INLINE Lanes<uint32_t, N> highHalves(Lanes<T, N> a) {
    static_assert(sizeof(T) == 8);
    return oddElements(bitsAs<uint32_t>(a));
}

// Pairs of 16 bits: the lower half of an element of the first, and the upper half of that of the second.
KRO_INLINE Lanes<int16_t, 8> halvesOf(Lanes<int32_t, 4> lower, Lanes<int32_t, 4> upper) {
    return asLanes<int16_t>(_mm_blend_epi16((__m128i)lower.r[0], (__m128i)upper.r[0], 0xAA));
}

}  // namespace q6
