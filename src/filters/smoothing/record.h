// The record of the least-squares smoothing, and the sizes that follow from a region.
#pragma once

#include "transforms/image/fourier.h"

namespace q6::smoothing {

// At the very start of the caller's block, so at any address: use load() and store().
struct SmoothingRecord {
    static constexpr int bytes = 128;  // then the transform's block, then the denominator

    uint32_t filterType;
    const void* dftSpec;
    const float* denominator;  // a multiplier for every float of a packed spectrum, without gaps
    float lambda;
    double epsilon, power, exponentOrSigma, penaltyC;

    const transforms::FourierRecord2D& transform() const { return *recordIn<transforms::FourierRecord2D>(dftSpec); }
};

inline int64_t planeStep(Size2DL region) { return roundedUp(region.width * int64_t(sizeof(float)), 64); }

inline Rows<float> takePlane(Cursor& block, Size2DL region) {
    return {(float*)block.take<uint8_t>(ByteCount(planeStep(region)) * region.height, 64), planeStep(region)};
}

}  // namespace q6::smoothing
