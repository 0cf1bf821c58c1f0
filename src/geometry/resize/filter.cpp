// The resize filter, row by row: the vertical pass makes one line at the source's width, which gets its borders, and
// the horizontal pass makes a destination row of it. An axis that keeps its length has no pass.
#include "geometry/resize/filter.h"

#include <algorithm>

#include "frame/export.h"
#include "frame/overlap.h"
#include "kernels/row/copy.h"
#include "simd/pair_sums.h"

namespace q6::resize {

namespace {

using Sums = Lanes<int32_t, 4>;
constexpr int32_t half = 1 << (filterWeightBits - 1);

// Two neighbouring taps of the vertical pass.
struct RowPair {
    const uint8_t *upper, *lower;
    int32_t weights;  // 16 bits each
};

class VerticalTaps {
public:
    VerticalTaps(const ResizeFilterAxis& y, Rows<const uint8_t> src, int64_t srcHeight, int64_t dstRow)
        : src(src), lastRow(srcHeight - 1), weights(y.intWeights[dstRow % y.dstPeriod]), count(y.tapCount) {
        firstRow = dstRow / y.dstPeriod * y.srcPeriod + y.phaseBase[dstRow % y.dstPeriod] - y.halfWidth;
        if (weights[0] == 0) {  // as between pixels; it spares a pair
            ++weights;
            ++firstRow;
            --count;
        }
        for (int p = 0; p < std::min(pairs(), keptPairs); ++p) kept[p] = find(p);
    }

    int pairs() const { return (count + 1) / 2; }
    KRO_INLINE RowPair pair(int p) const { return p < keptPairs ? kept[p] : find(p); }

private:
    const uint8_t* rowOf(int tap) const { return src.row(std::clamp<int64_t>(firstRow + tap, 0, lastRow)); }
    RowPair find(int p) const {
        const int32_t second = 2 * p + 1 < count ? weights[2 * p + 1] : 0;
        return {rowOf(2 * p), rowOf(2 * p + 1), second << 16 | uint16_t(weights[2 * p])};
    }

