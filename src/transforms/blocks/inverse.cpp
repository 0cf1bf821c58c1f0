// The inverse transform of 8 x 8 blocks in fixed point: rows first, then columns. Also from a corner of the
// coefficients alone, and to pictures of half and a quarter the size.
#include <kro/block_dct.h>

#include "simd/few.h"
#include "simd/joined.h"
#include "simd/ranges.h"
#include "transforms/blocks/fixed_point.h"

namespace q6::blocks {
namespace {

// Both passes together drop seventeen bits. The rounders make up for what the column pass rounds down; that of row 0
// reaches every sample and is half of the last unit.
struct Precision {
    int rowShift;
    int32_t rounders[8];
    constexpr int columnShift() const { return 17 - rowShift; }
};
constexpr Precision tenBits = {11, {65536, 2901, 2260, 1704, 1024, 455, 512, 373}};
constexpr Precision elevenBits = {12, {65536, 5802, 4520, 3408, 2048, 910, 1024, 746}};

KRO_INLINE Row narrowed(Sums low, Sums high) { return {saturate<int16_t>(concatenated(low, high))}; }

// Row v of a block whose coefficients count as 0 outside a corner.
template <Precision precision, int corner, int v> KRO_INLINE Row ofRow(const int16_t* block) {
    constexpr int32_t rounder = precision.rounders[v];
    if constexpr (v >= corner) {
        return {int16_t(rounder >> precision.rowShift)};
    } else {
        constexpr auto weight = [](int k, int n) {
            return int16_t(weightOf(groupOf(v), k, n));
        };
        const Row x = {loadWidened<int16_t, 8, corner>(block + 8 * v)};
        Sums even = weighted<0, 2>(x, weight) + rounder, odd = weighted<1, 3>(x, weight);
        if constexpr (corner > 4) {
            even = even + weighted<4, 6>(x, weight);
            odd = odd + weighted<5, 7>(x, weight);
        }
        const Row folded = narrowed((even + odd) >> precision.rowShift, (even - odd) >> precision.rowShift);
        return reordered<0, 1, 2, 3, 7, 6, 5, 4>(folded);
    }
}

// What the odd rows add to samples 0 to 3 of each column, and take from samples 7 to 4.
struct OddPart {
    Row b0, b3;
    Row z1, z2;  // samples 1 and 2, still to be turned by an eighth

    KRO_INLINE explicit OddPart(const Block& r) {
        const Row first35 = times<tan3>(r[5]) + r[3], second35 = r[5] - times<tan3>(r[3]);
        const Row first17 = times<tan1>(r[7]) + r[1], second17 = times<tan1>(r[1]) - r[7];
        b0 = first35 + first17;
        b3 = second17 + second35;
        z1 = first17 - first35;
        z2 = second17 - second35;
    }
    KRO_INLINE Row b1() const { return times<cos4>(z1 + z2); }
    KRO_INLINE Row b2() const { return times<cos4>(z1 - z2); }
};

// What rows 2 and 6 add to samples 0 and 1, and take from samples 3 and 2.
KRO_INLINE Row outerOf26(const Block& r) { return times<tan2>(r[6]) + r[2]; }
KRO_INLINE Row innerOf26(const Block& r) { return times<tan2>(r[2]) - r[6]; }

template <Precision precision = tenBits, int corner = 8> KRO_INLINE Block inverse(const int16_t* src) {
    const Block r = arrayOf<8>([&](auto v) KRO_INLINE_LAMBDA { return ofRow<precision, corner, v()>(src); });
    const OddPart odd(r);
    const Row b0 = odd.b0, b1 = odd.b1(), b2 = odd.b2(), b3 = odd.b3;
    const Row sum04 = r[0] + r[4], dif04 = r[0] - r[4], outer = outerOf26(r), inner = innerOf26(r);
    const Row a0 = sum04 + outer, a1 = dif04 + inner, a2 = dif04 - inner, a3 = sum04 - outer;
    const Block samples = {a0 + b0, a1 + b1, a2 + b2, a3 + b3, a3 - b3, a2 - b2, a1 - b1, a0 - b0};
    return arrayOf<8>([&](auto y) KRO_INLINE_LAMBDA { return samples[y] >> precision.columnShift(); });
}

template <Precision precision, int corner> void inverseBlock(const int16_t* src, int16_t* dst) {
    storeBlock(rowsOfBlock(dst), inverse<precision, corner>(src));
}

// finish() turns sixteen samples into bytes.
template <class Finish> KRO_INLINE void storeBytes(Rows<uint8_t> to, const Block& block, Finish finish) {
#pragma GCC unroll 4
    for (int y = 0; y < 8; y += 2) {
        const auto two = concatenated(block[y].lanes, block[y + 1].lanes);
        const auto bytes = bitsAs<uint64_t>(finish(two));
        store((uint64_t*)to.row(y), bytes.get(0));
        store((uint64_t*)to.row(y + 1), bytes.get(1));
    }
}

template <class T> StatusCode toRows(const int16_t* src, T* dst, int dstStep) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (dstStep < 1) return StatusBadStep;
    if constexpr (sizeof(T) == 2) storeBlock({dst, dstStep}, inverse(src));
    else storeBytes({dst, dstStep}, inverse(src), [](auto a) KRO_INLINE_LAMBDA { return saturate<uint8_t>(a); });
    return StatusOk;
}

StatusCode toClippedRows(const int16_t* src, uint8_t* dst, int dstStep, int16_t levelOffset, uint8_t clipLow,
                         uint8_t clipHigh) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (dstStep < 1) return StatusBadStep;
    const Lanes<uint8_t, 16> low = clipLow, high = clipHigh;
    storeBytes({dst, dstStep}, inverse(src), [&](auto samples) KRO_INLINE_LAMBDA {
        return clamped(saturate<uint8_t>(samples + levelOffset), low, high);
    });
    return StatusOk;
}

