// Rows an element at a time, for kernels that no image function waits for and that gain little from lanes.
//
//     mapElements([](double a, double b) { return roundedTo<int16_t>(a / b); }, length, dst, src1, src2);
#pragma once

#include <algorithm>
#include <limits>

#include "frame/image.h"
#include "kernels/row/one_value.h"

namespace q6 {

// Rows may begin at any address, and the destination may be a source.
template <class Function, class To, class... From>
void mapElements(Function function, int64_t length, To* dst, const From*... src) {
    for (int64_t i = 0; i < length; ++i) store(dst + i, function(load(src + i)...));
}

// Saturated, and rounded in the current mode. Integers of up to 32 bits; NaN becomes the lowest.
template <class T> T roundedTo(double x) {
    constexpr double lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    return T(_mm_cvtsd_si64(_mm_set_sd(std::min(std::max(lowest, x), highest))));
}

// 2^-factor for integers and their quotients and roots: beyond 200 every factor gives the same.
inline double scaleOf(int factor) { return powerOfTwo(-std::clamp(factor, -200, 200)); }

}  // namespace q6
