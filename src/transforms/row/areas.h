// An Fft of 8n points in pieces that do not depend on each other, so that threads can share it.
//
//     transformFourAreas(direction, ofN, Interleaved{src}, areas, areas);
//     transformFourAreas(direction, ofN, Interleaved{src + 8}, areas + 8 * n, areas + 8 * n);
//     joinAreas(direction, areas, Interleaved{dst}, n, n, of8N.lastTwiddles());
//
// That gives the bits of the whole Fft. Sources and sinks may be Interleaved or Planes; nothing is scaled.
#pragma once

#include "transforms/row/fft.h"

namespace q6::transforms {

// Area l of `areas`, in Groups, becomes the transform of the values l, l + 8, l + 16 ..., for l from 0 to 3. `work`
// holds four areas too, and may be `areas` unless that is the source.
template <class Source>
void transformFourAreas(Direction direction, const Fft& fft, Source from, float* areas, float* work) {
    struct OnePerArea {
        int64_t place, length;
        int64_t next() { return std::exchange(place, place + length); }
    };
    const int64_t n = fft.length();
    const auto forward = [&](auto source, auto sinkAt) {
        for (int64_t j = 0; j < n / 4; ++j) {
            OnePerArea places = {2 * int64_t(fft.bitRevTable[j]), n};
            firstButterflies(Radix<4>(), source, Groups{work}, 8 * j, 2 * n, 4, places);
        }
        for (int area = 0; area < 4; ++area) fft.finish(sinkAt(areas + 2 * n * area), work + 2 * n * area);
    };
    if (direction == Direction::forward) forward(from, [](float* area) { return Groups{area}; });
    else forward(Swapped{from}, [](float* area) { return Swapped{Groups{area}}; });
}

// The last pass, over eight areas that are n values apart, for the first `count` values of each; four divides that.
// Other ranges begin with the areas, the sink and the twiddles moved on.
template <class Sink>
void joinAreas(Direction direction, const float* areas, Sink to, int64_t n, int64_t count, const float* twiddles) {
    struct InNaturalOrder : BinaryRadix<8> {
        static int rowOf(int j) { return j; }
    };
    const auto forward = [&](auto source, auto sink) {
        for (int64_t k = 0; k < count; k += 4)
            butterflies(InNaturalOrder(), source, sink, k, n, 4, twiddlesAt(twiddles + twiddleFloats(8, k), 4));
    };
    if (direction == Direction::forward) forward(Groups{areas}, to);
    else forward(Swapped{Groups{areas}}, Swapped{to});
}

// Joins neighbouring transforms of `span` values, a multiple of four, two by two until one of `length` is left.
// `roots` are the first length / 4 roots of that length.
inline void joinByTwos(Direction direction, float* values, int64_t length, int64_t span, const Root* roots) {
    const auto rootAt = [&](int64_t k) {
        return k < length / 4 ? roots[k] : Root{roots[k - length / 4].im, -roots[k - length / 4].re};
    };
    const auto forward = [&](auto row) {
        for (; span < length; span *= 2)
            for (int64_t k = 0; k < span; k += 4) {
                float twiddles[8];
                writeTwiddles(twiddles, 2, 4, [&](int, int64_t i) { return rootAt((k + i) * (length / span / 2)); });
                for (int64_t at = k; at < length; at += 2 * span)
                    butterflies(Radix<2>(), row, row, at, span, 4, twiddlesAt(twiddles, 4));
            }
    };
    if (direction == Direction::forward) forward(Interleaved{values});
    else forward(Swapped{Interleaved{values}});
}

}  // namespace q6::transforms
