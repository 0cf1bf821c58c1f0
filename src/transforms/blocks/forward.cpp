// The forward transform of 8 x 8 blocks in fixed point: columns first, then rows.
#include <kro/block_dct.h>

#include "simd/few.h"
#include "simd/wide_products.h"
#include "transforms/blocks/fixed_point.h"

namespace q6::blocks {
namespace {

// Setting the lowest bit makes up, on average, for products that were rounded down.
KRO_INLINE Row madeOdd(Row a) { return {a.lanes | int16_t(1)}; }

// The results have three more bits than the samples.
KRO_INLINE Block ofColumns(const Block& x) {
    const Row a0 = x[0] + x[7], a1 = (x[1] + x[6]) << 3, a2 = (x[2] + x[5]) << 3, a3 = x[3] + x[4];
    const Row sum12 = a1 + a2, dif12 = a1 - a2, sum03 = (a0 + a3) << 3, dif03 = (a0 - a3) << 3;

    // One more bit here, because the factor is half of cos(pi / 4).
    const Row b1 = (x[1] - x[6]) << 4, b2 = (x[2] - x[5]) << 4;
    const Row h1 = madeOdd(times<cos4 / 2>(b1 + b2)), h2 = times<cos4 / 2>(b1 - b2);
    const Row b0 = (x[0] - x[7]) << 3, b3 = (x[3] - x[4]) << 3;
    const Row sum0 = b0 + h1, dif0 = b0 - h1, sum3 = b3 + h2, dif3 = b3 - h2;

    return {sum03 + sum12,
            madeOdd(times<tan1>(sum3) + sum0),
            madeOdd(times<tan2>(dif12) + dif03),
            dif0 - times<tan3>(dif3),
            sum03 - sum12,
            times<tan3>(dif0) + dif3,
            madeOdd(times<tan2>(dif03) - dif12),
            times<tan1>(sum0) - sum3};
}

// Frequencies `first`, first + 2 and so on, from the four sums or differences of opposite samples.
template <int group, int first> KRO_INLINE Sums everyOtherFrequency(Row folded) {
    constexpr auto weight = [](int n, int i) {
        return int16_t(weightOf(group, first + 2 * i, n));
    };
    return weighted<0, 1>(folded, weight) + weighted<2, 3>(folded, weight);
}

template <int group> KRO_INLINE Row ofRow(Row z) {
    const Row opposite = reordered<7, 6, 5, 4, 3, 2, 1, 0>(z);
    const Sums even = everyOtherFrequency<group, 0>(z + opposite), odd = everyOtherFrequency<group, 1>(z - opposite);
    // Twenty bits go, halves up: the lower sixteen cannot change that.
    const Shorts upper = halvesOf(even >> 16, odd);
    return {(upper + int16_t(8)) >> 4};
}

template <class T> KRO_INLINE void forward(Rows<const T> src, int16_t* dst, int16_t levelOffset = 0) {
    const Block columns = ofColumns(
        arrayOf<8>([&](auto y) KRO_INLINE_LAMBDA { return Row{loadWidened<int16_t, 8>(src.row(y)) + levelOffset}; }));
    storeBlock(rowsOfBlock(dst), arrayOf<8>([&](auto v) KRO_INLINE_LAMBDA { return ofRow<groupOf(v())>(columns[v]); }));
}

// Offset is nothing or the level offset.
template <class T, class... Offset> StatusCode ofRows(const T* src, int srcStep, int16_t* dst, Offset... levelOffset) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (srcStep < 1) return StatusBadStep;
    forward<T>({src, srcStep}, dst, levelOffset...);
    return StatusOk;
}

void forwardBlock(const int16_t* src, int16_t* dst) { forward(rowsOfBlock(src), dst); }

}  // namespace
}  // namespace q6::blocks

using namespace q6::blocks;
KRO_EXPORT_BLOCK(kroiDCT8x8Fwd_16s, forwardBlock)
KRO_EXPORT(kroiDCT8x8Fwd_16s_C1R, ofRows<int16_t>)
KRO_EXPORT(kroiDCT8x8Fwd_8u16s_C1R, ofRows<uint8_t>)
KRO_EXPORT(kroiDCT8x8FwdLS_8u16s_C1R, ofRows<uint8_t, int16_t>)
