// Which part of the source a tile needs.
#include <algorithm>

#include "frame/export.h"
#include "geometry/resize/checks.h"
#include "kernels/row/one_value.h"

namespace q6::resize {

namespace {

// Shifts are outside input: whatever they are, a place stays one that can become an integer.
double shiftedPlace(const ResizeAxis& axis, int64_t position, double shift) {
    const double place = (double(position) - shift) * axis.ratio();
    return place > -0x1p61 ? std::min(place, 0x1p61) : -0x1p61;
}

int64_t firstPixel(const ResizeRecord& record, const ResizeAxis& axis, double shift, int64_t position) {
    if (record.interpolation != InterSuper) return int64_t(krosFloorOne(double(position) * axis.ratio()));
    if (!isShifted(record)) return axis.firstCovered(position);
    if (position == 0) return 0;
    return int64_t(krosFloorOne(std::max(shiftedPlace(axis, position, shift), 0.0) + tolerance));
}

// The pixel behind the last one that the positions before `end` need; taps around the indices are not counted.
int64_t endPixel(const ResizeRecord& record, const ResizeAxis& axis, double shift, int64_t end) {
    if (record.interpolation != InterSuper) return end == axis.dstLen ? int64_t(axis.srcLen) : axis.index[end - 1] + 1;
    if (isShifted(record))
        return int64_t(krosCeilOne(std::min(shiftedPlace(axis, end, shift), double(axis.srcLen)) - tolerance));
    return axis.endCovered(end);
}

template <class Int, bool needsDoubles = false> StatusCode getBorderSize(const ResizeSpec* spec, BorderSize* border) {
    if (anyNull(spec, border)) return StatusNullPointer;
    const ResizeRecord& record = *recordIn<ResizeRecord>(spec);
    if (!isRecordFor<Int, needsDoubles>(record)) return StatusRecordMismatch;
    *border = {record.borderLeft, record.borderTop, record.borderRight, record.borderBottom};
    return StatusOk;
}

template <class Int, bool needsDoubles = false>
StatusCode getSrcOffset(const ResizeSpec* spec, PointOf<Int> dstOffset, PointOf<Int>* srcOffset) {
    if (anyNull(spec, srcOffset)) return StatusNullPointer;
    const ResizeRecord& record = *recordIn<ResizeRecord>(spec);
    if (!isRecordFor<Int, needsDoubles>(record)) return StatusRecordMismatch;
    if (!isInDestination(record, widePoint(dstOffset))) return StatusOutOfRange;
    const Point2DL first = sourceOffset(record, widePoint(dstOffset));
    *srcOffset = {Int(first.x), Int(first.y)};
    return StatusOk;
}

template <class Int, bool needsDoubles = false>
StatusCode getSrcRoi(const ResizeSpec* spec, PointOf<Int> dstOffset, SizeOf<Int> dstSize, PointOf<Int>* srcOffset,
                     SizeOf<Int>* srcSize) {
    if (anyNull(spec, srcOffset, srcSize)) return StatusNullPointer;
    if (isEmpty(dstSize)) return StatusBadSize;
    if (const StatusCode status = getSrcOffset<Int, needsDoubles>(spec, dstOffset, srcOffset)) return status;
    const ResizeRecord& record = *recordIn<ResizeRecord>(spec);
    const Size2DL size = clipped(record, widePoint(dstOffset), wide(dstSize));
    *srcSize = {Int(endPixel(record, record.axisX, record.shiftX, dstOffset.x + size.width) - srcOffset->x),
                Int(endPixel(record, record.axisY, record.shiftY, dstOffset.y + size.height) - srcOffset->y)};
    return statusOfTile(record, wide(dstSize));
}

}  // namespace

Point2DL sourceOffset(const ResizeRecord& record, Point2DL dstOffset) {
    return {firstPixel(record, record.axisX, record.shiftX, dstOffset.x),
            firstPixel(record, record.axisY, record.shiftY, dstOffset.y)};
}

#define KRO_EXPORT_QUERIES(type, ...)                                      \
    KRO_EXPORT(kroiResizeGetBorderSize_##type, getBorderSize<__VA_ARGS__>) \
    KRO_EXPORT(kroiResizeGetSrcOffset_##type, getSrcOffset<__VA_ARGS__>)   \
    KRO_EXPORT(kroiResizeGetSrcRoi_##type, getSrcRoi<__VA_ARGS__>)
KRO_EXPORT_QUERIES(8u, int)
KRO_EXPORT_QUERIES(16u, int)
KRO_EXPORT_QUERIES(16s, int)
KRO_EXPORT_QUERIES(32f, int)
KRO_EXPORT_QUERIES(64f, int, true)
KRO_EXPORT_QUERIES(L, int64_t)

}  // namespace q6::resize