// ---- Smaller pictures: the row pass gives means of neighbours at once, the column pass adds neighbours up.

// By group, mean and frequency, for the left half of a row. In the right half, odd frequencies change their sign.
constexpr int16_t meansOfTwo[4][2][8] = {
    {{16384, 20995, 15137, 7373, 0, -4926, -6270, -4176}, {16384, 8697, -15137, -17799, 0, 11893, 6270, -1730}},
    {{22725, 29121, 20995, 10226, 0, -6833, -8697, -5793}, {22725, 12063, -20995, -24688, 0, 16496, 8697, -2399}},
    {{21407, 27432, 19777, 9633, 0, -6436, -8192, -5457}, {21407, 11363, -19777, -23256, 0, 15539, 8192, -2260}},
    {{19266, 24688, 17799, 8669, 0, -5793, -7373, -4911}, {19266, 10226, -17799, -20929, 0, 13985, 7373, -2034}}};
constexpr int16_t meansOfFour[4][8] = {{16384, 14846, 0, -5213, 0, 3483, 0, -2953},
                                       {22725, 20592, 0, -7231, 0, 4832, 0, -4096},
                                       {},
                                       {19266, 17457, 0, -6130, 0, 4096, 0, -3472}};

constexpr int meanWeight(int side, int group, int k, int n) {
    if (n >= side) return 0;
    const bool isRight = n >= side / 2;
    const int weight = side == 4 ? meansOfTwo[group][isRight ? 3 - n : n][k] : meansOfFour[group][k];
    return isRight && k % 2 ? -weight : weight;
}

// The first `side` elements of each row are its means. Rows that the column pass does not use cost nothing.
template <int side> KRO_INLINE Block meansOfRows(const int16_t* src) {
    return arrayOf<8>([&](auto row) KRO_INLINE_LAMBDA {
        constexpr int v = row();
        constexpr int32_t rounder = v ? elevenBits.rounders[v] : side == 4 ? 66560 : 67072;
        constexpr auto weight = [](int k, int n) {
            return int16_t(meanWeight(side, groupOf(v), k, n));
        };
        const Row x = {Shorts::load(src + 8 * v)};
        const Sums sums = weighted<0, 1>(x, weight) + weighted<2, 3>(x, weight) + weighted<4, 5>(x, weight) +
                          weighted<6, 7>(x, weight);
        const Sums means = (sums + rounder) >> elevenBits.rowShift;
        return narrowed(means, means);
    });
}

template <size_t side> KRO_INLINE void storePicture(int16_t* dst, std::array<Row, side> rows, int shift) {
#pragma GCC unroll 4
    for (size_t y = 0; y < side; ++y) storeLow<2 * side>(dst + side * y, (__m128i)(rows[y] >> shift).lanes.r[0]);
}

void inverseToHalf(const int16_t* src, int16_t* dst) {
    const Block r = meansOfRows<4>(src);
    const OddPart odd(r);
    const Row b01 = odd.b1() + odd.b0, b23 = odd.b2() + odd.b3;
    const Row of26 = innerOf26(r) + outerOf26(r), twice = r[0] + r[0];
    const Row a01 = of26 + twice, a23 = twice - of26;
    storePicture<4>(dst, {b01 + a01, b23 + a23, a23 - b23, a01 - b01}, elevenBits.columnShift() + 1);
}

void inverseToQuarter(const int16_t* src, int16_t* dst) {
    const Block r = meansOfRows<2>(src);
    const OddPart odd(r);
    const Row turned = times<cos4>(odd.z1), b = (odd.b0 + odd.b3) + (turned + turned);
    const Row twice = r[0] + r[0], a = twice + twice;
    storePicture<2>(dst, {a + b, a - b}, elevenBits.columnShift() + 2);
}

}  // namespace
}  // namespace q6::blocks

using namespace q6::blocks;
KRO_EXPORT_BLOCK(kroiDCT8x8Inv_16s, inverseBlock<tenBits, 8>)
KRO_EXPORT_BLOCK(kroiDCT8x8Inv_4x4_16s, inverseBlock<tenBits, 4>)
KRO_EXPORT_BLOCK(kroiDCT8x8Inv_2x2_16s, inverseBlock<tenBits, 2>)
KRO_EXPORT_BLOCK(kroiDCT8x8Inv_A10_16s, inverseBlock<elevenBits, 8>)
KRO_EXPORT_BLOCK(kroiDCT8x8To4x4Inv_16s, inverseToHalf)
KRO_EXPORT_BLOCK(kroiDCT8x8To2x2Inv_16s, inverseToQuarter)
KRO_EXPORT(kroiDCT8x8Inv_16s_C1R, toRows<int16_t>)
KRO_EXPORT(kroiDCT8x8Inv_16s8u_C1R, toRows<uint8_t>)
KRO_EXPORT(kroiDCT8x8InvLSClip_16s8u_C1R, toClippedRows)
