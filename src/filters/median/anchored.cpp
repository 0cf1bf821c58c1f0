// Medians of floats and doubles whose surroundings the caller provides, with the mask at any anchor.
#include <kro/median.h>

#include "filters/median/exchanges.h"
#include "filters/median/unordered.h"
#include "frame/export.h"
#include "frame/rounding.h"
#include "frame/steps.h"

namespace q6::median {
namespace {

StatusCode checkMask(Size2D mask, Point2D anchor) {
    if (!isOddMask(mask)) return StatusBadMaskSize;
    if (anyBelow(0, anchor.x, anchor.y) || anchor.x >= mask.width || anchor.y >= mask.height) return StatusBadAnchor;
    return StatusOk;
}

// The work buffers. Callers may have stored their sizes, so the formulas stay.
ByteCount bytesForFloats(Size2D mask) { return areaOf(wide(mask)) * 4; }
ByteCount bytesForDoubles(Size2D mask) { return areaOf(wide(mask)) * 136 + 200; }

template <class T>
Windows<T> windowsOf(const T* src, int srcStep, T* dst, int dstStep, Size2D size, Size2D mask, Point2D anchor,
                     int channels) {
    const Rows<const T> source = {src, stepTowardZero<T>(srcStep)};
    const Rows<T> destination = {dst, stepTowardZero<T>(dstStep)};
    return {source.from(-int64_t(anchor.x) * channels, -anchor.y), destination, wide(size), wide(mask), channels};
}

template <int channels>
StatusCode filterFloats(const float* src, int srcStep, float* dst, int dstStep, Size2D size, Size2D mask,
                        Point2D anchor, uint8_t* buffer) {
    if (const StatusCode status = checkImages(src, srcStep, dst, dstStep, size)) return status;
    if (const StatusCode status = checkMask(mask, anchor)) return status;
    const Windows<float> windows = windowsOf(src, srcStep, dst, dstStep, size, mask, anchor, channels);
    if (srcStep < windows.seenLength() * int64_t(sizeof(float))) return StatusBadStep;
    if (!isFixedMask(windows.mask) && !buffer) return StatusNullPointer;

    if (windows.area() == 1) {  // a copy, which takes the steps as they are
        findMedians<float>({{src, srcStep}, {dst, dstStep}, windows.size, windows.mask, channels});
        return StatusOk;
    }
    const QuietScope quiet(_MM_DENORMALS_ZERO_MASK);
    if (!isFixedMask(windows.mask)) findMediansByExchanges(windows);
    else if (mask.width == 1 || mask.height == 1) findMediansOfShortLines(windows);
    else findMedians(windows);
    return StatusOk;
}

bool seesUnordered(const Windows<double>& windows) {
    for (int64_t y = 0; y < windows.seenHeight(); ++y)
        if (holdsUnordered(windows.src.row(y), windows.seenLength())) return true;
    return false;
}

StatusCode filterDoubles(const double* src, int srcStep, double* dst, int dstStep, Size2D size, Size2D mask,
                         Point2D anchor, uint8_t* buffer) {
    if (!buffer) return StatusNullPointer;
    if (const StatusCode status = checkImages(src, srcStep, dst, dstStep, size)) return status;
    if (const StatusCode status = checkMask(mask, anchor)) return status;
    Windows<double> windows = windowsOf(src, srcStep, dst, dstStep, size, mask, anchor, 1);
    if (const ByteCount bytes = bytesForDoubles(mask); bytes <= INT32_MAX)
        windows.spare = {buffer, size_t(bytes.value())};

    const QuietScope quiet(_MM_DENORMALS_ZERO_MASK);
    const bool needsKeys = !isFixedMask(windows.mask) && seesUnordered(windows);
    if (needsKeys) byRanks(windows);
    else findMedians(windows);
    return StatusOk;
}

template <auto bytesFor> StatusCode getBufferSize(Size2D size, Size2D mask, int channels, int* bufferSize) {
    if (!bufferSize) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (!isOddMask(mask)) return StatusBadMaskSize;
    if (!isCommonChannelCount(channels)) return StatusUnsupportedChannels;
    return bytesFor(mask).writeTo(bufferSize);
}

}  // namespace

KRO_EXPORT(kroiFilterMedian_32f_C3R, filterFloats<3>)
KRO_EXPORT(kroiFilterMedian_32f_C4R, filterFloats<4>)
KRO_EXPORT(kroiFilterMedian_64f_C1R, filterDoubles)
KRO_EXPORT(kroiFilterMedianGetBufferSize_32f, getBufferSize<bytesForFloats>)
KRO_EXPORT(kroiFilterMedianGetBufferSize_64f, getBufferSize<bytesForDoubles>)

}  // namespace q6::median
