// Four floats in another order, and squares of them transposed. Only bits move.
#pragma once

#include "simd/lanes.h"

namespace q6 {

// a[i], a[j], a[k], a[l]. The register of `a` stays as it is.
template <int i, int j, int k, int l> KRO_INLINE Lanes<float, 4> picked(Lanes<float, 4> a) {
    return asLanes<float>(_mm_shuffle_epi32((__m128i)a.r[0], _MM_SHUFFLE(l, k, j, i)));
}

// a[i], a[j], b[k], b[l]; also of 32-bit integers.
template <int i, int j, int k, int l, class T> KRO_INLINE Lanes<T, 4> picked(Lanes<T, 4> a, Lanes<T, 4> b) {
    static_assert(sizeof(T) == 4);
    return asLanes<T>(_mm_shuffle_ps((__m128)a.r[0], (__m128)b.r[0], _MM_SHUFFLE(l, k, j, i)));
}
// The first `count` lanes of a, then those of b.
template <int count> KRO_INLINE Lanes<float, 4> firstOf(Lanes<float, 4> a, Lanes<float, 4> b) {
    return asLanes<float>(_mm_blend_ps((__m128)a.r[0], (__m128)b.r[0], 0xF << count & 0xF));
}
KRO_INLINE Lanes<float, 4> backwards(Lanes<float, 4> a) { return picked<3, 2, 1, 0>(a, a); }

// a[0], b[0], a[1], b[1], and the same of the upper halves.
KRO_INLINE Lanes<float, 4> lowerByTurns(Lanes<float, 4> a, Lanes<float, 4> b) {
    return asLanes<float>(_mm_unpacklo_ps((__m128)a.r[0], (__m128)b.r[0]));
}
KRO_INLINE Lanes<float, 4> upperByTurns(Lanes<float, 4> a, Lanes<float, 4> b) {
    return asLanes<float>(_mm_unpackhi_ps((__m128)a.r[0], (__m128)b.r[0]));
}

// Rows become columns.
KRO_INLINE void transposeFour(Lanes<float, 4>& a, Lanes<float, 4>& b, Lanes<float, 4>& c, Lanes<float, 4>& d) {
    const auto topLeft = lowerByTurns(a, b), topRight = upperByTurns(a, b);
    const auto bottomLeft = lowerByTurns(c, d), bottomRight = upperByTurns(c, d);
    a = picked<0, 1, 0, 1>(topLeft, bottomLeft);
    b = picked<2, 3, 2, 3>(topLeft, bottomLeft);
    c = picked<0, 1, 0, 1>(topRight, bottomRight);
    d = picked<2, 3, 2, 3>(topRight, bottomRight);
}

}  // namespace q6
