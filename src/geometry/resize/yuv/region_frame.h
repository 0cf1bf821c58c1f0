// The frame of a 4:2:2 image that is resized without a record: the pairs with a tap outside the source, and some of
// their neighbours. It is made sample by sample, with orders of addition of its own, and rounds halves up.
#pragma once

#include "geometry/resize/yuv/pairs.h"

namespace q6::resize {

// Rows at the top and at the bottom, and pairs at the ends of the rows between them. They do not overlap.
struct Frame {
    int64_t top, bottom, left, right;
};

// With 2, 4 or 6 taps, which may all lie outside the source.
template <int taps> void writeFrame(const PairBlock& image, Size2DL srcSize, Frame frame);

}  // namespace q6::resize
