// Means over the areas that destination pixels cover: what super-sampling offers once the arguments are checked.
//
// Every destination row is made in three steps. Its source rows are added up by their coverage (row_sums.h), the sums
// are reduced to the destination's width (reduction.h), and the means are rounded. Only the first and the last step
// know the element type.
#pragma once

#include "geometry/resize/record.h"

namespace q6::resize {

// Positions, pixels or rows from `first` to before `end`.
struct Range {
    int64_t first, end;

    int64_t count() const { return end - first; }
};

template <class T> struct Area {
    const ResizeRecord& record;
    Rows<const T> src;  // from the first pixel of the whole source on, which need not exist where nothing covers it
    Rows<T> dst;        // from the first pixel of the whole destination on, likewise
    int channels;       // 1 to 4
    Range x, y;         // of the destination
    bool isLarge;       // the whole image, all planes included
    uint8_t* buffer;    // room for a row of floats as wide as the covered source, and 128 bytes

    Area part(Range columns, Range rows) const { return {record, src, dst, channels, columns, rows, isLarge, buffer}; }
};

// The area of a call: `src` points at the source pixel `origin`, and `dst` at the tile.
template <class T>
Area<T> areaOfTile(const ResizeRecord& record, Rows<const T> src, Point2DL origin, Rows<T> dst, Point2DL offset,
                   Size2DL size, int channels, bool isLarge, uint8_t* buffer) {
    return {record,
            src.from(-origin.x * channels, -origin.y),
            dst.from(-offset.x * channels, -offset.y),
            channels,
            {offset.x, offset.x + size.width},
            {offset.y, offset.y + size.height},
            isLarge,
            buffer};
}

// For records without a shift; the area lies in the destination.
template <class T> void averageArea(const Area<T>& area);

// For records with a shift; the area is the tile as it was asked for. False if the image misses it.
template <class T> bool averageShiftedArea(const Area<T>& area);

// ---- Between the files of this folder

// By the tables alone, whose pixel (0, 0) is the source pixel `tableOrigin`. Columns that are not `readable` count as
// 0.
template <class T> void averageByTables(const Area<T>& area, Point2DL tableOrigin, Range readable);

// Some ratios of bytes, where integers give the same results. It takes whole periods, and tells which it took: perhaps
// none.
Area<uint8_t> averageInIntegers(const Area<uint8_t>& area);

}  // namespace q6::resize
