// What lies in a ResizeSpec: the record, then the index tables of rows and columns, then their weights.
#pragma once

#include <kro/types.h>

#include <algorithm>

#include "frame/image.h"
#include "frame/record.h"
#include "frame/sizes.h"
#include "geometry/arguments.h"

namespace q6::resize {

struct ResizeAxis {
    uint32_t srcLen, dstLen;
    uint32_t srcPeriod, dstPeriod;  // the lengths without their common divisor
    int32_t* index;                 // the source pixel at or before each destination position, from -1 on
    float* weights32f;              // a record has one kind of weights at most; the others are null
    double* weights64f;
    int16_t* weightsQ14;
    float* secondWeights;           // of linear antialiasing
    uint32_t headCount, tailCount;  // positions with a tap before the source, and with one behind it
    uint32_t taps;                  // of super-sampling, whose tables hold so many entries a position for one period

    double ratio() const { return double(srcPeriod) / double(dstPeriod); }

    // The most source pixels that a destination pixel covers, wholly or in part, where there is no shift.
    int64_t coveredPixels() const {
        const uint32_t remainder = srcPeriod % dstPeriod;
        return int64_t(srcPeriod / dstPeriod) + (remainder < 2 ? remainder : 2);
    }

    // In super-sampling tables: the first pixel of a position, and the one behind the positions before `end`. A period
    // is taken to end with its own last pixel.
    int64_t firstCovered(int64_t position) const {
        return position / dstPeriod * srcPeriod + index[position % dstPeriod * taps];
    }
    int64_t endCovered(int64_t end) const {
        const int64_t phase = end % dstPeriod, periodStart = end / dstPeriod * srcPeriod;
        return phase == 0 ? periodStart : periodStart + index[phase * taps - 1] + 1;
    }
};

struct ResizeRecord {
    RecordTag tag;
    uint32_t calcType;  // the DataType of the weights; fast cubic and Lanczos records say 32f all the same
    uint32_t interpolation;
    uint32_t radiusX, radiusY;  // half the taps
    uint32_t antialiasing;
    uint32_t borderLeft, borderTop, borderRight, borderBottom;
    ResizeAxis axisY, axisX;
    uint32_t mode;  // HintFast or HintAccurate
    int64_t srcWidth, srcHeight, dstWidth, dstHeight;
    uint32_t dataType;
    float cubicB, cubicC;
    uint8_t* initBuffer;  // the caller's, for a change of mode
    uint32_t lobes;
    uint32_t edgeFlag;  // this and the shifts belong to shifted super-sampling
    double shiftX, shiftY;

    Size2DL destination() const { return {axisX.dstLen, axisY.dstLen}; }

    // What all tiles together read or write, whichever is more: that tells whether memory sets the pace. A destination
    // row reads so many source rows at most.
    int64_t bytesOfAllTiles(int64_t pixelBytes, int64_t rowsEach) const {
        const int64_t rowsRead = std::min(srcHeight, rowsEach * dstHeight);
        return (larger(areaOf({srcWidth, rowsRead}), areaOf({dstWidth, dstHeight})) * pixelBytes).value();
    }
};

// Functions and their _L forms have records of their own.
template <class Int> inline constexpr RecordTag resizeTag = std::is_same_v<Int, int64_t> ? TagResizeL : TagResize;

// Shifted cells that end this close to a pixel's boundary do not reach the next one, and smaller shifts are none.
inline constexpr double tolerance = 1e-10;

inline bool isShifted(const ResizeRecord& record) { return record.shiftX != 0 || record.shiftY != 0; }

// An axis without tables.
ResizeAxis axisOf(int64_t srcLen, int64_t dstLen);

// A record without tag, interpolation and tables; all that the arguments do not tell is 0.
ResizeRecord recordOf(Size2DL src, Size2DL dst);

inline bool isInDestination(const ResizeRecord& record, Point2DL offset) {
    return offset.x >= 0 && offset.y >= 0 && offset.x < record.axisX.dstLen && offset.y < record.axisY.dstLen;
}

// What is left of a tile that begins in the destination.
inline Size2DL clipped(const ResizeRecord& record, Point2DL offset, Size2DL size) {
    const int64_t columns = record.axisX.dstLen - offset.x, rows = record.axisY.dstLen - offset.y;
    return {size.width < columns ? size.width : columns, size.height < rows ? size.height : rows};
}

// Only a size that no offset would make fit is worth a warning.
inline StatusCode statusOfTile(const ResizeRecord& record, Size2DL size) {
    return size.width > record.axisX.dstLen || size.height > record.axisY.dstLen ? WarningRegionReduced : StatusOk;
}

// The source pixel that callers point at for a tile with this offset.
Point2DL sourceOffset(const ResizeRecord& record, Point2DL dstOffset);

}  // namespace q6::resize
