// Sums over float images in double precision, for HintAccurate. Every function has its own order of additions, which
// callers see in the last bits.
#pragma once

#include <algorithm>

#include "frame/alignment.h"
#include "simd/few.h"
#include "simd/joined.h"
#include "statistics/norms/single_precision.h"

namespace q6::norms {

// What `count` elements add to a sum; an odd count is filled up with a zero. L1 still subtracts in single precision.
template <Norm norm, int count, class... Float> KRO_INLINE auto accurateTerms(const Float*... from) {
    constexpr int N = roundedUp(count, 2);
    if constexpr (norm == L2) {
        return termsOf<L2>(measured(loadWidened<double, N, count>(from)...));
    } else {
        const auto terms = widen<double>(termsOf<L1>(measured(loadWidened<float, roundedUp(N, 4), count>(from)...)));
        return firstLanes<N>(terms);
    }
}

// Adds pixels to the sums of their channels, one after the other.
template <Norm norm, int channels, class... Float>
KRO_INLINE void addSingly(double* sums, int64_t pixels, const Float*... from) {
    for (int64_t x = 0; x < pixels; ++x) {
        const auto terms = accurateTerms<norm, channels>(from + x * channels...);
        for (int c = 0; c < channels; ++c) sums[c] += terms.get(c);
    }
}

// Lanes for 2 or 4 pixels take `pixels`, a multiple of that, by turns.
template <Norm norm, int channels, int N, class... Float>
KRO_INLINE void addByTurns(Lanes<double, N>& lanes, int64_t pixels, const Float*... from) {
#pragma GCC unroll 2
    for (int64_t i = 0; i < pixels * channels; i += N) lanes = lanes + accurateTerms<norm, N>(from + i...);
}
template <int channels, int N> KRO_INLINE double sumOfChannel(Lanes<double, N> lanes, int c) {
    const auto pixel = [&](int x) KRO_INLINE_LAMBDA {
        return lanes.get(x * channels + c);
    };
    if constexpr (N == 2 * channels) return pixel(0) + pixel(1);
    else return (pixel(0) + pixel(2)) + (pixel(1) + pixel(3));
}

// The first pixels of the pairs continue `sums`, the second ones have sums of their own. These are joined, and an odd
// pixel follows.
template <Norm norm, int channels, class... Float>
KRO_INLINE void addInPairs(double* sums, int64_t pixels, const Float*... from) {
    const int64_t paired = pixels - pixels % 2;
    if (paired > 0) {
        Lanes<double, 2 * channels> lanes(0.0);
        for (int c = 0; c < channels; ++c) lanes.set(c, sums[c]);
        addByTurns<norm, channels>(lanes, paired, from...);
        for (int c = 0; c < channels; ++c) sums[c] = sumOfChannel<channels>(lanes, c);
    }
    addSingly<norm, channels>(sums, pixels - paired, from + paired * channels...);
}

// ---- Norms, and norms of differences

// Lanes for `turns` pixels live on from row to row and take as much of it as fills blocks of `block` pixels. The rest
// has sums of its own.
struct Order {
    int block, turns;
    bool restInPairs;
};

template <Norm norm, int channels, Order order, class... Float>
Measures sumInOrder(Size2DL size, Rows<const Float>... rows) {
    const int64_t rest = size.width % order.block, blocks = size.width - rest;
    Lanes<double, order.turns * channels> lanes(0.0);
    Measures sums = {};
    for (int64_t y = 0; y < size.height; ++y) {
        addByTurns<norm, channels>(lanes, blocks, rows.row(y)...);
        if constexpr (order.restInPairs)
            addInPairs<norm, channels>(sums.data(), rest, rows.at(blocks * channels, y)...);
        else addSingly<norm, channels>(sums.data(), rest, rows.at(blocks * channels, y)...);
    }
#pragma GCC unroll 4
    for (int c = 0; c < channels; ++c) sums[c] += sumOfChannel<channels>(lanes, c);
    return sums;
}

// One channel: a sum of the even and one of the odd columns, each spread over four lanes for the length of a row.
template <Norm norm, class... Float> double sumEvenAndOdd(Size2DL size, Rows<const Float>... rows) {
    const int64_t blocks = size.width - size.width % 8, pairs = size.width % 8 / 2;
    Lanes<double, 2> sums(0.0);
    for (int64_t y = 0; y < size.height; ++y) {
        Lanes<double, 8> lanes(0.0);
        lanes.r[0] = sums.r[0];
        addByTurns<norm, 1>(lanes, blocks, rows.row(y)...);
        sums = foldLanes<2>(foldLanes<4>(lanes));
        addByTurns<norm, 1>(sums, 2 * pairs, rows.at(blocks, y)...);
        if (size.width % 2) sums = sums + accurateTerms<norm, 1>(rows.at(size.width - 1, y)...);
    }
    return sums.get(1) + sums.get(0);
}

template <Norm norm, int channels, class... Float>
[[gnu::noinline]] Measures measureInDouble(Size2DL size, Rows<const Float>... rows) {
    constexpr bool ofDifference = sizeof...(rows) == 2;
    constexpr Order ofSquaredDifferences = channels == 1 ? Order{8, 4, true} : Order{4, 4, false};
    if constexpr (norm == L2 && ofDifference) return sumInOrder<norm, channels, ofSquaredDifferences>(size, rows...);
    else if constexpr (channels == 1) return {sumEvenAndOdd<norm>(size, rows...)};
    else if constexpr (norm == L1 && channels == 3 && !ofDifference)
        return sumInOrder<norm, channels, Order{8, 2, true}>(size, rows...);
    else return sumInOrder<norm, channels, Order{2, 2, false}>(size, rows...);
}

// ---- Relative norms of one channel

inline int64_t pixelsBeforeBoundary(const float* row, int64_t width) {
    return canAlign(row) ? std::min<int64_t>(floatsBeforeBoundary(row), width) : width;
}

// L1 adds in groups of four from where the second image meets a 16-byte boundary, L2 in pairs. Every addition waits for
// the one before, so the two sums go side by side.
template <Norm norm> Fraction measureRelativeInDouble(Size2DL size, Rows<const float> src1, Rows<const float> src2) {
    constexpr int group = norm == L1 ? 4 : 2;
    double difference = 0, second = 0;
    for (int64_t y = 0; y < size.height; ++y) {
        const float *const a = src1.row(y), *const b = src2.row(y);
        const auto addBothSingly = [&](int64_t from, int64_t to) KRO_INLINE_LAMBDA {
            addSingly<norm, 1>(&difference, to - from, a + from, b + from);
            addSingly<norm, 1>(&second, to - from, b + from);
        };
        const int64_t head = norm == L1 ? pixelsBeforeBoundary(b, size.width) : 0;
        const int64_t tail = size.width - (size.width - head) % group;
        addBothSingly(0, head);
        Lanes<double, group> differences(0.0), seconds(0.0);
        differences.set(0, difference);
        seconds.set(0, second);
        for (int64_t x = head; x < tail; x += group) {
            differences = differences + accurateTerms<norm, group>(a + x, b + x);
            seconds = seconds + accurateTerms<norm, group>(b + x);
        }
        difference = sumOfChannel<1>(differences, 0);
        second = sumOfChannel<1>(seconds, 0);
        addBothSingly(tail, size.width);
    }
    return {{difference}, {second}};
}

}  // namespace q6::norms
