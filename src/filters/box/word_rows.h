// Window sums along a row of float column sums, as one channel of 16 bits forms them where they can round.
//
// Four lanes serve every fourth pixel each. A lane holds the window's whole blocks of four columns, and the rest of the
// window is added on the way out. Unlike in row_orders.h, a block leaves with the very sum with which it came.
#pragma once

#include "filters/box/row_orders.h"
#include "kernels/row/copy.h"

namespace q6::box {

template <int rest> struct BlockSums {
    const float* columns;

    KRO_INLINE Four at(int64_t i) const { return Four::load(columns + i); }

    template <class Value> KRO_INLINE Value restFrom(int64_t i) const {
        Value sum = loadAs<Value>(columns + i);
        for (int k = 1; k < rest; ++k) sum = sum + loadAs<Value>(columns + i + k);
        return sum;
    }
    // With a rest of 1, a block is kept without its first column.
    KRO_INLINE Four block(int64_t i) const {
        const Four lastTwo = at(i + 2) + at(i + 3);
        return (rest == 1 ? at(i + 1) : at(i) + at(i + 1)) + lastTwo;
    }

    // Writes the sums of pixels x to x + 3, whose whole blocks end at column `end`, and moves the lanes on.
    KRO_INLINE Four step(Four lanes, int64_t x, int64_t end, float* blocks, float* to) const {
        const Four sum = rest > 0 ? lanes + restFrom<Four>(end) : lanes;
        const Four entering = rest == 3 ? restFrom<Four>(end) + at(end + 3) : block(end);
        const Four first = at(x);
        entering.store(blocks + end);
        const Four leaving = Four::load(blocks + x);
        sum.store(to + x);
        if constexpr (rest == 0) return (sum - leaving) + entering;
        else if constexpr (rest == 1) return (sum - (first + leaving)) + entering;
        else return (lanes + entering) - leaving;
    }

    [[gnu::noinline]] void sum(int64_t maskWidth, int64_t pixels, float* blocks, float* to) const {
        const BlockSums row = *this;  // in a register, whatever `to` may overlap
        const int64_t whole = maskWidth - rest;
        Four lanes = 0.0f;
        for (int64_t i = 0; i < whole; i += 4) {
            const Four kept = row.block(i);
            kept.store(blocks + i);
            lanes = lanes + (rest == 1 ? row.at(i) + kept : kept);
        }
        int64_t x = 0;
        for (; x + 4 <= pixels; x += 4) lanes = row.step(lanes, x, x + whole, blocks, to);
        for (int lane = 0; x + lane < pixels; ++lane) {
            float sum = lanes.get(lane);
            if constexpr (rest > 0) {
                const float ending = restFrom<float>(x + lane + whole);
                if (lane == 2) sum = (sum + ending) - ending;  // not the same: both steps round
                sum += ending;
            }
            store(to + x + lane, sum);
        }
    }
};

// Four zeros follow the columns. `blocks` has room for one float more than there are columns.
inline void sumInFourLanes(const float* columns, int64_t maskWidth, int64_t pixels, float* blocks, float* to) {
    if (maskWidth == 1) return copyRow(to, columns, pixels);
    const int64_t run = longestRun(maskWidth);
    for (int64_t x = 0; x < pixels; x += run, columns += run, to += run) {
        const int64_t now = std::min(run, pixels - x);
        if (maskWidth % 4 == 0) BlockSums<0>{columns}.sum(maskWidth, now, blocks, to);
        else if (maskWidth % 4 == 1) BlockSums<1>{columns}.sum(maskWidth, now, blocks, to);
        else if (maskWidth % 4 == 2) BlockSums<2>{columns}.sum(maskWidth, now, blocks, to);
        else BlockSums<3>{columns}.sum(maskWidth, now, blocks, to);
    }
}

}  // namespace q6::box
