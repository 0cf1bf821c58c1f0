// Sums across the four lanes of a register, of floats or 32-bit integers. The order is part of the result.
#pragma once

#include "simd/reorder.h"

namespace q6 {

// a[0] + a[1], a[2] + a[3], b[0] + b[1], b[2] + b[3]
template <class T> KRO_INLINE Lanes<T, 4> addedInPairs(Lanes<T, 4> a, Lanes<T, 4> b) {
    return picked<0, 2, 0, 2>(a, b) + picked<1, 3, 1, 3>(a, b);
}

// The totals of a, b, c and d, one in each lane: (0 + 1) + (2 + 3) of each.
template <class T> KRO_INLINE Lanes<T, 4> totalsOfFour(Lanes<T, 4> a, Lanes<T, 4> b, Lanes<T, 4> c, Lanes<T, 4> d) {
    return addedInPairs(addedInPairs(a, b), addedInPairs(c, d));
}

// The same as (0 + 2) + (1 + 3).
template <class T> KRO_INLINE Lanes<T, 4> totalsByHalves(Lanes<T, 4> a, Lanes<T, 4> b, Lanes<T, 4> c, Lanes<T, 4> d) {
    const Lanes<T, 4> left = picked<0, 1, 0, 1>(a, b) + picked<2, 3, 2, 3>(a, b);
    const Lanes<T, 4> right = picked<0, 1, 0, 1>(c, d) + picked<2, 3, 2, 3>(c, d);
    return addedInPairs(left, right);
}

}  // namespace q6
