// Packed 4:2:2 rows are pairs of pixels in four bytes: Y0, U, Y1, V. A pair fills the four lanes, so that a filtered
// row has the order of a destination row and the column passes of interpolation serve as they are.
#pragma once

#include "geometry/resize/block.h"

namespace q6::resize {

inline constexpr int pairBytes = 4, pixelBytes = 2;

// Tables of a block of destination pairs. Their indices are byte offsets in a source row, of a pixel and of a pair.
struct PairTaps {
    Taps<float> luma, chroma;

    PairTaps from(int64_t pair, int weightsEach) const {
        return {luma.from(2 * pair, weightsEach), chroma.from(pair, weightsEach)};
    }
};

struct PairBlock {
    Rows<const uint8_t> src;  // that indices count from
    Rows<uint8_t> dst;
    int64_t pairs, height;
    PairTaps x;
    Taps<float> y;
};

// Copies of the bytes that the indices name; there are no weights.
void copyNearestPairs(const PairBlock& block);

// With 2, 4 or 6 taps, which can all be read. `ring` has room for taps * ringStride(pairBytes * pairs) floats.
template <int taps> void interpolatePairs(const PairBlock& block, float* ring);

// Linear interpolation that repeats the edges of a source of this size.
void blendPairsReplicating(const PairBlock& block, Size2DL srcSize, float* ring);

}  // namespace q6::resize
