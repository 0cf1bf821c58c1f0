// mapImage for functions that promise never to write the alpha channel of AC4, so that another thread may do so
// meanwhile. It takes two stores a pixel, where mapImage stores whole registers with the alpha that it found.
#pragma once

#include <bit>

#include "kernels/map_image.h"

namespace q6 {

// Writes three channels of pixel k, in two pieces. Small pixels leave their register whole, which takes fewer shuffles.
template <class T, int N> KRO_INLINE void storeColours(T* to, Lanes<T, N> pixels, int k) {
    using Two = typename IntegersOf<2 * sizeof(T)>::Unsigned;
    if constexpr (sizeof(T) == 4) {
        store((Two*)to, bitsAs<Two>(pixels).get(2 * k));
        store(to + 2, pixels.get(4 * k + 2));
    } else {
        const auto pixel = bitsAs<typename IntegersOf<4 * sizeof(T)>::Unsigned>(pixels).get(k);
        store((Two*)to, Two(pixel));
        store(to + 2, T(pixel >> (16 * sizeof(T))));
    }
}

namespace map {

template <int N, class T> struct ColourDestination {
    T* row;
    KRO_INLINE static void copyColours(T* to, const T* from) { __builtin_memcpy(to, from, 3 * sizeof(T)); }
    KRO_INLINE void put(int64_t i, Lanes<T, N> lanes) const {
#pragma GCC unroll 4
        for (int k = 0; k < N / 4; ++k) storeColours(row + i + 4 * k, lanes, k);
    }
    KRO_INLINE void putEnds(int64_t length, Lanes<T, N> lanes) const {
        if (N == 4) return;  // no row is shorter than a pixel
        T ends[N];           // the row's first and last `count` elements
        lanes.store(ends);
        const int64_t count = int64_t(std::bit_floor(uint64_t(length)));
        for (int64_t k = 0; k < count && k < N / 2; k += 4) {
            copyColours(row + k, ends + k);
            copyColours(row + length - count + k, ends + count + k);
        }
    }
};

}  // namespace map

// Floats in which 0 stands for the alpha of AC4, so that computing with it raises no exception.
template <Layout layout, class T, int N> KRO_INLINE Lanes<T, N> withoutAlpha(Lanes<T, N> a) {
    if constexpr (layout.keepsAlpha() && std::is_floating_point_v<T>)
        return keptInRegisters(a & bitsAs<T>(~alphaLanes<T, N>()));
    else return a;
}

template <int N, Layout layout, class Kernel, class T, class... From>
KRO_INLINE void mapColours(Kernel kernel, Size2DL size, Rows<T> dst, const From&... from) {
    if constexpr (layout.keepsAlpha()) {
        if (map::areGapless(4 * size.width, dst, from...)) size = {size.width * size.height, 1};
        for (int64_t y = 0; y < size.height; ++y)
            map::run<N>(kernel, 4 * size.width, map::ColourDestination<N, T>{dst.row(y)},
                        map::source<N>(map::rowOf(from, y))...);
    } else {
        mapImage<N, layout>(kernel, size, dst, from...);
    }
}

}  // namespace q6