    static constexpr int keptPairs = 256;  // enough for reductions to an 85th
    const Rows<const uint8_t> src;
    const int64_t lastRow;
    int64_t firstRow;
    const int32_t* weights;
    int count;
    RowPair kept[keptPairs];
};

void filterVertically(uint8_t* to, const VerticalTaps& taps, int64_t width) {
    const int pairs = taps.pairs();
    const auto sixteenOf = [&](auto read) KRO_INLINE_LAMBDA {
        Lanes<int32_t, 16> sums = half;
        for (int p = 0; p < pairs; ++p) {
            const RowPair pair = taps.pair(p);
            const auto pixels = widen<int16_t>(interleave(read(pair.upper), read(pair.lower)));
            sums = sums + multiplyAddPairs(pixels, bitsAs<int16_t>(Lanes<int32_t, 16>(pair.weights)));
        }
        return saturate<uint8_t>(sums >> filterWeightBits);
    };
    using Pixels = Lanes<uint8_t, 16>;
    inSteps<16>(
        width,
        [&](int64_t x) KRO_INLINE_LAMBDA {
            sixteenOf([=](const uint8_t* row) KRO_INLINE_LAMBDA { return Pixels::load(row + x); }).store(to + x);
        },
        [&](int64_t x) { to[x] = sixteenOf([=](const uint8_t* row) { return Pixels(row[x]); }).get(0); });
}

// Walks along a bordered line, from the start of a period on. `knownTaps` is the padded count, or 0 for any.
template <int knownTaps> class HorizontalTaps {
public:
    HorizontalTaps(const ResizeFilterAxis& x, const uint8_t* line, const int16_t* weights, int64_t first)
        : x(x), weights(weights), periodStart(line + first / x.dstPeriod * x.srcPeriod - x.halfWidth) {}

    // Four sums, which add up to the next pixel's.
    KRO_INLINE Sums next() {
        const int64_t taps = knownTaps ? knownTaps : x.paddedTaps();
        const uint8_t* const pixels = periodStart + x.phaseBase[phase];
        Sums sums = 0;
        for (int64_t k = 0; k < taps; k += 8)
            sums = sums + multiplyAddPairs(loadWidened<int16_t, 8>(pixels + k),
                                           Lanes<int16_t, 8>::load(weights + phase * taps + k));
        if (++phase == x.dstPeriod) {
            phase = 0;
            periodStart += x.srcPeriod;
        }
        return sums;
    }

private:
    const ResizeFilterAxis x;
    const int16_t* const weights;
    const uint8_t* periodStart;
    int64_t phase = 0;
};

template <int knownTaps>
void filterColumns(uint8_t* to, const uint8_t* line, const ResizeFilterAxis& x, const int16_t* weights, int64_t first,
                   int64_t end) {
    HorizontalTaps<knownTaps> taps(x, line, weights, first);
    const auto finished = [](Sums a, Sums b, Sums c, Sums d) KRO_INLINE_LAMBDA {
        return (totalsOfFour(a, b, c, d) + half) >> filterWeightBits;
    };
    int64_t i = first;
    for (; i + 4 <= end; i += 4) {
        const Sums four[] = {taps.next(), taps.next(), taps.next(), taps.next()};
        storeNarrowed<4>(to + i, finished(four[0], four[1], four[2], four[3]));
    }
    for (; i < end; ++i) storeNarrowed<1>(to + i, finished(taps.next(), 0, 0, 0));
}

// The pixels at the start of a row that take the weights of groups. Groups of one period take all.
int64_t groupedPixels(const ResizeFilterAxis& x, int64_t width) {
    const int group = groupOf(x);
    if (group == 0) return 0;
    return group == x.dstPeriod ? width : width / group * group;
}

void filterHorizontally(uint8_t* to, const uint8_t* line, const ResizeFilterRecord& record, int64_t grouped,
                        int64_t width) {
    const ResizeFilterAxis& x = record.horizontal;
    const int64_t taps = x.paddedTaps();
    const auto filter = taps == 8 ? filterColumns<8> : taps == 16 ? filterColumns<16> : filterColumns<0>;
    filter(to, line, x, record.packedWeights + taps * x.dstPeriod, 0, grouped);
    filter(to, line, x, record.packedWeights, grouped, width);
}

// Destination rows are written before all of the source is read, so a source that they could overwrite is set aside.
Rows<const uint8_t> keptSource(Rows<const uint8_t> src, Size2DL srcSize, Rows<const uint8_t> dst, Size2DL dstSize,
                               const ResizeFilterRecord& record) {
    if (!overlap(src, srcSize, dst, dstSize)) return src;
    uint8_t* const copy = record.workBuffer + lineBytes(record.horizontal);
    for (int64_t y = 0; y < srcSize.height; ++y) copyRow(copy + y * srcSize.width, src.row(y), srcSize.width);
    return {copy, srcSize.width};
}

StatusCode resizeFilter(const uint8_t* pSrc, int srcStep, Size2D srcSize, uint8_t* pDst, int dstStep, Size2D dstSize,
                        ResizeFilterSpec* spec) {
    if (anyNull(pSrc, pDst, spec)) return StatusNullPointer;
    if (srcStep < 1) return StatusBadStep;
    if (isEmpty(srcSize)) return StatusBadSize;
    if (dstStep < 1) return StatusBadStep;
    if (isEmpty(dstSize)) return StatusBadSize;
    const ResizeFilterRecord record = load((const ResizeFilterRecord*)spec);
    if (!isOneOf(record.tag, TagResizeFilter0, TagResizeFilter1)) return StatusRecordMismatch;
    const ResizeFilterAxis &x = record.horizontal, &y = record.vertical;
    if (srcSize.width > x.srcLen || srcSize.height > y.srcLen || dstSize.width > x.dstLen || dstSize.height > y.dstLen)
        return StatusBadSize;

    const Rows<const uint8_t> src = keptSource({pSrc, srcStep}, wide(srcSize), {pDst, dstStep}, wide(dstSize), record);
    const auto makeLine = [&](uint8_t* to, int64_t row, int64_t width) {
        if (y.keepsLength()) copyRow(to, src.row(std::min<int64_t>(row, srcSize.height - 1)), width);
        else filterVertically(to, VerticalTaps(y, src, srcSize.height, row), width);
    };
    const int64_t border = x.halfWidth + 1, grouped = groupedPixels(x, dstSize.width);
    uint8_t* const line = record.workBuffer + border;
    for (int64_t row = 0; row < dstSize.height; ++row) {
        uint8_t* const to = pDst + row * dstStep;
        if (x.keepsLength() && dstSize.width <= srcSize.width) {
            makeLine(to, row, dstSize.width);
        } else {
            makeLine(line, row, srcSize.width);
            std::fill(record.workBuffer, line, line[0]);
            std::fill(line + srcSize.width, record.workBuffer + lineBytes(x), line[srcSize.width - 1]);
            filterHorizontally(to, line, record, grouped, dstSize.width);
        }
    }
    return StatusOk;
}

}  // namespace

KRO_EXPORT(kroiResizeFilter_8u_C1R, resizeFilter)

}  // namespace q6::resize
