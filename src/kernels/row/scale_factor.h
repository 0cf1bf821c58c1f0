// Integer results with a scale factor: the exact result times 2 to the power -factor, ties to even, saturated.
#pragma once

#include <algorithm>

#include "simd/lanes.h"

namespace q6 {
namespace scaling {

// A quotient is odd where the exact result has the bit `shift`: then a half goes up. Otherwise it goes down, as does
// the result that is less by one. Processors multiply and compare on more ports than they shift on, so 16-bit lanes
// shift by multiplications.
template <class T, class Wide, class Use> KRO_INLINE auto withShiftRight(int factor, Use use) {
    using Signed = SignedLike<Wide>;
    constexpr int digits = std::numeric_limits<Wide>::digits;
    const int shift = std::min(factor, std::is_signed_v<Wide> ? digits : digits + 1);
    const Wide half = Wide(uint64_t(1) << (shift - 1)), lowestOfQuotient = Wide(uint64_t(1) << shift);
    const auto minusOneIfEven = [=](auto exact) KRO_INLINE_LAMBDA {
        return bitsAs<Wide>((exact & lowestOfQuotient) == Wide(0));
    };
    const auto narrow = [](auto scaled) KRO_INLINE_LAMBDA {
        return saturate<T>(bitsAs<Signed>(scaled));
    };
    if constexpr (std::is_same_v<Wide, uint16_t>) {
        if (shift > 1) {  // an average has a bit to spare
            return use([=](auto exact) KRO_INLINE_LAMBDA {
                const auto halved = averageUp(exact, minusOneIfEven(exact) + Wide(half - 1));
                return narrow(multiplyHigh(halved, decltype(exact)(Wide(1 << (17 - shift)))));
            });
        }
    } else if constexpr (std::is_same_v<Wide, uint32_t>) {
        if (shift > 17) {  // no room for the half: the lowest bit just says if anything lies below the next
            return use([=](auto exact) KRO_INLINE_LAMBDA {
                const auto halved = (exact >> 1) | (exact & Wide(1));
                return narrow((halved + (minusOneIfEven(exact) + Wide(half >> 1))) >> (shift - 1));
            });
        }
    }
    return use([=](auto exact) KRO_INLINE_LAMBDA { return narrow((exact + (minusOneIfEven(exact) + half)) >> shift); });
}

template <class T, class Wide, class Use> KRO_INLINE auto withShiftLeft(int shift, Use use) {
    const Wide beyond = Wide((std::numeric_limits<T>::max() >> shift) + 1);  // saturates when it is shifted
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

// ---- Sums and differences need one bit more than their elements have, and no wider lanes.

// Scales sums that are saturated already: shifted to the left, they are as right as exact ones.
template <class T, class Use> KRO_INLINE void withNegativeScaleFactor(int factor, Use use) {
    constexpr int bits = 8 * sizeof(T);
    const int shift = factor < -bits ? bits : -factor;
    if constexpr (std::is_signed_v<T>) {
        use([=](auto a) KRO_INLINE_LAMBDA {
            const auto shifted = a << shift;
            return select((shifted >> shift) == a, shifted, (a >> (bits - 1)) ^ std::numeric_limits<T>::max());
        });
    } else {
        const T last = T(std::numeric_limits<T>::max() >> shift);  // no bit of it reaches the next element
        use([=](auto a) KRO_INLINE_LAMBDA {
            const auto limited = minimum(a, decltype(a)(last));
            return bitsAs<T>(bitsAs<uint16_t>(limited) << shift) | ~bitsAs<T>(limited == a);
        });
    }
}

// Twice `half` and `rest`, which is 0 or 1.
template <class T, int N> struct Halved { Lanes<T, N> half, rest; };

// For the halved result, and factors up to the last that leaves anything. A half goes down where the rest is 0 and the
// quotient even: there 1 is taken away before it is rounded up.
template <class T, class Use> KRO_INLINE void withPositiveScaleFactor(int factor, Use use) {
    if (factor == 1) {
        return use([]<int N>(Halved<T, N> exact) KRO_INLINE_LAMBDA {
            if constexpr (std::is_signed_v<T>) {
                return addSaturated(exact.half, exact.half & exact.rest);
            } else {
                const auto up = exact.half + exact.rest;  // compilers see that the rest was just taken from it
                return up - (up & exact.rest);
            }
        });
    }
    const int shift = factor - 1;
    const T lowestOfQuotient = T(1 << shift);
    use([=]<int N>(Halved<T, N> exact) KRO_INLINE_LAMBDA {
        using L = Lanes<T, N>;
        const auto even = bitsAs<T>(((exact.half & lowestOfQuotient) | exact.rest) == T(0));
        if constexpr (std::is_signed_v<T>) {
            return multiplyHighRounded(addSaturated(exact.half, even), L(T(1 << (15 - shift))));
        } else {
            const auto quotient = averageUp(subtractSaturated(exact.half, even & T(1)), L(T((1 << (shift - 1)) - 1)));
            if constexpr (sizeof(T) > 1) return quotient >> (shift - 1);
            else return bitsAs<T>(bitsAs<uint16_t>(quotient) >> (shift - 1)) & T(0xFF >> (shift - 1));
        }
    });
}

}  // namespace q6
