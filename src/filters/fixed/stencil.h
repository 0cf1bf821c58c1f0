// A stencil is a fixed mask in two stages: some terms are made of the neighbours in one direction, and the result is
// made of the terms of the neighbours in the other direction.
//
//     struct Outline {
//         static constexpr int side = 3;
//         template <class V> static auto terms(const Taps<V, 3>& t) { return std::array{t[0] + t[1] + t[2], t[1]}; }
//         template <class V> static V result(const Taps<V, 3>& sums, const Taps<V, 3>& centres) {
//             return centres[1] * 9 - (sums[0] + sums[1] + sums[2]);
//         }
//     };
//
// columnsFirst and rowsFirst walk a stencil over a piece of an image and make every term once. Neighbours that it does
// not mention cost nothing.
#pragma once

#include <utility>

#include "filters/fixed/factors.h"
#include "kernels/row/map.h"
#include "simd/array_of.h"
#include "simd/few.h"

namespace q6::fixed {

constexpr int sideOf(MaskSize square) { return square == Mask3x3 ? 3 : 5; }

// What a kernel filters: pixels whose surroundings can be read.
template <class From, class To = From> struct Block {
    Rows<const From> source;
    Rows<To> destination;
    int64_t length, height;  // of the rows in elements, and their number
    void* work;              // the kernel's own, at a multiple of 32
    int64_t rowsBefore = 0;  // in the blocks above, whose column sums go on here: then the row above can be read too
};
template <class From, class To = From> using Kernel = void (*)(const Block<From, To>&);

// The type that stencils compute in. It holds every sum of integers exactly.
template <class T>
using Wide =
    std::conditional_t<std::is_same_v<T, uint8_t>, int16_t, std::conditional_t<std::is_integral_v<T>, int32_t, float>>;

// The stencil of a mask that is the product of two factors.
template <class First, class Second> struct Product {
    static constexpr int side = First::side;
    template <class V> KRO_INLINE static auto terms(const Taps<V, side>& t) { return std::array{First::of(t)}; }
    template <class V> KRO_INLINE static V result(const Taps<V, side>& t) { return Second::of(t); }
};

template <class Stencil, class V> using TermsOf = decltype(Stencil::terms(Taps<V, Stencil::side>()));
template <class Stencil> inline constexpr int termCount = std::tuple_size_v<TermsOf<Stencil, Lanes<float, 4>>>;

// The stencil's result, where term(k, i) is the kth term of the ith neighbour.
template <class Stencil, class Term> KRO_INLINE auto resultOf(Term term) {
    const auto neighbours = [&](auto k) KRO_INLINE_LAMBDA {
        return arrayOf<Stencil::side>([&](auto i) KRO_INLINE_LAMBDA { return term(k, i); });
    };
    return [&]<int... k>(std::integer_sequence<int, k...>) KRO_INLINE_LAMBDA {
        return Stencil::result(neighbours(Constant<k>())...);
    }
    (std::make_integer_sequence<int, termCount<Stencil>>());
}

// The taps around `centre`, `distance` bytes apart: `count` elements of each in N lanes, then zeros.
template <int side, int N, int count = N, class T> KRO_INLINE auto tapsAround(const T* centre, int64_t distance) {
    return arrayOf<side>([&](int i) KRO_INLINE_LAMBDA {
        return loadWidened<Wide<T>, N, count>(rowBelow(centre, (i - side / 2) * distance));
    });
}

// Stores the first `count` results, integers saturated. AC4 stores its alpha back as it was.
template <Layout layout, int count, class T, class W, int N> KRO_INLINE void storeResults(T* to, Lanes<W, N> results) {
    if constexpr (std::is_floating_point_v<T> && std::is_integral_v<W>) {
        storeResults<layout, count>(to, toFloat(results));
    } else if constexpr (N * sizeof(T) < 16) {
        static_assert(!layout.keepsAlpha());
        storeNarrowed<count>(to, results);
    } else {
        Lanes<T, N> elements = saturate<T>(results);
        if constexpr (layout.keepsAlpha())
            elements = select(alphaLanes<T, N>(), loadWidened<T, N, count>(to), elements);
        if constexpr (count == N) elements.store(to);
        else storeLow<count * sizeof(T)>(to, (__m128i)elements.r[0]);
    }
}

}  // namespace q6::fixed
