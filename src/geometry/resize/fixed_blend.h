// Linear interpolation in fixed point. The row pass makes values with rowBits after the point of two neighbouring
// bytes; the column pass makes whole levels of two such rows.
//
//     blendBytes(pairs, weights).store(filtered + i);
//     const FixedBlend blend(rows, weight);
//     mixRows(dst, blend.rows, count, blend);
#pragma once

#include <utility>

#include "geometry/resize/column_pass.h"
#include "geometry/resize/tile.h"

namespace q6::resize {

// Each pair has the first byte in its lower half. Weights are those of the second one, up to fixedOne.
KRO_INLINE Lanes<int16_t, 8> blendBytes(Lanes<int16_t, 8> pairs, Lanes<int16_t, 8> weights) {
    const auto first = pairs & 0xFF, second = bitsAs<int16_t>(bitsAs<uint16_t>(pairs) >> 8);
    return (first << rowBits) + multiplyHighRounded((second - first) << (rowBits + 1), weights);
}

// (a * (16384 - w) + b * w) >> 14 is a plus the upper half of (a - b) times -4 * w, which fits when a is the row with
// the greater weight. The bits that this drops cannot change how the sum is rounded to a level, halves up.
struct FixedBlend {
    using Words = Lanes<int16_t, 8>;

    TapRows<2, int16_t> rows;  // the nearer one first
    Words factor;

    // `weight` is that of the second row, up to fixedOne.
    KRO_INLINE FixedBlend(TapRows<2, int16_t> inOrder, int weight) : rows(inOrder) {
        if (weight > fixedOne / 2) {
            std::swap(rows[0], rows[1]);
            weight = fixedOne - weight;
        }
        factor = int16_t(-4 * weight);
    }

    KRO_INLINE Words operator()(const std::array<Words, 2>& values) const {
        const Words nearer = keptInRegisters(values[0]), wholeLevels = 1 << (15 - rowBits);
        return multiplyHighRounded(nearer + multiplyHigh(nearer - values[1], factor), wholeLevels);
    }
};

}  // namespace q6::resize
