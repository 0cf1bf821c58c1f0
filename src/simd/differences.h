// Absolute differences of integer lanes, which never wrap, and the instructions that add them up.
#pragma once

#include "simd/lanes.h"

namespace q6 {

template <class T, int N> KRO_INLINE Lanes<UnsignedLike<T>, N> absoluteDifference(Lanes<T, N> a, Lanes<T, N> b) {
    return bitsAs<UnsignedLike<T>>(maximum(a, b) - minimum(a, b));
}

// One sum for every eight bytes.
template <int N> KRO_INLINE Lanes<int64_t, N / 8> sumsOfDifferences(Lanes<uint8_t, N> a, Lanes<uint8_t, N> b) {
    return eachRegister<Lanes<int64_t, N / 8>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_sad_epu8((__m128i)a.r[i], (__m128i)b.r[i]); });
}

// Sum i is that of the differences between row[i] to row[i + 3] and the four bytes of `pattern`. Reads 19 bytes.
KRO_INLINE Lanes<uint16_t, 16> slidingDifferences(const uint8_t* row, uint32_t pattern) {
    const __m128i first = _mm_loadu_si128((const __m128i*)row);
    const __m128i second = _mm_srli_si128(_mm_loadu_si128((const __m128i*)(row + 3)), 5);  // from byte 8 on
    return eachRegister<Lanes<uint16_t, 16>>([&](int i) KRO_INLINE_LAMBDA {
        return _mm_mpsadbw_epu8(i == 0 ? first : second, _mm_cvtsi32_si128(int(pattern)), 0);
    });
}

}  // namespace q6
