// Integer results with a scale factor: the exact result times 2 to the power -factor, ties to even, saturated.
#pragma once

#include <algorithm>

#include "simd/lanes.h"

namespace q6 {

// Calls use(finish) once, where finish turns exact results in signed lanes of type Wide into scaled results of type T.
// The exact results must not exceed half of Wide's range: a magnitude of 2^14 in 16 bits, of 2^30 in 32. Then any
// factor is right: large ones give 0, very negative ones the limit that the result's sign names, and 0 stays 0.
template <class T, class Wide, class Use> KRO_INLINE auto withScaleFactor(int factor, Use use) {
    static_assert(std::is_signed_v<Wide> && sizeof(Wide) > sizeof(T));
    if (factor == 0) return use([](auto exact) KRO_INLINE_LAMBDA { return saturate<T>(exact); });
    if (factor > 0) {
        const int shift = std::min<int>(factor, std::numeric_limits<Wide>::digits);
        const Wide nearlyHalf = Wide((Wide(1) << (shift - 1)) - 1);
        return use([=](auto exact) KRO_INLINE_LAMBDA {
            const auto odd = (exact >> shift) & Wide(1);
            return saturate<T>((exact + nearlyHalf + odd) >> shift);
        });
    }
    const int shift = factor < -8 * int(sizeof(T)) ? 8 * int(sizeof(T)) : -factor;
    const Wide beyond = Wide((std::numeric_limits<T>::max() >> shift) + 1);     // saturates when it is shifted
    return use([=](auto exact) KRO_INLINE_LAMBDA {
        using Exact = decltype(exact);
        return saturate<T>(minimum(maximum(exact, Exact(Wide(-beyond))), Exact(beyond)) << shift);
    });
}

}  // namespace q6
