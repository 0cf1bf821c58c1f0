// How interpolated values become integers where taps were repeated at an edge.
#pragma once

#include "simd/lanes.h"

namespace q6::volume {

// Every rounding mode gives the nearest integer. Halves, and what falls short of them by a hair, go away from zero. The
// result is yet to be saturated to T.
template <class T, int N> KRO_INLINE Lanes<int32_t, N> roundedAtEdge(Lanes<float, N> values) {
    const Lanes<double, N> exact = widen<double>(values), upwards = exact + 0.5000001;
    if constexpr (std::is_unsigned_v<T>) return truncateToInt(upwards);
    else return truncateToInt(select(exact > 0.0, upwards, (exact - 0.0000001) - 0.5));
}

}  // namespace q6::volume
