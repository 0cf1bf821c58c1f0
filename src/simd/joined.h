// Neighbours without loading them again: lanes out of the middle of two others that follow each other in a row.
//
//     const auto oneToTheRight = fromJoined<1, 8>(these, next);
#pragma once

#include "simd/lanes.h"

namespace q6 {

// `count` elements, from the place `first` on, of a followed by b.
template <int first, int count, class T, int A, int B>
KRO_INLINE Lanes<T, count> fromJoined(Lanes<T, A> a, Lanes<T, B> b) {
    static_assert(first >= 0 && first + count <= A + B);
    constexpr int perRegister = Lanes<T, A>::perRegister, registersOfA = Lanes<T, A>::registers;
    constexpr int whole = first / perRegister, bytes = first % perRegister * int(sizeof(T));
    const auto joined = [&](int i) KRO_INLINE_LAMBDA {
        return (__m128i)(i < registersOfA ? a.r[i] : b.r[i - registersOfA]);
    };
    return eachRegister<Lanes<T, count>>([&](int i) KRO_INLINE_LAMBDA {
        if constexpr (bytes == 0) return joined(whole + i);
        else return _mm_alignr_epi8(joined(whole + i + 1), joined(whole + i), bytes);
    });
}

// All of a, then all of b.
template <class T, int A, int B> KRO_INLINE Lanes<T, A + B> concatenated(Lanes<T, A> a, Lanes<T, B> b) {
    return fromJoined<0, A + B>(a, b);
}

// The first `count` elements, in whole registers.
template <int count, class T, int N> KRO_INLINE Lanes<T, count> firstLanes(Lanes<T, N> a) {
    static_assert(count <= N);
    return eachRegister<Lanes<T, count>>([&](int i) KRO_INLINE_LAMBDA { return a.r[i]; });
}

// N elements that repeat one register.
template <int N, class T> KRO_INLINE Lanes<T, N> repeatedRegister(Lanes<T, int(16 / sizeof(T))> a) {
    return eachRegister<Lanes<T, N>>([&](int) KRO_INLINE_LAMBDA { return a.r[0]; });
}

}  // namespace q6
