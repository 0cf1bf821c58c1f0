// The size query and the initialiser of the resize filter. Its weights are part of the result down to the order in
// which their single-precision sums are formed.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "frame/alignment.h"
#include "frame/export.h"
#include "frame/float_environment.h"
#include "frame/rounding.h"
#include "geometry/resize/filter.h"
#include "kernels/row/one_value.h"

namespace q6::resize {

namespace {

constexpr int lobes = 3;

// Apart from the axis, since it may not fit there before the size is checked.
int64_t halfWidthOf(int srcLen, int dstLen) {
    const int common = std::gcd(srcLen, dstLen);
    return srcLen <= dstLen ? lobes : int64_t(float(lobes) * float(srcLen / common) / float(dstLen / common));
}

ResizeFilterAxis filterAxisOf(int srcLen, int dstLen) {
    const int common = std::gcd(srcLen, dstLen);
    ResizeFilterAxis axis = {};
    axis.srcLen = srcLen;
    axis.dstLen = dstLen;
    axis.srcPeriod = srcLen / common;
    axis.dstPeriod = dstLen / common;
    axis.startPos = float(axis.srcPeriod) / (2 * float(axis.dstPeriod)) - 0.5f;
    axis.halfWidth = int32_t(halfWidthOf(srcLen, dstLen));
    axis.tapCount = 2 * axis.halfWidth + 1;
    return axis;
}

// The promised size has room for three whole images; the calls need the source and one row at most.
ByteCount blockBytes(Size2D src, Size2D dst) {
    constexpr int perPhase = 704, fixedPart = 400;
    const auto tables = [](int srcLen, int dstLen) {
        const int phases = dstLen / std::gcd(srcLen, dstLen);
        const int64_t taps = 2 * halfWidthOf(srcLen, dstLen) + 1;
        return ByteCount(phases) * perPhase + ByteCount(4 * taps + 15) * phases / 16 * 16 * 2;
    };
    const auto bordered = [](int srcLen, int dstLen) {
        return roundedUp(ByteCount(srcLen) + 2 * halfWidthOf(srcLen, dstLen) + 2, 16);
    };
    const ByteCount step = roundedUp(ByteCount(src.width), 16);
    const ByteCount images =
        bordered(src.height, dst.height) * step + (step + bordered(src.width, dst.width)) * dst.height;
    return tables(src.height, dst.height) + tables(src.width, dst.width) + images + fixedPart;
}

// ---- Real weights

float weightAt(float distance, const ResizeFilterAxis& axis, int kind) {
    float x = float(distance * std::numbers::pi);
    if (axis.srcLen > axis.dstLen) x *= float(axis.dstPeriod) / float(axis.srcPeriod);
    if (std::fabs(x) < 1e-7) return 1;
    const float u = x / lobes;
    if (kind == ResizeFilterHann) return float(krosSinOne(x) * 0.5 * (krosCosOne(u) + 1) / x);
    return float(krosSinOne(x) / x * (krosSinOne(u) / u));
}

// In eight lanes from the row's first 16-byte boundary on, as far as they are filled.
float sumOfWeights(const float* row, int taps) {
    const int lead = floatsBeforeBoundary(row);
    if (taps < lead + 8) return std::accumulate(row, row + taps, 0.0f);
    const int end = lead + (taps - lead) / 8 * 8;
    float lane[8] = {std::accumulate(row, row + lead, 0.0f)};
    for (int k = lead; k < end; ++k) lane[(k - lead) % 8] += row[k];
    const float even = (lane[0] + lane[4]) + (lane[2] + lane[6]), odd = (lane[1] + lane[5]) + (lane[3] + lane[7]);
    return std::accumulate(row + end, row + taps, even + odd);
}

int32_t baseOf(const ResizeFilterAxis& axis, int64_t phase) {
    const int64_t twicePosition = (2 * phase + 1) * axis.srcPeriod - axis.dstPeriod;  // in parts of dstPeriod
    const double base = krosFloorOne(float(twicePosition) / (2 * float(axis.dstPeriod)));
    return std::min(int32_t(base), axis.srcPeriod - 1);  // beyond 2^24, floats could round up to the next period
}

// Fills the tables of an axis. Integer weights add up to `total`.
[[gnu::noinline]] void computeWeights(const ResizeFilterAxis& axis, int kind, int total) {
    const float advance = float(axis.srcPeriod) / float(axis.dstPeriod);
    // A running sum drifts with the square of the period: by a 64th of a pixel in 1024 phases, by a quarter in 4096.
    const bool addsUp = kind == ResizeFilterHann && axis.dstPeriod <= 1024;
    float position = axis.startPos;
    for (int i = 0; i < axis.dstPeriod; ++i) {
        const int32_t base = baseOf(axis, i);
        const bool isOnPixel = !(std::fabs(position - float(base)) > 1e-7);
        float* const real = axis.realWeights[i];
        for (int k = 0; k < axis.tapCount; ++k)
            real[k] = weightAt((float(k - axis.halfWidth) - position) + float(base), axis, kind);
        if (!isOnPixel) real[0] = 0;
        axis.phaseBase[i] = base;
        axis.phaseOnPixel[i] = isOnPixel;
        axis.realWeightSums[i] = sumOfWeights(real, axis.tapCount);
        integerWeights(axis.intWeights[i], real, axis.tapCount, axis.realWeightSums[i], isOnPixel, total);
        position = addsUp ? position + advance : float(i + 1) * advance + axis.startPos;
    }
}

// ---- The block

void placePhaseTables(ResizeFilterAxis& axis, Cursor& block) {
    axis.realWeights = block.take<float*>(axis.dstPeriod + 1, 16);
    axis.intWeights = block.take<int32_t*>(axis.dstPeriod + 1);
    axis.realWeightSums = block.take<float>(axis.dstPeriod);
    axis.phaseBase = block.take<int32_t>(axis.dstPeriod);
    axis.phaseOnPixel = block.take<int32_t>(axis.dstPeriod);
}

// Every row ends on a 16-byte boundary; the very first begins wherever the tables before it end.
template <class Weight> void placeRows(Weight** rows, const ResizeFilterAxis& axis, Cursor& block) {
    for (int i = 0; i < axis.dstPeriod; ++i) {
        rows[i] = block.take<Weight>(axis.tapCount);
        block.take<Weight>(0, 16);
    }
}

void packWeights(int16_t* to, const ResizeFilterAxis& axis, int factor) {
    for (int i = 0; i < axis.dstPeriod; ++i)
        for (int k = 0; k < axis.paddedTaps(); ++k)
            *to++ = int16_t(k < axis.tapCount ? axis.intWeights[i][k] * factor : 0);
}

// The weights of groups belong to the ratio, not to the caller's environment. They pass through the axis's tables.
[[gnu::noinline]] void packGroupWeights(int16_t* to, ResizeFilterAxis axis, int kind) {
    axis.startPos = filterAxisOf(axis.srcLen, axis.dstLen).startPos;
    computeWeights(axis, kind, 1 << (filterWeightBits - 1));
    packWeights(to, axis, 2);
}

StatusCode getSize(Size2D src, Size2D dst, int kind, int* size) {
    if (isEmpty(src) || isEmpty(dst)) return StatusBadSize;
    if (!isOneOf(kind, ResizeFilterHann, ResizeFilterLanczos)) return StatusUnsupportedMode;
    return size ? blockBytes(src, dst).writeTo(size) : StatusNullPointer;
}

StatusCode initialise(ResizeFilterSpec* spec, Size2D src, Size2D dst, int kind) {
    if (!spec) return StatusNullPointer;
    int size = 0;
    if (const StatusCode status = getSize(src, dst, kind, &size)) return status;

    ResizeFilterRecord record = {};
    ResizeFilterAxis& y = record.vertical = filterAxisOf(src.height, dst.height);
    ResizeFilterAxis& x = record.horizontal = filterAxisOf(src.width, dst.width);
    Cursor block(spec, size);
    ResizeFilterRecord* const place = block.take<ResizeFilterRecord>(1);
    placePhaseTables(y, block);
    placePhaseTables(x, block);
    placeRows(y.realWeights, y, block);
    placeRows(x.realWeights, x, block);
    placeRows(y.intWeights, y, block);
    placeRows(x.intWeights, x, block);
    record.workBuffer = block.take<uint8_t>(ByteCount(src.width) * src.height + lineBytes(x), 16);
    record.packedWeights = block.take<int16_t>(x.paddedTaps() * x.dstPeriod, 16);
    if (groupOf(x)) {
        const QuietScope defaults(_MM_ROUND_MASK | flushToZero | denormalsAreZero);
        packGroupWeights(block.take<int16_t>(x.paddedTaps() * x.dstPeriod), x, kind);
    }
    computeWeights(y, kind, 1 << filterWeightBits);
    computeWeights(x, kind, 1 << filterWeightBits);
    packWeights(record.packedWeights, x, 1);
    record.filterKind = kind;
    record.lobes = lobes;
    record.tag = kind == ResizeFilterHann ? TagResizeFilter0 : TagResizeFilter1;
    store(place, record);
    return StatusOk;
}

}  // namespace

int groupOf(const ResizeFilterAxis& x) {
    struct Ratio {
        int smaller, larger, whenEnlarging, whenReducing;
    };
    static constexpr Ratio ratios[] = {{1, 2, 16, 8},  {1, 3, 12, 4},   {1, 4, 16, 4},  {1, 5, 10, 4}, {2, 3, 12, 8},
                                       {2, 5, 10, 8},  {3, 4, 16, 12},  {3, 5, 10, 12}, {3, 8, 16, 6}, {4, 5, 10, 16},
                                       {4, 9, 9, 8},   {5, 6, 12, 10},  {7, 10, 10, 7}, {8, 9, 9, 16}, {8, 15, 15, 8},
                                       {9, 16, 16, 9}, {10, 11, 11, 10}};
    for (const Ratio& ratio : ratios) {
        if (x.srcPeriod == ratio.smaller && x.dstPeriod == ratio.larger) return ratio.whenEnlarging;
        if (x.srcPeriod == ratio.larger && x.dstPeriod == ratio.smaller) return ratio.whenReducing;
    }
    return 0;
}

KRO_EXPORT(kroiResizeFilterGetSize_8u_C1R, getSize)
KRO_EXPORT(kroiResizeFilterInit_8u_C1R, initialise)

}  // namespace q6::resize
