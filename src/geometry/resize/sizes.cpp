// The size queries. Their formulas are promised to the byte and leave room to spare; records check that they fit.
#include "geometry/resize/sizes.h"

#include <algorithm>

#include "frame/export.h"
#include "geometry/resize/checks.h"
#include "kernels/row/one_value.h"

namespace q6::resize {

namespace {

constexpr int fixedPart = 400, fixedPartOfDoubles = 384;
static_assert(sizeof(ResizeRecord) + alignmentSlack <= fixedPartOfDoubles - 32);

int plainTaps(int interpolation) { return interpolation == InterLinear ? 2 : interpolation == InterCubicBC ? 4 : 6; }

// Indices and coverages for one period, with a tap to spare for a shift.
ByteCount superSamplingTables(int64_t srcLen, int64_t dstLen) {
    const ResizeAxis axis = axisOf(srcLen, dstLen);
    const ByteCount entries = ByteCount(axis.coveredPixels() + 1) * axis.dstPeriod;
    return (entries + padded(entries)) * 4;
}

ByteCount antialiasingWeights(int64_t srcLen, int64_t dstLen, int interpolation, int weightBytes) {
    const double ratio = double(srcLen) / double(dstLen);
    const int taps = plainTaps(interpolation);
    const int64_t stretchedTaps = ratio <= 1 ? taps : 2 * int64_t(krosCeilOne(taps * ratio));
    return padded(ByteCount(dstLen) * stretchedTaps * weightBytes);
}

StatusCode checkInterpolation(Size2DL src, Size2DL dst, int interpolation, bool isDouble, bool isAntialiased) {
    const bool hasWeights = isOneOf(interpolation, InterLinear, InterCubicBC, InterLanczos);
    const bool hasDoubles = isAntialiased ? hasWeights : interpolation == InterLinear;
    if (interpolation == 0 || (isDouble && !hasDoubles)) return StatusUnsupportedMode;
    if (hasWeights && isTooSmallFor(interpolation == InterLinear ? 1 : 2, src)) return StatusBadSize;
    if (interpolation == InterSuper && isEnlarged(src, dst)) return StatusBadSize;
    return isAntialiased && !hasWeights ? WarningAntialiasingIgnored : StatusOk;
}

template <class Int>
StatusCode getSizeForType(SizeOf<Int> srcSize, SizeOf<Int> dstSize, int dataType, int interpolation,
                          uint32_t antialiasing, Int* specSize, Int* initBufSize) {
    const Size2DL src = wide(srcSize), dst = wide(dstSize);
    if (const StatusCode status = checkSides(anyNull(specSize, initBufSize), src, dst))
        return answerNothing(status, specSize, initBufSize);
    if (!isInterpolation(interpolation)) return StatusBadInterpolation;
    const bool isDouble = dataType == DataType64f;
    if (std::is_same_v<Int, int64_t> && !isCommonType(dataType)) {
        if (!isDouble || interpolation != InterLinear) return StatusUnsupportedDataType;
        if (antialiasing == 1) return StatusUnsupportedMode;
    }
    if (isTooLarge<Int>(src, dst)) return StatusSizeTooLarge;
    const StatusCode status = checkInterpolation(src, dst, interpolation, isDouble, antialiasing != 0);
    if (status < 0) return status;

    const RecordSizes sizes = recordSizes(src, dst, interpolation, isDouble, antialiasing != 0 && status == StatusOk);
    return sizes.answer(status, specSize, initBufSize);
}

template <DataType dataType>
StatusCode getSize(Size2D src, Size2D dst, int interpolation, uint32_t antialiasing, int* specSize, int* initBufSize) {
    return getSizeForType<int>(src, dst, dataType, interpolation, antialiasing, specSize, initBufSize);
}

// ---- Work buffers

// The tables that antialiasing makes for the frame, and a row.
ByteCount antialiasingWork(const ResizeRecord& record, ByteCount row) {
    const auto frameTables = [](const ResizeAxis& axis, uint32_t radius) {
        return padded(ByteCount(axis.headCount) * radius * 16) + padded(ByteCount(axis.tailCount) * radius * 16);
    };
    return padded(ByteCount(record.radiusY) * 16 + 8) + frameTables(record.axisX, record.radiusX) +
           frameTables(record.axisY, record.radiusY) + row;
}

// A row of sums at the source's width for every row of a period.
ByteCount superSamplingWork(const ResizeRecord& record, int64_t width, int64_t askedHeight, int channels) {
    const ResizeAxis& x = record.axisX;
    const float covered = float(x.srcPeriod) * float(width) / float(x.dstPeriod) + 3.0f;
    const int64_t columns = std::min<int64_t>(int64_t(covered), x.srcLen);
    const ByteCount row = padded(columns + 1) * channels * 4 + 8;
    return row * std::min<int64_t>(record.axisY.dstPeriod, askedHeight) + alignmentSlack;
}

ByteCount workBytes(const ResizeRecord& record, Size2DL asked, int channels) {
    const Size2DL size = clipped(record, {0, 0}, asked);
    const bool isDouble = record.calcType == DataType64f;
    const ByteCount row = padded(ByteCount(size.width) * channels * (isDouble ? 8 : 4));
    const ByteCount taps = ByteCount(record.radiusY) * 2;
    ByteCount bytes = padded(ByteCount(size.height) * 4) + padded(ByteCount(size.width) * 4) + alignmentSlack;
    if (record.interpolation == InterSuper)
        return bytes + superSamplingWork(record, size.width, asked.height, channels);
    bytes += taps * row;
    if (record.antialiasing) bytes += antialiasingWork(record, row);
    if (isDouble) bytes += row + padded(record.interpolation == InterLinear ? taps * 8 + 8 : taps + 1);
    return bytes;
}

template <class Int, bool needsDoubles = false>
StatusCode getBufferSize(const ResizeSpec* spec, SizeOf<Int> size, uint32_t channels, Int* bufferSize) {
    if (anyNull(spec, bufferSize)) return StatusNullPointer;
    if (size.width == 0 || size.height == 0) return answerNothing(WarningNothingDone, bufferSize);
    const ResizeRecord& record = *recordIn<ResizeRecord>(spec);
    if (!isRecordFor<Int, needsDoubles>(record)) return StatusRecordMismatch;
    if (!isOneOf(channels, 1u, 3u, 4u)) return StatusUnsupportedChannels;
    if (isEmpty(size)) return StatusBadSize;
    const bool isSuperInDoubles = record.interpolation == InterSuper && record.calcType == DataType64f;
    if (record.interpolation == 0 || isSuperInDoubles) return StatusUnsupportedMode;

    const ByteCount bytes = workBytes(record, wide(size), int(channels));
    if (!isAnswerable<Int>(bytes)) return StatusSizeTooLarge;
    bytes.writeTo(bufferSize);
    return statusOfTile(record, wide(size));
}

}  // namespace

RecordSizes recordSizes(Size2DL src, Size2DL dst, int interpolation, bool isDouble, bool isAntialiased) {
    const ByteCount positions = padded(dst.width) + padded(dst.height);
    const ByteCount withIndices = positions * 4 + fixedPart;
    if (isAntialiased) {
        const int weightBytes = isDouble ? 8 : 4;
        const bool hasSecondWeights = interpolation == InterLinear && src.width <= dst.width;
        return {withIndices + antialiasingWeights(src.width, dst.width, interpolation, weightBytes) +
                    antialiasingWeights(src.height, dst.height, interpolation, weightBytes) +
                    (hasSecondWeights ? padded(ByteCount(dst.width) * weightBytes) : 0),
                positions * 8 + alignmentSlack};
    }
    if (interpolation == InterNearest) return {withIndices, alignmentSlack};
    if (interpolation == InterLinear)
        return {isDouble ? positions * 12 + fixedPartOfDoubles : withIndices + positions * 4, alignmentSlack};
    if (interpolation == InterSuper)
        return {superSamplingTables(src.width, dst.width) + superSamplingTables(src.height, dst.height) + fixedPart,
                alignmentSlack};
    const int taps = plainTaps(interpolation);
    const auto weights = [=](int64_t length) {
        return padded(ByteCount(length) * taps + 32 * (taps - 1)) * 4;
    };
    return {withIndices + weights(dst.width) + weights(dst.height), positions * 4 + alignmentSlack};
}

#define KRO_EXPORT_QUERIES(type)                              \
    KRO_EXPORT(kroiResizeGetSize_##type, getSize<DataType8u>) \
    KRO_EXPORT(kroiResizeGetBufferSize_##type, getBufferSize<int>)
KRO_EXPORT_QUERIES(8u)
KRO_EXPORT_QUERIES(16u)
KRO_EXPORT_QUERIES(16s)
KRO_EXPORT_QUERIES(32f)
KRO_EXPORT(kroiResizeGetSize_64f, getSize<DataType64f>)
KRO_EXPORT(kroiResizeGetBufferSize_64f, getBufferSize<int, true>)
KRO_EXPORT(kroiResizeGetSize_L, getSizeForType<int64_t>)
KRO_EXPORT(kroiResizeGetBufferSize_L, getBufferSize<int64_t>)

}  // namespace q6::resize
