// Weighted sums of windows, for the kernels of mapWindows. Weights may lie at any address.
#pragma once

#include <cstdlib>

#include "volume/filters/windows.h"

namespace q6::volume {

// What decides how wide the sums of integer weights must be.
struct WeightTotals {
    int64_t sum = 0, magnitudes = 0, least = 0, most = 0;  // the range includes 0

    bool isWithin(int64_t low, int64_t high) const { return least >= low && most <= high; }
    bool fits32BitsWith(int64_t largestVoxel) const { return magnitudes <= INT32_MAX / largestVoxel; }
};

template <class Weight> WeightTotals totalsOf(const Weight* weights, int64_t count) {
    WeightTotals totals;
    for (int64_t i = 0; i < count; ++i) {
        const int64_t weight = load(weights + i);
        totals.sum += weight;
        totals.magnitudes += std::abs(weight);
        totals.least = std::min(totals.least, weight);
        totals.most = std::max(totals.most, weight);
    }
    return totals;
}

// The cells from `first` to before `end`, each times weight(i), added in this order and in the precision of Real.
template <class Real, class Cell, class Weight>
KRO_INLINE auto sumInOrder(Cell cell, int64_t first, int64_t end, Weight weight) {
    Lanes<Real, laneCount<Cell>> sums = Real(0);
    for (int64_t i = first; i < end; ++i) sums = sums + Real(weight(i)) * widen<Real>(cell(i));
    return sums;
}

// For more cells than one sum of floats can take.
template <class Cell, class Weight> KRO_INLINE auto sumInParts(Cell cell, int64_t count, Weight weight) {
    constexpr int64_t cellsInPart = 64;
    Lanes<double, laneCount<Cell>> sums = 0.0;
    for (int64_t i = 0; i < count; i += cellsInPart)
        sums = sums + widen<double>(sumInOrder<float>(cell, i, std::min(i + cellsInPart, count), weight));
    return toFloat(sums);
}

// add(a, b, pair) for every two cells from `first` to before `end`, with the bits of their two weights. An odd cell is
// paired with a weight of 0.
template <class Cell, class Add>
KRO_INLINE void forEachPair(Cell cell, const int16_t* weights, int64_t first, int64_t end, Add add) {
    int64_t i = first;
    for (; i + 1 < end; i += 2) add(cell(i), cell(i + 1), load((const int32_t*)(weights + i)));
    if (i < end) add(cell(i), cell(i), uint16_t(load(weights + i)));
}

// Exact sums of bytes or of int16_t, which must fit in 32 bits.
template <class Cell> KRO_INLINE auto sumIn32Bits(Cell cell, const int16_t* weights, int64_t count) {
    constexpr int N = laneCount<Cell>;
    Lanes<int32_t, N> sums = 0;
    forEachPair(cell, weights, 0, count, [&](auto a, auto b, int32_t pair) KRO_INLINE_LAMBDA {
        sums = sums + multiplyAddPairs(widen<int16_t>(interleave(a, b)), bitsAs<int16_t>(Lanes<int32_t, N>(pair)));
    });
    return sums;
}

// Whether the weights read the same from both ends, as those of smoothing kernels do.
inline bool isSymmetric(const int16_t* weights, int64_t count) {
    for (int64_t i = 0; i < count / 2; ++i)
        if (load(weights + i) != load(weights + count - 1 - i)) return false;
    return true;
}

// sumIn32Bits for bytes under symmetric weights: opposite cells are added first, which halves the products.
template <class Cell> KRO_INLINE auto sumFolded(Cell cell, const int16_t* weights, int64_t count) {
    const auto withOpposite = [&](int64_t i) KRO_INLINE_LAMBDA {
        const int64_t opposite = count - 1 - i;
        if (i == opposite) return widen<int16_t>(cell(i));
        return multiplyAddPairs(interleave(cell(i), cell(opposite)), Lanes<int8_t, 2 * laneCount<Cell>>(1));
    };
    return sumIn32Bits(withOpposite, weights, (count + 1) / 2);
}

// Bytes with small weights are summed twice as fast, in runs of cells whose possible sums lie within 16 bits of the
// lowest.
struct ShortRuns {
    int64_t cells = 0;  // in a run; 0 where the weights are too large
    int32_t lowestSum = 0;

    ShortRuns(WeightTotals totals, int64_t count) {
        constexpr int64_t mostMagnitudes = UINT16_MAX / 255;
        if (!totals.isWithin(-64, 64)) return;  // a pair of products would saturate
        const bool isOneRun = totals.magnitudes <= mostMagnitudes;
        cells = isOneRun ? count : mostMagnitudes / (totals.most - totals.least) / 2 * 2;
        lowestSum = int32_t(255 * (isOneRun ? (totals.sum - totals.magnitudes) / 2 : totals.least * cells));
    }
};

template <class Cell> KRO_INLINE auto sumInShortRuns(Cell cell, const int16_t* weights, int64_t count, ShortRuns runs) {
    constexpr int N = laneCount<Cell>;
    const auto lowBytes = bitsAs<uint8_t>(Lanes<uint16_t, N>(0x0200));  // where those of a pair of weights lie
    const auto sumOfRun = [&](int64_t first) KRO_INLINE_LAMBDA {
        Lanes<int16_t, N> aboveLowest = int16_t(-runs.lowestSum);
        const auto add = [&](auto a, auto b, int32_t pair) KRO_INLINE_LAMBDA {
            const auto table = asLanes<uint8_t>(loadLow<4>(&pair));
            aboveLowest = aboveLowest + multiplyAddPairs(interleave(a, b), bitsAs<int8_t>(tableAt(table, lowBytes)));
        };
        forEachPair(cell, weights, first, std::min(first + runs.cells, count), add);
        return widen<int32_t>(bitsAs<uint16_t>(aboveLowest)) + runs.lowestSum;
    };
    auto sums = sumOfRun(0);
    for (int64_t first = runs.cells; first < count; first += runs.cells) sums = sums + sumOfRun(first);
    return sums;
}

}  // namespace q6::volume
