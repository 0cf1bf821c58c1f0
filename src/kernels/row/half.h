// Half-precision floats (a sign, 5 bits of exponent, 10 of fraction), held as 16-bit integers.
#pragma once

#include "simd/lanes.h"

namespace q6 {

// Exact. The half's bits are moved into the float's fields; a product then moves the exponent to the float's bias.
template <int N> KRO_INLINE Lanes<float, N> fromHalf(Lanes<uint16_t, N> half) {
    const auto magnitude = widen<int32_t>(half & uint16_t(0x7FFF)) << 13;
    const auto unbounded = bitsAs<int32_t>(magnitude >= 0x0F800000) & 0x7F800000;     // infinity and NaN
    const auto sign = widen<int32_t>(half & uint16_t(0x8000)) << 16;
    return bitsAs<float>(magnitude | unbounded | sign) * 0x1p112f;
}

// The nearest half, ties to even, or the next one toward zero. What is too large becomes infinity, or toward zero the
// largest half. Integers up to 16 bits go through floats.
template <bool towardZero, int N> KRO_INLINE Lanes<uint16_t, N> toHalf(Lanes<float, N> a) {
    using Floats = Lanes<float, N>;
    const auto magnitude = absolute(a);
    const auto sign = bitsAs<uint32_t>(a) >> 31 << 15;
    Floats limit(0x1p16f);                                                  // infinity, once its exponent is moved
    if constexpr (towardZero) limit = select(magnitude < std::numeric_limits<float>::infinity(), Floats(0x1.fffffep15f), limit);
    auto bits = bitsAs<uint32_t>(minimum(limit, magnitude) * 0x1p-112f);    // NaN stays NaN
    if constexpr (!towardZero) bits = minimum((bits + 0xFFFu + ((bits >> 13) & 1u)) >> 13, Lanes<uint32_t, N>(0x7FFFu));
    else bits = (bits >> 13) & 0x7FFFu;
    return saturate<uint16_t>(bitsAs<int32_t>(bits | sign));
}

}  // namespace q6
