// Sums that are cut toward zero to become integers.
//
//     saturate<T>(truncateToInt(beforeCut<T>(sum, terms)))
//
// A weighted sum over a flat area ends a hair above or below the area's level, and a cut from below costs a whole
// level. So a sum that is whole but for its own rounding error counts as whole.
#pragma once

#include <algorithm>

#include "simd/lanes.h"

namespace q6::resize {

// The error is relative to the sum, and grows with the number of terms that were added, along all axes together. It is
// taken to be less than half of T's levels.
template <class T, class Real> constexpr Real errorOfSum(int64_t terms) {
    constexpr Real halfLevel = Real(0.5) / (1 << 8 * sizeof(T));
    return std::min(Real(terms + 6) * (std::numeric_limits<Real>::epsilon() / 4), halfLevel);
}

template <class T, class Real, int N> KRO_INLINE Lanes<Real, N> beforeCut(Lanes<Real, N> sum, int64_t terms) {
    return sum + sum * errorOfSum<T, Real>(terms);
}
template <class T> double beforeCut(double sum, int64_t terms) { return sum + sum * errorOfSum<T, double>(terms); }

}  // namespace q6::resize
