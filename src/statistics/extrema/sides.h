// The best values, at one end of an order, of lanes that kept the best that they were given.
#pragma once

#include <array>

#include "kernels/row/fold.h"
#include "simd/sides.h"

namespace q6::statistics {

template <class Side, int count, class T, int N> KRO_INLINE Lanes<T, count> bestLanes(Lanes<T, N> lanes) {
    return foldLanes<count>(lanes, [](auto a, auto b) KRO_INLINE_LAMBDA { return Side::keep(a, b); });
}

// The best integer of every channel, from lanes that hold the channels by turns. The last `count` lanes are still open.
template <class Side, int channels, int count, class T, int N>
KRO_INLINE std::array<T, channels> bestOfLast(Lanes<T, N> lanes) {
    if constexpr (count > channels) {
        return bestOfLast<Side, channels, count / 2>(Side::keep(lanes, movedUp<count / 2>(lanes)));
    } else {
        std::array<T, channels> best;
#pragma GCC unroll 4
        for (int c = 0; c < channels; ++c) best[c] = lanes.get(N - channels + c);
        return best;
    }
}

// The fewest elements that fill registers with whole pixels.
template <class T, int channels> inline constexpr int wholePixels = (channels == 3 ? 48 : 16) / sizeof(T);

template <class Side, int channels, class T, int N>
KRO_INLINE std::array<T, channels> bestByChannel(Lanes<T, N> lanes) {
    constexpr int count = wholePixels<T, channels>;
    return bestOfLast<Side, channels, count>(bestLanes<Side, count>(lanes));
}

// Covers a row of at least `period` elements with calls of take(count, first), where count is a constant: two or four
// periods at once, then what is left. The last one sees some elements again.
template <int period, int atOnce, class Take> KRO_INLINE void coverRow(int64_t length, Take take) {
    constexpr std::integral_constant<int, period> one;
    constexpr std::integral_constant<int, 2 * period> two;
    constexpr std::integral_constant<int, atOnce * period> most;
    int64_t i = 0;
    for (; i <= length - most; i += most) take(most, i);
    if (most > two && length - i > two) {
        take(two, i);
        i += two;
    }
    if (length - i > one) take(one, i);
    if (length > i) take(one, length - one);
}

}  // namespace q6::statistics
