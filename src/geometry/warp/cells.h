// From positions in the source to cells: the pixel that each position belongs to, and how far beyond it it lies.
//
// Positions come four at a time from a generator: anything with `FourPoints next()`. It is asked for whole fours, also
// at the end of a run; what it gives beyond the run is never used.
#pragma once

#include "geometry/warp/plane.h"
#include "simd/lanes.h"
#include "simd/ranges.h"

namespace q6::warp {

struct FourPoints {
    Lanes<double, 4> x, y;
};

inline constexpr int cellsAtOnce = 64;

// One coordinate of some positions. F is the type that their pixels are mixed in.
template <class F> struct alignas(16) AxisCells {
    int32_t index[cellsAtOnce];
    F fraction[cellsAtOnce];
    F weights[4][cellsAtOnce];  // of the cubic's taps, from index - 1 to index + 2
};

// Samplers take four cells at a time, so copies of the last one fill up its four.
template <class F> struct Cells {
    AxisCells<F> x, y;
    int count;
};

enum class CellRule {
    // The index is truncated and limited to a range; the fraction counts from it, so it can leave 0 to 1.
    Whole,            // without fractions
    WholeOffset,      // the same, with both indices as one offset in bytes, which takes the place of the column
    Truncated,        // with fractions
    TruncatedSingle,  // of the position in single precision
    // The index is any int, for samplers that test their taps.
    Floor,
    TruncatedUpward,  // truncated; negative fractions become 0
    Overflowing,      // the same, but what no int holds counts from the lowest one; NaN has the fraction 0
    HalfBelow         // the position less one half, rounded to even: the floor, but 1 less at odd whole numbers
};

struct IndexRange {
    int32_t lowest, highest;
    int32_t stride = 0;  // the bytes from one index to the next, for offsets
};

KRO_INLINE Lanes<int32_t, 4> limited(Lanes<int32_t, 4> index, IndexRange range) {
    return clamped(index, range.lowest, range.highest);
}

constexpr bool isWhole(CellRule rule) { return rule == CellRule::Whole || rule == CellRule::WholeOffset; }
constexpr bool goesUpward(CellRule rule) { return rule == CellRule::TruncatedUpward || rule == CellRule::Overflowing; }

template <CellRule rule> KRO_INLINE Lanes<int32_t, 4> indicesOf(Lanes<double, 4> position, IndexRange range) {
    using Doubles = Lanes<double, 4>;
    using Indices = Lanes<int32_t, 4>;
    // What no int holds is converted to the lowest one, which suits only positions far before the source.
    if constexpr (isWhole(rule))
        return maximum(truncateToInt(minimum(position, Doubles(range.highest))), Indices(range.lowest));
    else if constexpr (rule == CellRule::Truncated) return limited(truncateToInt(position), range);
    else if constexpr (rule == CellRule::Floor) return truncateToInt(roundWhole<_MM_FROUND_TO_NEG_INF>(position));
    else if constexpr (goesUpward(rule)) return truncateToInt(position);
    else return truncateToInt(roundWhole<_MM_FROUND_TO_NEAREST_INT>(position - 0.5));
}

template <class F> KRO_INLINE Lanes<F, 4> narrowedTo(Lanes<double, 4> values) {
    if constexpr (std::is_same_v<F, float>) return toFloat(values);
    else return values;
}

// Fills in cells i to i + 3.
template <CellRule rule, class F>
KRO_INLINE void locateFour(Lanes<double, 4> position, IndexRange range, AxisCells<F>& cells, int i) {
    if constexpr (rule == CellRule::Whole) {
        indicesOf<rule>(position, range).store(cells.index + i);
    } else if constexpr (rule == CellRule::TruncatedSingle) {
        const Lanes<float, 4> single = toFloat(position);
        const Lanes<int32_t, 4> index = limited(truncateToInt(single), range);
        index.store(cells.index + i);
        widen<F>(single - toFloat(index)).store(cells.fraction + i);
    } else {
        const Lanes<double, 4> farthest = double(INT32_MAX);
        constexpr bool saturates = rule != CellRule::Truncated && rule != CellRule::Overflowing;
        if constexpr (saturates) position = maximum(minimum(position, farthest), -farthest);
        const Lanes<int32_t, 4> index = indicesOf<rule>(position, range);
        Lanes<F, 4> fraction = narrowedTo<F>(position - widen<double>(index));
        if constexpr (goesUpward(rule)) fraction = maximum(fraction, Lanes<F, 4>(0));
        index.store(cells.index + i);
        fraction.store(cells.fraction + i);
    }
}

// Copies of the last of `count` cells fill up its four.
template <class F> KRO_INLINE void fillUp(AxisCells<F>& cells, int count) {
    for (int i = count; i % 4; ++i) {
        cells.index[i] = cells.index[count - 1];
        cells.fraction[i] = cells.fraction[count - 1];
    }
}

// The cells of the next `count` positions, at most cellsAtOnce.
template <CellRule rule, class F, class Positions>
KRO_INLINE void locate(Positions& positions, int count, IndexRange columns, IndexRange rows, Cells<F>& cells) {
    for (int i = 0; i < count; i += 4) {
        const FourPoints points = positions.next();
        if constexpr (rule == CellRule::WholeOffset) {
            const auto column = indicesOf<rule>(points.x, columns), row = indicesOf<rule>(points.y, rows);
            (column * columns.stride + row * rows.stride).store(cells.x.index + i);
        } else {
            locateFour<rule>(points.x, columns, cells.x, i);
            locateFour<rule>(points.y, rows, cells.y, i);
        }
    }
    cells.count = count;
    if constexpr (isWhole(rule)) return;
    fillUp(cells.x, count);
    fillUp(cells.y, count);
}

}  // namespace q6::warp
