// Absolute differences of integer lanes, which never wrap, and the instructions that add them up.
#pragma once

#include "simd/few.h"

namespace q6 {

template <class T, int N> KRO_INLINE Lanes<UnsignedLike<T>, N> absoluteDifference(Lanes<T, N> a, Lanes<T, N> b) {
    return bitsAs<UnsignedLike<T>>(maximum(a, b) - minimum(a, b));
}

// One sum for every eight bytes.
template <int N> KRO_INLINE Lanes<int64_t, N / 8> sumsOfDifferences(Lanes<uint8_t, N> a, Lanes<uint8_t, N> b) {
    return eachRegister<Lanes<int64_t, N / 8>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_sad_epu8((__m128i)a.r[i], (__m128i)b.r[i]); });
}

// Sum i is that of the differences between row[i] to row[i + 3] and the four bytes of `pattern`. N is 8 or 16, and
// N + 3 bytes are read.
template <int N> KRO_INLINE Lanes<uint16_t, N> slidingDifferences(const uint8_t* row, uint32_t pattern) {
    const auto bytesFor = [=](int i) KRO_INLINE_LAMBDA {
        if constexpr (N == 8) return _mm_or_si128(loadLow<8>(row), _mm_slli_si128(loadLow<8>(row + 3), 3));
        else return i == 0 ? loadLow<16>(row) : _mm_srli_si128(loadLow<16>(row + 3), 5);  // from byte 8 on
    };
    return eachRegister<Lanes<uint16_t, N>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_mpsadbw_epu8(bytesFor(i), _mm_cvtsi32_si128(int(pattern)), 0); });
}

}  // namespace q6
