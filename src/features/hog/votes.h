// Gradients as votes for two neighbouring bins. A pixel's vote is the same for all windows that see it.
#pragma once

#include "features/hog/record.h"
#include "filters/border.h"

namespace q6::hog {

struct Vote {
    float lowerWeight, upperWeight;
    uint16_t lowerPlace, upperPlace;  // of the bins in a block's histogram, in bytes
};
static_assert(sizeof(Vote) == 12, "callers' buffers have this much for a pixel");

// One vote for each pixel of a part of the region, packed. The region is at least 4 x 4 pixels.
template <class T, int channels>
void castVotes(Rows<const T> source, Size2DL region, const Rect2DL& part, Border border, const T* borderValue,
               int binCount, Vote* votes);

}  // namespace q6::hog
