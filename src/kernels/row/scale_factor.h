// Integer results with a scale factor: the exact result times 2 to the power -factor, ties to even, saturated.
#pragma once

#include <algorithm>

#include "simd/lanes.h"

namespace q6 {
namespace scaling {

template <class T, class Wide, class Use> KRO_INLINE auto withShiftRight(int factor, Use use) {
    constexpr int digits = std::numeric_limits<Wide>::digits;
    const int shift = std::min(factor, std::is_signed_v<Wide> ? digits : digits + 1);
    const Wide nearlyHalf = Wide((uint64_t(1) << (shift - 1)) - 1);
    const auto round = [=](auto exact) KRO_INLINE_LAMBDA { return (exact + nearlyHalf + ((exact >> shift) & Wide(1))) >> shift; };
    const auto narrow = [](auto scaled) KRO_INLINE_LAMBDA { return saturate<T>(bitsAs<SignedLike<Wide>>(scaled)); };
    if constexpr (std::is_unsigned_v<Wide> && sizeof(Wide) == 2) {
        if (shift > 1) {        // an average has a bit to spare
            return use([=](auto exact) KRO_INLINE_LAMBDA {
                const auto odd = (exact >> shift) & Wide(1);
                return narrow(averageUp(exact, odd + Wide(nearlyHalf - 1)) >> (shift - 1));
            });
        }
    } else if constexpr (std::is_unsigned_v<Wide>) {
        if (shift > 17) {       // the lowest bit only has to say whether anything lies below the next one
            const int rest = shift - 1;
            return use([=](auto exact) KRO_INLINE_LAMBDA {
                const auto halved = (exact >> 1) | (exact & Wide(1));
                return narrow((halved + Wide(nearlyHalf >> 1) + ((halved >> rest) & Wide(1))) >> rest);
            });
        }
    }
    return use([=](auto exact) KRO_INLINE_LAMBDA { return narrow(round(exact)); });
}

template <class T, class Wide, class Use> KRO_INLINE auto withShiftLeft(int shift, Use use) {
    const Wide beyond = Wide((std::numeric_limits<T>::max() >> shift) + 1);     // saturates when it is shifted
    return use([=](auto exact) KRO_INLINE_LAMBDA {
        using Exact = decltype(exact);
        auto limited = minimum(exact, Exact(beyond));
        if constexpr (std::is_signed_v<Wide>) limited = maximum(limited, Exact(Wide(-beyond)));
        return saturate<T>(bitsAs<SignedLike<Wide>>(limited << shift));
    });
}

}  // namespace scaling

// Calls use(finish) once, where finish turns exact results in lanes of type Wide into scaled results of type T. Exact
// results in signed lanes must not exceed half of their range: a magnitude of 2^14 in 16 bits, of 2^30 in 32. Those in
// unsigned lanes may be any product of two integers half as wide. Then any factor is right: large ones give 0, very
// negative ones the limit that the result's sign names, and 0 stays 0.
template <class T, class Wide, class Use> KRO_INLINE auto withNonzeroScaleFactor(int factor, Use use) {
    static_assert(sizeof(Wide) > sizeof(T));
    if (factor > 0) return scaling::withShiftRight<T, Wide>(factor, use);
    return scaling::withShiftLeft<T, Wide>(factor < -8 * int(sizeof(T)) ? 8 * int(sizeof(T)) : -factor, use);
}
template <class T, class Wide, class Use> KRO_INLINE auto withScaleFactor(int factor, Use use) {
    if (factor == 0) return use([](auto exact) KRO_INLINE_LAMBDA { return saturate<T>(exact); });
    return withNonzeroScaleFactor<T, Wide>(factor, use);
}

}  // namespace q6
