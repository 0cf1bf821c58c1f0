// Natural logarithms of integers in single precision, and rows of them in the types that no image has.
#pragma once

#include <kro/types.h>

#include "simd/lanes.h"

namespace q6 {

// Of numbers from 1 on, times a power of two. Callers compare bits: the constants and the order of the operations are
// fixed.
template <int N> KRO_INLINE Lanes<float, N> logarithmTimes(Lanes<float, N> a, float scale) {
    const auto bits = bitsAs<int32_t>(a);  // a = m * 2^e, with m between the roots of 1/2 and 2
    const auto fraction = bits & 0x7FFFFF, below = Lanes<int32_t, N>(0x3504F2) > fraction;
    const auto m = bitsAs<float>((fraction | 0x3F000000) + (below & 0x800000));
    const auto e = toFloat((bits >> 23) - 126 + below);
    const auto t = (m - 1.0f) / (m + 1.0f), u = t * t;
    const auto p = (((u * 0.237624556f + 0.285253823f) * u + 0.400005966f) * u + 0.666666627f) * u + 2.0f;
    return p * (t * scale) + e * (scale * 0.693147182f);
}

// The first element that is zero or negative decides the status: WarningLnZero or WarningLnNegative. Nothing is
// checked; dst may be src.

// Times 2^-factor, rounded in the caller's mode, at most 2^31 - 128. Such elements give the lowest integer.
StatusCode krosLn(const int32_t* src, int32_t* dst, int64_t length, int factor);
// What has a minus sign, -0 too, gives NaN. Numbers below 2^-1042 count as zero and give -infinity.
StatusCode krosLn(const double* src, double* dst, int64_t length);

}  // namespace q6
