// Lanes put together from single elements, which may lie anywhere.
//
//     const auto corners = lanesOf(left, right, left, right);
//     const auto looked = gathered<Lanes<float, 8>>([&](int i) { return table[places[i]]; });
#pragma once

#include <utility>

#include "simd/lanes.h"

namespace q6 {

// Element i is at(i). Elements of 4 and 8 bytes.
template <class Result, class At> KRO_INLINE Result gathered(At at) {
    using T = typename Result::Element;
    static_assert(sizeof(T) >= 4);
    return eachRegister<Result>([&](int r) KRO_INLINE_LAMBDA {
        const int i = r * Result::perRegister;
        if constexpr (std::is_same_v<T, float>) return _mm_setr_ps(at(i), at(i + 1), at(i + 2), at(i + 3));
        else if constexpr (std::is_same_v<T, double>) return _mm_setr_pd(at(i), at(i + 1));
        else if constexpr (sizeof(T) == 4) return _mm_setr_epi32(at(i), at(i + 1), at(i + 2), at(i + 3));
        else return _mm_set_epi64x(at(i + 1), at(i));
    });
}

// The same for one register of integers of up to 4 bytes, each inserted straight from where it lies.
template <class T, class At> KRO_INLINE auto inserted(At at) {
    static_assert(std::is_integral_v<T> && sizeof(T) <= 4);
    return [&]<int... i>(std::integer_sequence<int, i...>) KRO_INLINE_LAMBDA {
        __m128i all = _mm_cvtsi32_si128(int(at(0)));
        if constexpr (sizeof(T) == 1) ((all = _mm_insert_epi8(all, at(i + 1), i + 1)), ...);
        else if constexpr (sizeof(T) == 2) ((all = _mm_insert_epi16(all, short(at(i + 1)), i + 1)), ...);
        else ((all = _mm_insert_epi32(all, int(at(i + 1)), i + 1)), ...);
        return asLanes<T>(all);
    }
    (std::make_integer_sequence<int, 16 / sizeof(T) - 1>());
}

// The arguments in their order.
KRO_INLINE Lanes<double, 2> lanesOf(double a, double b) { return asLanes<double>(_mm_setr_pd(a, b)); }
KRO_INLINE Lanes<double, 4> lanesOf(Lanes<double, 2> low, Lanes<double, 2> high) {
    return eachRegister<Lanes<double, 4>>([=](int i) KRO_INLINE_LAMBDA { return i ? high.r[0] : low.r[0]; });
}
KRO_INLINE Lanes<double, 4> lanesOf(double a, double b, double c, double d) {
    return lanesOf(lanesOf(a, b), lanesOf(c, d));
}
KRO_INLINE Lanes<float, 4> lanesOf(float a, float b, float c, float d) {
    return asLanes<float>(_mm_setr_ps(a, b, c, d));
}
KRO_INLINE Lanes<int32_t, 4> lanesOf(int32_t a, int32_t b, int32_t c, int32_t d) {
    return asLanes<int32_t>(_mm_setr_epi32(a, b, c, d));
}

// 0 to 15: the places with which tableAt() leaves a table as it is.
KRO_INLINE Lanes<uint8_t, 16> ascendingBytes() {
    return asLanes<uint8_t>(_mm_setr_epi8(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15));
}

}  // namespace q6
