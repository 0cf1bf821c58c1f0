/*
 * Writes rows of natural logarithms and returns a warning for the first element that has none, yet
 * fills the whole row. The integer version looks for that element before it maps four lanes at a
 * time, since dst may overwrite src; the double version notes it while mapping.
 */
#include "kernels/row/logarithm.h"

#include <cmath>

#include "kernels/row/elements.h"
#include "kernels/row/map.h"

namespace q6 {

StatusCode krosLn(const int32_t* src, int32_t* dst, int64_t length, int factor) {
    StatusCode status = StatusOk;
    for (int64_t i = 0; i < length && status == StatusOk; ++i)
        if (const int32_t x = load(src + i); x < 1) status = x == 0 ? WarningLnZero : WarningLnNegative;
    const float scale = float(scaleOf(std::clamp(factor, -64, 64)));  // beyond, all is 0 or saturates
    const auto logarithm = [=](Lanes<int32_t, 4> a) KRO_INLINE_LAMBDA {
        // Lanes below 1 pass through as 1, whose logarithm is 0, until the select replaces them.
        const auto exact = logarithmTimes(toFloat(maximum(a, Lanes<int32_t, 4>(1))), scale);
        return select(a > 0, roundToInt(minimum(exact, Lanes<float, 4>(0x1.fffffep30f))), Lanes<int32_t, 4>(INT32_MIN));
    };
    mapRow<4>(Long(logarithm), length, dst, src);
    return status;
}

StatusCode krosLn(const double* src, double* dst, int64_t length) {
    StatusCode status = StatusOk;
    const auto logarithm = [&](double x) -> double {
        // Sign, exponent and the top 20 fraction bits, so its sign alone sorts out most cases.
        const int64_t upperHalf = std::bit_cast<int64_t>(x) >> 32;
        if (upperHalf > 0) return krosLogOne(x);
        if (status == StatusOk) status = upperHalf == 0 ? WarningLnZero : WarningLnNegative;
        return upperHalf == 0 ? -INFINITY : -NAN;
    };
    mapElements(logarithm, length, dst, src);
    return status;
}

}  // namespace q6
