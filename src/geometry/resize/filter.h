// The record of the resize filter. It lies at the caller's very address, so it is read and written as a whole, with
// load() and store(); behind it stand its tables and the work area.
//
// Destination positions repeat every dstPeriod pixels, and each of these phases has weights of its own. Position
// k * dstPeriod + i reads tapCount pixels from k * srcPeriod + phaseBase[i] - halfWidth on.
#pragma once

#include <kro/resize.h>

#include "frame/image.h"
#include "frame/record.h"

namespace q6::resize {

inline constexpr int filterWeightBits = 9;

struct ResizeFilterAxis {
    int32_t srcLen, dstLen, srcPeriod, dstPeriod;
    float startPos;  // of destination position 0, in the source
    int32_t halfWidth, tapCount;
    float** realWeights;   // a row of taps for every phase
    int32_t** intWeights;  // likewise, with filterWeightBits after the point
    float* realWeightSums;
    int32_t* phaseBase;
    int32_t* phaseOnPixel;

    bool keepsLength() const { return srcLen == dstLen; }
    int64_t paddedTaps() const { return roundedUp(int64_t(tapCount), 8); }
};

struct ResizeFilterRecord {
    ResizeFilterAxis vertical, horizontal;
    RecordTag tag;
    int32_t filterKind, lobes;
    uint8_t* workBuffer;  // one row between the passes, of lineBytes(), then room for a copy of the source
    // What the horizontal pass multiplies by: paddedTaps() weights a phase. If the ratio has groups, a second such
    // table with their coarser weights follows.
    int16_t* packedWeights;
};

// A row behind a border of halfWidth + 1 pixels, up to where the padded taps of the last position reach.
inline int64_t lineBytes(const ResizeFilterAxis& x) { return x.srcLen + x.paddedTaps(); }

// At common ratios, whole groups of so many pixels of a row have weights with one bit less. 0 for other ratios.
int groupOf(const ResizeFilterAxis& x);

// Fills a phase's row of integers so that they add up to `total`, if that keeps its symmetry.
void integerWeights(int32_t* to, const float* real, int taps, float sum, bool isOnPixel, int total);

}  // namespace q6::resize
