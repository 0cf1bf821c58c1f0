// Registers of four 32-bit elements, rearranged.
//
//     const auto [firsts, seconds, thirds, fourths] = columnsOf(a, b, c, d);
//     const Lanes<float, 4> weight = picked<2, 2, 2, 2>(weights);
#pragma once

#include <array>

#include "simd/lanes.h"

namespace q6 {

// The elements at these places.
template <int a, int b, int c, int d, class T> KRO_INLINE Lanes<T, 4> picked(Lanes<T, 4> x) {
    static_assert(sizeof(T) == 4);
    return eachRegister<Lanes<T, 4>>(
        [&](int) KRO_INLINE_LAMBDA { return _mm_shuffle_epi32((__m128i)x.r[0], _MM_SHUFFLE(d, c, b, a)); });
}

// Two elements of x, then two of y.
template <int a, int b, int c, int d, class T> KRO_INLINE Lanes<T, 4> picked(Lanes<T, 4> x, Lanes<T, 4> y) {
    static_assert(sizeof(T) == 4);
    return eachRegister<Lanes<T, 4>>(
        [&](int) KRO_INLINE_LAMBDA { return _mm_shuffle_ps((__m128)x.r[0], (__m128)y.r[0], _MM_SHUFFLE(d, c, b, a)); });
}

// The columns of the square that has these rows.
template <class T>
KRO_INLINE std::array<Lanes<T, 4>, 4> columnsOf(Lanes<T, 4> a, Lanes<T, 4> b, Lanes<T, 4> c, Lanes<T, 4> d) {
    const auto upperLeft = picked<0, 1, 0, 1>(a, b), upperRight = picked<2, 3, 2, 3>(a, b);
    const auto lowerLeft = picked<0, 1, 0, 1>(c, d), lowerRight = picked<2, 3, 2, 3>(c, d);
    return {picked<0, 2, 0, 2>(upperLeft, lowerLeft), picked<1, 3, 1, 3>(upperLeft, lowerLeft),
            picked<0, 2, 0, 2>(upperRight, lowerRight), picked<1, 3, 1, 3>(upperRight, lowerRight)};
}

}  // namespace q6
