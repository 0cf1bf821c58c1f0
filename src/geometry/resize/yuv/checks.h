// What the records of 4:2:0 and 4:2:2 images share: pixels come in blocks, and offsets and sizes in whole blocks.
#pragma once

#include <kro/resize_yuv.h>

#include <algorithm>

#include "geometry/resize/checks.h"
#include "geometry/resize/sizes.h"

namespace q6::resize {

constexpr int64_t downToEven(int64_t n) { return n & ~int64_t(1); }

// A block is two pixels wide, and `rows` high.
struct Blocks {
    int rows;
    RecordTag tag;

    bool isBelowOne(Size2D size) const { return size.width < 2 || size.height < rows; }
    bool splits(int64_t x, int64_t y) const { return x % 2 != 0 || y % rows != 0; }
    bool splits(Size2D size) const { return splits(size.width, size.height); }

    StatusCode checkSides(bool hasNull, Size2D src, Size2D dst) const {
        if (const StatusCode status = resize::checkSides(hasNull, wide(src), wide(dst))) return status;
        return isBelowOne(src) || isBelowOne(dst) ? StatusBadSize : StatusOk;
    }
    StatusCode statusOfSides(Size2D src, Size2D dst) const {
        return splits(src) || splits(dst) ? WarningRegionReduced : StatusOk;
    }

    // For any record with the members tag and destination().
    template <class Record> StatusCode checkBufferQuery(const Record* record, Size2D size, int* answer) const {
        if (anyNull(record, answer)) return StatusNullPointer;
        if (size.width == 0 || size.height == 0) return answerNothing(WarningNothingDone, answer);
        if (record->tag != tag) return StatusRecordMismatch;
        return isBelowOne(size) ? StatusBadSize : StatusOk;
    }
    template <class Record> StatusCode checkPlace(const Record& record, Point2D offset, Size2D size = {2, 2}) const {
        if (record.tag != tag) return StatusRecordMismatch;
        const Size2DL whole = record.destination();
        if (offset.x < 0 || offset.y < 0 || offset.x >= whole.width || offset.y >= whole.height)
            return StatusOutOfRange;
        if (isBelowOne(size)) return StatusBadSize;
        return splits(offset.x, offset.y) ? StatusNotEven : StatusOk;
    }
    template <class Record>
    StatusCode checkCall(bool hasNull, const Record* record, InterpolationType interpolation, Point2D offset,
                         Size2D size, unsigned border = BorderInMem) const {
        if (size.width == 0 || size.height == 0) return WarningNothingDone;
        if (isBelowOne(size)) return StatusBadSize;
        if (hasNull) return StatusNullPointer;
        if (record->tag != tag || record->interpolation != uint32_t(interpolation)) return StatusRecordMismatch;
        if (const StatusCode status = checkPlace(*record, offset)) return status;
        return border == BorderReplicate || border == BorderInMem ? StatusOk : StatusBadBorder;
    }

    StatusCode statusOfTile(Size2DL whole, Size2D size) const {
        return splits(size) || size.width > whole.width || size.height > whole.height ? WarningRegionReduced : StatusOk;
    }
};

inline Size2DL clippedTo(Size2DL whole, Point2D offset, Size2D size) {
    return {std::min<int64_t>(size.width, whole.width - offset.x),
            std::min<int64_t>(size.height, whole.height - offset.y)};
}

// Every answer has room for aligning the block.
inline bool answer(ByteCount bytes, int* size) {
    return isAnswerable<int>(bytes + alignmentSlack) && (bytes + alignmentSlack).writeTo(size) == StatusOk;
}

}  // namespace q6::resize
