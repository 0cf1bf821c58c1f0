// The tables of super-sampling: which source pixels the positions of one period cover, and how much of each.
//
// Every position has `taps` entries. Their pixels follow each other; entries that are left over repeat the last pixel
// with a weight of 0. Weights are lengths in source pixels, and are not divided by their sum. Zeros follow the
// weights of the columns, so that four can be loaded from any entry on.
#pragma once

#include "geometry/resize/record.h"

namespace q6::resize {

// A shift of the destination's grid, in source pixels.
struct SourceShift {
    SourceShift(const ResizeAxis& axis, double shift);

    bool addsTap() const { return fraction > 0; }
    bool splitsFirstPixel() const;
    // The source pixel that the tables call 0. Only for shifts that leave something of the image in a tile.
    int64_t tableOrigin() const { return -int64_t(whole) - (splitsFirstPixel() ? 1 : 0); }

    double whole, fraction;
};

// Makes a record with sizes, and perhaps shifts, one for super-sampling, with its tables in `block`.
void addCoverage(ResizeRecord& record, Cursor& block);

}  // namespace q6::resize
