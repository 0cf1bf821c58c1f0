// Lanes brought into a range: between two limits, or into that of the type in which they are stored.
#pragma once

#include "simd/lanes.h"

namespace q6 {

// The limits are lanes or single values. NaN becomes `low`, and `high` wins where the two cross.
template <class T, int N> KRO_INLINE Lanes<T, N> clamped(Lanes<T, N> a, Same<Lanes<T, N>> low, Same<Lanes<T, N>> high) {
    return minimum(maximum(a, low), high);
}

// Results as elements of type T. Integers saturate. Floats that become integers are rounded in the current mode; NaN
// and what leaves 32 bits end at the lower limit.
template <class T, class From, int N> KRO_INLINE Lanes<T, N> narrowed(Lanes<From, N> values) {
    if constexpr (std::is_same_v<T, From>) return values;
    else if constexpr (std::is_floating_point_v<From>) return saturate<T>(roundToInt(values));
    else return saturate<T>(values);
}

}  // namespace q6
