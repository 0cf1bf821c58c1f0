// Rows that rise or fall steadily: element i is offset + slope * i.
//
// The values are running sums in single precision, which restart their pattern at the first 16-byte boundary, so that
// their last bits depend on where the row lies. Longer rows, in which the sums would drift off, get each value by
// itself. Integers are rounded and saturated; a slope of zero rounds halves away from zero, any other in the current
// mode. A null pointer gives StatusNullPointer, then a length below 1 gives StatusBadSize.
#pragma once

#include <kro/types.h>

namespace q6 {

inline constexpr int64_t longestSummedRamp = 4096;

template <class T> StatusCode krosVectorSlope(T* dst, int64_t length, float offset, float slope);  // 8u, 16u, 16s, 32f

// 32s, 32u and 64f: running sums in double precision, eight at a time. Every slope rounds in the current mode.
template <class T> StatusCode krosVectorSlopeInDoubles(T* dst, int64_t length, double offset, double slope);

}  // namespace q6
