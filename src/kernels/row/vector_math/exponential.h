// e^x of lanes, for kernels that need exponentials on their way: as krosExp gives them, or in double precision, where
// the last bit may be off. exponential() has no special values: x must lie between -87.3 and 87.3, or -708 and 708 for
// doubles.
#pragma once

#include <array>

#include "kernels/row/vector_math/polynomial.h"
#include "simd/gather.h"

namespace q6 {
namespace vectorMath {

// x = k ln 2 + r, with k to nearest in every rounding mode: the polynomial serves no larger r. The low bits of
// `shifted` hold k.
template <int N> struct ReducedExponent { Lanes<float, N> shifted, r; };
template <int N> KRO_INLINE ReducedExponent<N> reduceExponent(Lanes<float, N> x) {
    const auto k = roundWhole<_MM_FROUND_TO_NEAREST_INT>(x * 0x1.715476p0f);
    return {k + 0x1.8p23f, (x - k * 0x1.62e4p-1f) - k * 0x1.7f7d1cp-20f};
}

extern const std::array<double, 1024> powersOfTwoBy1024;  // 2^(i / 1024)

}  // namespace vectorMath

template <int N> KRO_INLINE Lanes<float, N> exponential(Lanes<float, N> x) {
    const auto [shifted, r] = vectorMath::reduceExponent(x);
    const auto power =
        vectorMath::polynomial(r, 1.0f, 0x1.fffffcp-1f, 0x1.fffe68p-2f, 0x1.555958p-3f, 0x1.570724p-5f, 0x1.0fb3fcp-7f);
    return bitsAs<float>(bitsAs<uint32_t>(power) + (bitsAs<uint32_t>(shifted) << 23));  // times 2^k
}

template <int N> KRO_INLINE Lanes<double, N> exponential(Lanes<double, N> x) {
    constexpr double shifter = 0x1.8p52;
    const auto shifted = x * 0x1.71547652b82fep+10 + shifter, n = shifted - shifter;
    const auto r = (x - n * 0x1.62e42fecp-11) - n * 0x1.d1cf79abc9e3bp-42;
    const auto whole = bitsAs<uint64_t>(shifted), index = whole & 1023;
    const auto power = gathered<Lanes<double, N>>(
        [&](int i) KRO_INLINE_LAMBDA { return vectorMath::powersOfTwoBy1024[index.get(i)]; });
    const auto tail = r * vectorMath::polynomial(r, 1.0, 0x1.0000001ebfbep-1, 0x1.5555555555556p-3);
    return bitsAs<double>(bitsAs<uint64_t>(power * (1.0 + tail)) + ((whole ^ index) << 42));
}

// The same for any x, in the caller's floating-point environment.
Lanes<float, 4> exponentialOfAny(Lanes<float, 4> x);
Lanes<double, 2> exponentialOfAny(Lanes<double, 2> x);

}  // namespace q6
