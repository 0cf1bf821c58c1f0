// How each method makes cells of positions. A rule fills in cells i to i + 3 of one axis, with indices that are limited
// to a range whatever the positions are, and gives a bit for each cell that is too near the edge for the kernel.
#pragma once

#include "geometry/warp/mixing.h"
#include "geometry/warp/point.h"
#include "geometry/warp/remap/row_sampler.h"

namespace q6::warp::remap {

template <class F>
KRO_INLINE Four<int32_t> storeIndex(Four<int32_t> index, IndexRange range, AxisCells<F>& cells, int i) {
    index = limited(index, range);
    index.store(cells.index + i);
    return index;
}

// ---- The weights of four taps; t counts from the second. keptInRegisters() stops the compiler from moving a sign into
// or out of a product, which would show when rounding is directed.

template <class F> using FourWeights = std::array<Four<F>, 4>;

// The cubic through four samples.
struct FactoredCubic {
    template <class F> KRO_INLINE static FourWeights<F> at(Four<F> t) {
        const Four<F> sixth = t * F(1.0 / 6), square = t * t, half = t * F(0.5);
        return {(F(0.5) - sixth) * square - keptInRegisters(t * F(1.0 / 3)), (half - F(1)) * (square - F(1)),
                t + half * (t - square), (square - F(1)) * sixth};
    }
};

// The same, but for the last bits.
struct CubicByPowers {
    KRO_INLINE static FourWeights<float> at(Four<float> t) {
        const Four<float> square = t * t, cube = t * square;
        const auto times = [](Four<float> power, float factor) KRO_INLINE_LAMBDA {
            return power * keptInRegisters(Four<float>(factor));
        };
        const auto polynomial = [&](float c3, float c2, float c1, float c0) KRO_INLINE_LAMBDA {
            return (times(cube, c3) + times(square, c2)) + (times(t, c1) + c0);
        };
        constexpr float third = 1.0 / 3, sixth = 1.0 / 6;
        return {polynomial(-sixth, 0.5, -third, 0), polynomial(0.5, -1, -0.5, 1), polynomial(-0.5, 0.5, 1, 0),
                polynomial(sixth, 0, -sixth, 0)};
    }
};

struct CatmullRom {
    template <class F> KRO_INLINE static FourWeights<F> at(Four<F> t) {
        const Four<F> half = t * F(0.5), outer = (t - F(1)) * half, threeSquares = (t * t) * F(3);
        return {-keptInRegisters((t - F(1)) * outer), (threeSquares - keptInRegisters(t * F(5))) * half + F(1),
                ((t * F(4) - threeSquares) + F(1)) * half, t * outer};
    }
};

// For kernels that have weights of their own.
struct Unweighted;

template <class Weights, class F> KRO_INLINE void storeWeights(Four<F> t, AxisCells<F>& cells, int i) {
    const FourWeights<F> weights = Weights::at(t);
#pragma GCC unroll 4
    for (int tap = 0; tap < 4; ++tap) weights[tap].store(cells.weights[tap] + i);
}

// ---- Rules

// At the edge the taps move inward together, and the fraction leaves 0 to 1.
struct PairInside {
    template <class F>
    KRO_INLINE static uint32_t locate(Four<F> position, IndexRange range, AxisCells<F>& cells, int i) {
        (position - realOf<F>(storeIndex(truncateToInt(position), range, cells, i))).store(cells.fraction + i);
        return 0;
    }
};
template <class Weights> struct FourInside {
    template <class F>
    KRO_INLINE static uint32_t locate(Four<F> position, IndexRange range, AxisCells<F>& cells, int i) {
        const Four<F> fromFirst = position - realOf<F>(storeIndex(truncateToInt(position), range, cells, i) - 1);
        if constexpr (std::is_same_v<Weights, Unweighted>) fromFirst.store(cells.fraction + i);
        else storeWeights<Weights>(fromFirst - F(1), cells, i);
        return 0;
    }
};

// The taps stay around the position, which counts as a whole number from just below it on.
template <class Weights> struct Centred {
    template <class F>
    KRO_INLINE static uint32_t locate(Four<F> position, IndexRange range, AxisCells<F>& cells, int i) {
        const Four<int32_t> index = truncateToInt(position + F(wholeTolerance));
        const Four<F> fraction = position - realOf<F>(index);
        if constexpr (std::is_same_v<Weights, Unweighted>) fraction.store(cells.fraction + i);
        else storeWeights<Weights>(fraction, cells, i);
        return signBits(storeIndex(index, range, cells, i) != index);
    }
};

// Calls visit(x, y, i) for the positions from i on. Maps are seldom in the nearest cache, so it asks for later ones.
template <class F, class Visit> KRO_INLINE void forFours(Positions<F> piece, Visit visit) {
    constexpr int aheadInMaps = 1024;
#pragma GCC unroll 2
    for (int i = 0; i < piece.count; i += 4) {
        __builtin_prefetch(rowBelow(piece.x + i, aheadInMaps));
        __builtin_prefetch(rowBelow(piece.y + i, aheadInMaps));
        visit(Four<F>::load(piece.x + i), Four<F>::load(piece.y + i), i);
    }
}

template <class Rule, class F>
PixelSet locateBy(const Positions<F>& piece, IndexRange columns, IndexRange rows, Cells<F>& cells) {
    PixelSet nearEdge = 0;
    forFours(piece, [&](Four<F> x, Four<F> y, int i) KRO_INLINE_LAMBDA {
        nearEdge |= PixelSet(Rule::locate(x, columns, cells.x, i) | Rule::locate(y, rows, cells.y, i)) << i;
    });
    return nearEdge;
}

template <bool halvesUp, CellRule rule, class F>
PixelSet locateNearest(const Positions<F>& piece, IndexRange columns, IndexRange rows, Cells<F>& cells) {
    // From here on positions are whole, and odd ones with a half would round to the next pixel.
    constexpr F allWhole = 1 / std::numeric_limits<F>::epsilon();
    const bool isVast = F(std::max(columns.highest, rows.highest)) > allWhole;
    const auto nearest = [=](Four<F> position, IndexRange range) KRO_INLINE_LAMBDA {
        const Four<F> half = F(0.5), added = isVast ? half & bitsAs<F>(position < allWhole) : half;
        return limited(halvesUp ? truncateToInt(position + added) : roundToInt(position), range);
    };
    forFours(piece, [&](Four<F> x, Four<F> y, int i) KRO_INLINE_LAMBDA {
        const Four<int32_t> column = nearest(x, columns), row = nearest(y, rows);
        if constexpr (rule == CellRule::WholeOffset) {
            (column * columns.stride + row * rows.stride).store(cells.x.index + i);
        } else {
            column.store(cells.x.index + i);
            row.store(cells.y.index + i);
        }
    });
    return 0;
}

}  // namespace q6::warp::remap
