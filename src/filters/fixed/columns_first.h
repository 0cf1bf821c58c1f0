// A stencil whose terms are made down the columns. It needs no memory: the terms that the next step along the row
// needs again stay in registers. Source and destination must not overlap.
//
//     const Kernel<uint8_t, int16_t> sobel = columnsFirst<Product<Smoothing<3>, Falling<3>>, C1>;
#pragma once

#include <bit>

#include "filters/fixed/stencil.h"
#include "simd/joined.h"

namespace q6::fixed {

// Elements in a step: two registers of wide ones.
template <class T> inline constexpr int stepLength = 32 / sizeof(Wide<T>);

// Takes as many whole steps as there are in `length` elements of a row, at least one.
template <class Stencil, Layout layout, class From, class To>
KRO_INLINE void wholeSteps(const From* from, int64_t sourceStep, To* to, int64_t length) {
    constexpr int N = stepLength<From>, side = Stencil::side, terms = termCount<Stencil>;
    constexpr int reach = side / 2 * layout.channels;
    // Terms are carried in whole registers, in whose first lanes there is nothing.
    constexpr int kept = roundedUp(2 * reach, N / 2), spare = kept - 2 * reach;

    const auto leftmost = Stencil::terms(tapsAround<side, kept>(from - reach, sourceStep));
    auto before = arrayOf<terms>([&](int k) KRO_INLINE_LAMBDA { return movedUp<spare>(leftmost[k]); });
    for (int64_t x = 0; x + N <= length; x += N) {
        const auto fresh = Stencil::terms(tapsAround<side, N>(from + x + reach, sourceStep));
        const auto term = [&](int k, auto i) KRO_INLINE_LAMBDA {
            return fromJoined<spare + i() * layout.channels, N>(before[k], fresh[k]);
        };
        storeResults<layout, N>(to + x, resultOf<Stencil>(term));
        before = arrayOf<terms>([&](int k) KRO_INLINE_LAMBDA { return fromJoined<N, kept>(before[k], fresh[k]); });
    }
}

// Fewer elements than a step has.
template <class Stencil, Layout layout, int count, class From, class To>
KRO_INLINE void shortStep(const From* from, int64_t sourceStep, To* to) {
    constexpr int side = Stencil::side;
    const auto columns = arrayOf<side>([&](int i) KRO_INLINE_LAMBDA {
        const From* const column = from + (i - side / 2) * layout.channels;
        return Stencil::terms(tapsAround<side, stepLength<From>, count>(column, sourceStep));
    });
    storeResults<layout, count>(to, resultOf<Stencil>([&](int k, int i) KRO_INLINE_LAMBDA { return columns[i][k]; }));
}

// Rows of fewer than twice `pixels`: a short step of a power of two at either end.
template <class Stencil, Layout layout, int pixels, class From, class To> void narrowRows(const Block<From, To> block) {
    constexpr int count = pixels * layout.channels;
    if constexpr (pixels > 1) {
        if (block.length < count) return narrowRows<Stencil, layout, pixels / 2>(block);
    }
    const int64_t last = block.length - count;
    // One step or two, as a loop so that the step is compiled once.
    for (int64_t y = 0; y < block.height; ++y)
        for (int64_t x = 0;; x = last) {
            shortStep<Stencil, layout, count>(block.source.at(x, y), block.source.step, block.destination.at(x, y));
            if (x == last) break;
        }
}

// The last step of a row overlaps the one before, so a result must not depend on its lane.
template <class Stencil, Layout layout, class From, class To> void columnsFirst(const Block<From, To>& block) {
    constexpr int N = stepLength<From>, mostInShortStep = std::bit_floor(unsigned(N - 1) / layout.channels);
    const auto [source, destination, length, height, work, rowsBefore] = block;
    if (length < N) return narrowRows<Stencil, layout, mostInShortStep>(block);
    // From the row's start, and where that leaves a rest once more for its last N elements.
    for (int64_t y = 0; y < height; ++y)
        for (int64_t x = 0;; x = length - N) {
            wholeSteps<Stencil, layout>(source.at(x, y), source.step, destination.at(x, y), length - x);
            if ((length - x) % N == 0) break;
        }
}

}  // namespace q6::fixed
