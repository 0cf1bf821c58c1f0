// The arithmetic of 8 x 8 blocks of 16-bit integers. Every rounding and saturation is part of the result.
//
// The column pass works on all eight columns at once and multiplies by tangents only. That leaves each row with a gain,
// which the weights of the row pass take in; there, sums of products have 32 bits.
#pragma once

#include "transforms/blocks/block.h"

namespace q6::blocks {

using Shorts = Lanes<int16_t, 8>;
using Sums = Lanes<int32_t, 4>;

// A row of a block, whose sums and differences saturate.
struct Row {
    Shorts lanes;
    KRO_INLINE friend Row operator+(Row a, Row b) { return {addSaturated(a.lanes, b.lanes)}; }
    KRO_INLINE friend Row operator-(Row a, Row b) { return {subtractSaturated(a.lanes, b.lanes)}; }
    KRO_INLINE Row operator<<(int bits) const { return {lanes << bits}; }  // wraps
    KRO_INLINE Row operator>>(int bits) const { return {lanes >> bits}; }
};
using Block = std::array<Row, 8>;

// Factors in 65536ths; tanK is tan(K pi / 16).
inline constexpr int tan1 = 13036, tan2 = 27146, tan3 = 43790, cos4 = 46341;

// Rounded down. Factors above a half do not fit 16 bits: they are 1 and a negative rest.
template <int factor> KRO_INLINE Row times(Row a) {
    const Row product = {multiplyHigh(a.lanes, Shorts(int16_t(factor)))};
    if constexpr (factor < 32768) return product;
    else return product + a;
}

// Rows 0 and 4, 1 and 7, 2 and 6, 3 and 5 have the same gain.
constexpr int groupOf(int row) { return row <= 4 ? row % 4 : 8 - row; }

// 32768 cos(g pi / 16) cos(k pi / 16) for group g and frequency k, where 0 counts as 4.
inline constexpr int16_t cosineWeights[4][8] = {{16384, 22725, 21407, 19266, 16384, 12873, 8867, 4520},
                                                {22725, 31521, 29692, 26722, 22725, 17855, 12299, 6270},
                                                {21407, 29692, 27969, 25172, 21407, 16819, 11585, 5906},
                                                {19266, 26722, 25172, 22654, 19266, 15137, 10426, 5315}};

// What ties frequency k to sample n in a row of some group: its share of cos((2n + 1) k pi / 16).
constexpr int weightOf(int group, int k, int n) {
    const int turned = (2 * n + 1) * k % 32, angle = turned > 16 ? 32 - turned : turned;
    return angle < 8 ? cosineWeights[group][angle] : -cosineWeights[group][16 - angle];
}

// Element i of the result is element from[i] of the row.
template <int... from> KRO_INLINE Row reordered(Row row) {
    row.lanes.r[0] = __builtin_shufflevector(row.lanes.r[0], row.lanes.r[0], from...);
    return row;
}

// Sum i of four is row[a] * weight(a, i) + row[b] * weight(b, i).
template <int a, int b, class Weight> KRO_INLINE Sums weighted(Row row, Weight) {
    constexpr Weight weight;
    static constexpr int16_t weights[8] = {weight(a, 0), weight(b, 0), weight(a, 1), weight(b, 1),
                                           weight(a, 2), weight(b, 2), weight(a, 3), weight(b, 3)};
    return multiplyAddPairs(reordered<a, b, a, b, a, b, a, b>(row).lanes, Shorts::load(weights));
}

template <class T> KRO_INLINE Rows<T> rowsOfBlock(T* block) { return {block, 8 * sizeof(T)}; }

KRO_INLINE void storeBlock(Rows<int16_t> to, const Block& block) {
#pragma GCC unroll 8
    for (int y = 0; y < 8; ++y) block[y].lanes.store(to.row(y));
}

}  // namespace q6::blocks
