// The checks that all kinds of resizing share, each in its order.
#pragma once

#include <kro/resize.h>

#include "geometry/resize/record.h"

namespace q6::resize {

// ---- Initialisers and size queries

// The first checks of them all. A side of 0 is no error, but it ends the call.
inline StatusCode checkSides(bool hasNull, Size2DL src, Size2DL dst) {
    if (hasNull) return StatusNullPointer;
    if (isOneOf(0, src.width, src.height, dst.width, dst.height)) return WarningNothingDone;
    return isEmpty(src) || isEmpty(dst) ? StatusBadSize : StatusOk;
}

// The end of a size query whose first checks gave that status: nothing takes no bytes, and a warning says that the
// answer is there.
template <class... Int> StatusCode answerNothing(StatusCode status, Int*... sizes) {
    if (status > 0) ((*sizes = 0), ...);
    return status;
}

constexpr bool isTooSmallFor(int radius, Size2DL src) { return anyBelow(2 * radius, src.width, src.height); }

constexpr bool isEnlarged(Size2DL src, Size2DL dst) { return src.width < dst.width || src.height < dst.height; }

// Only _L functions limit the sides.
template <class Int> constexpr bool isTooLarge(Size2DL src, Size2DL dst) {
    return std::is_same_v<Int, int64_t> && (q6::isTooLarge(src) || q6::isTooLarge(dst));
}

constexpr bool isInterpolation(int code) {
    return isOneOf(code, 0, InterNearest, InterLinear, InterCubicBC, InterSuper, InterLanczos);
}

// ---- Queries of a record. Those for 64f are the only ones that look at more than the tag.

template <class Int, bool needsDoubles> bool isRecordFor(const ResizeRecord& record) {
    return record.tag == resizeTag<Int> && (!needsDoubles || record.calcType == DataType64f);
}

// ---- Calls that resize a tile

constexpr bool isBorderServed(unsigned border, bool canMirror) {
    const unsigned kind = border & ~unsigned(BorderInMem);
    return border == BorderInMem || kind == BorderReplicate ||
           (canMirror && (kind == BorderMirror || kind == BorderMirrorRepeat));
}

struct TileCall {
    const void* src;
    int64_t srcStep;
    void* dst;
    int64_t dstStep;
    Point2DL offset;
    Size2DL size;
    const ResizeSpec* spec;
    uint8_t* buffer;

    const ResizeRecord& record() const { return *recordIn<ResizeRecord>(spec); }

    // The checks before the record's tag is looked at, and those after it.
    StatusCode checkPresence() const {
        if (anyNull(src, dst, spec, buffer)) return StatusNullPointer;
        return size.width == 0 || size.height == 0 ? WarningNothingDone : StatusOk;
    }
    StatusCode checkPlace(DataType dataType) const {
        if (isEmpty(size)) return StatusBadSize;
        if ((srcStep | dstStep) & (bytesOf(dataType) - 1)) return StatusBadStep;
        return isInDestination(record(), offset) ? StatusOk : StatusOutOfRange;
    }
};

// All that follows the border: pointers, size, record, steps, offset, and that the record is for this interpolation
// without antialiasing. StatusOk says that there is work to do.
StatusCode checkTileCall(const TileCall& call, RecordTag tag, DataType dataType, InterpolationType interpolation);

}  // namespace q6::resize
