// Pixels of one or three floats in lanes: every other one, and two rows of them by turns.
#pragma once

#include <algorithm>

#include "simd/array_of.h"
#include "simd/reorder.h"

namespace q6::wavelets {

// Four neighbours, from the place `first` on, which may be negative. Lanes for places outside the row hold anything.
template <int first, int N> KRO_INLINE Lanes<float, 4> neighbours(Lanes<float, N> row) {
    constexpr int low = (first + 4) / 4 - 1, bytes = (first + 4) % 4 * 4;
    const auto at = [&](int i) KRO_INLINE_LAMBDA {
        return (__m128i)row.r[std::clamp(i, 0, row.registers - 1)];
    };
    return asLanes<float>(bytes == 0 ? at(low) : _mm_alignr_epi8(at(low + 1), at(low), bytes));
}

// The even pixels, or with the parity 1 the odd ones.
template <int channels, int parity, int N> KRO_INLINE Lanes<float, N / 2> everyOtherPixel(Lanes<float, N> row) {
    if constexpr (channels == 1) {
        return parity ? oddElements(row) : evenElements(row);
    } else {
        static_assert(channels == 3);
        // A register holds the end of one pixel and the beginning of the next, which stands a pixel further on.
        const auto registers = arrayOf<N / 8>([&](auto i) KRO_INLINE_LAMBDA {
            constexpr int place = 4 * i, from = place + (place / 3 + parity) * 3;
            return firstOf<3 - place % 3>(neighbours<from>(row), neighbours<from + 3>(row));
        });
        return eachRegister<Lanes<float, N / 2>>([&](int i) KRO_INLINE_LAMBDA { return registers[i].r[0]; });
    }
}

template <int channels, int N> KRO_INLINE Lanes<float, 2 * N> pixelsByTurns(Lanes<float, N> even, Lanes<float, N> odd) {
    if constexpr (channels == 1) {
        return interleave(even, odd);
    } else {
        static_assert(channels == 3);
        const auto registers = arrayOf<N / 2>([&](auto i) KRO_INLINE_LAMBDA {
            constexpr int pixel = 4 * i / 3, begun = 4 * i % 3, rest = 3 - begun;
            const auto &these = pixel % 2 ? odd : even, &others = pixel % 2 ? even : odd;
            return firstOf<rest>(neighbours<pixel / 2 * 3 + begun>(these),
                                 neighbours<(pixel + 1) / 2 * 3 - rest>(others));
        });
        return eachRegister<Lanes<float, 2 * N>>([&](int i) KRO_INLINE_LAMBDA { return registers[i].r[0]; });
    }
}

}  // namespace q6::wavelets
