// The one-dimensional factors of the derivative masks. A mask is one factor along the row times one down the column.
//
//     const V smoothed = Smoothing<3>::of(Taps<V, 3>{above, centre, below});
//
// V is Lanes that are wide enough for the result. Floats are added exactly as the parentheses say.
#pragma once

#include <array>

#include "simd/joined.h"
#include "simd/lanes.h"

namespace q6::fixed {

// Neighbours from left to right, or from top to bottom.
template <class V, int side> using Taps = std::array<V, side>;

template <class V> KRO_INLINE V twice(V value) { return value + value; }

// One multiplication. Where g++ sees an integer factor it makes several shifts and additions of it, which take longer.
template <int factor, class T, int N> KRO_INLINE Lanes<T, N> times(Lanes<T, N> value) {
    const auto hidden = keptInRegisters(Lanes<T, Lanes<T, N>::perRegister>(factor));
    return value * repeatedRegister<N>(hidden);
}

// 1 0 -1, or 1 2 0 -2 -1: positive where the values fall.
template <int length> struct Falling {
    static constexpr int side = length;
    template <class V> KRO_INLINE static V of(const Taps<V, side>& t) {
        if constexpr (side == 3) return t[0] - t[2];
        else return (t[0] - t[4]) + twice(t[1] - t[3]);
    }
};

// -1 0 1, or -1 -2 0 2 1: positive where the values rise.
template <int length> struct Rising {
    static constexpr int side = length;
    template <class V> KRO_INLINE static V of(const Taps<V, side>& t) {
        if constexpr (side == 3) return t[2] - t[0];
        else return (t[4] - t[0]) + twice(t[3] - t[1]);
    }
};

// 1 -2 1, or 1 0 -2 0 1.
template <int length> struct SecondDifference {
    static constexpr int side = length;
    template <class V> KRO_INLINE static V of(const Taps<V, side>& t) {
        return (t[0] + t[side - 1]) - twice(t[side / 2]);
    }
};

// Sobel's: 1 2 1, or 1 4 6 4 1.
template <int length> struct Smoothing {
    static constexpr int side = length;
    template <class V> KRO_INLINE static V of(const Taps<V, side>& t) {
        if constexpr (side == 3) return (t[0] + t[2]) + twice(t[1]);
        else return ((t[0] + t[4]) + times<6>(t[2])) + (t[1] + t[3]) * 4;
    }
};

// 3 10 3.
struct ScharrSmoothing {
    static constexpr int side = 3;
    template <class V> KRO_INLINE static V of(const Taps<V, side>& t) {
        return times<10>(t[1]) + times<3>(t[0] + t[2]);
    }
};

// All weights 1, as in Prewitt's masks.
template <int length> struct Sum {
    static constexpr int side = length;
    template <class V> KRO_INLINE static V of(const Taps<V, side>& t) {
        if constexpr (side == 3) return (t[0] + t[1]) + t[2];
        else return (((t[0] + t[1]) + t[2]) + t[3]) + t[4];
    }
};

}  // namespace q6::fixed
