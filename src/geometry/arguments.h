// What resizing and warps have in common towards their callers: points and rectangles of both widths, and the answers
// of size queries.
#pragma once

#include "frame/image.h"

namespace q6 {

// The relatives of SizeOf.
template <class Int> using PointOf = std::conditional_t<std::is_same_v<Int, int64_t>, Point2DL, Point2D>;
template <class Int> using RectOf = std::conditional_t<std::is_same_v<Int, int64_t>, Rect2DL, Rect2D>;
template <class Point> constexpr Point2DL widePoint(Point point) { return {point.x, point.y}; }

// No side of an image may be longer in warps and in the _L forms of resizing.
inline constexpr int64_t longestSide = (1 << 25) - 1;
constexpr bool isTooLarge(Size2DL size) { return size.width > longestSide || size.height > longestSide; }

// The 32-bit queries refuse even the largest int.
template <class Int> constexpr bool isAnswerable(ByteCount bytes) { return (bytes + 1).fits<Int>(); }

struct RecordSizes {
    ByteCount record = 0, initBuffer = 0;

    // The end of a size query that has come to `status`.
    template <class Int> StatusCode answer(StatusCode status, Int* recordSize, Int* initBufferSize) const {
        if (status < 0) return status;
        if (!isAnswerable<Int>(record) || !isAnswerable<Int>(initBuffer)) return StatusSizeTooLarge;
        *recordSize = Int(record.value());
        *initBufferSize = Int(initBuffer.value());
        return status;
    }
};

}  // namespace q6
