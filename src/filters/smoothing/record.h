// The record of the least-squares smoothing, and the sizes that follow from a region.
#pragma once

#include "transforms/image/fourier.h"

namespace q6::smoothing {

// At the very start of the caller's block, so at any address: use load() and store().
struct SmoothingRecord {
    static constexpr int bytes = 128;  // then the transform's block, then the denominator

    uint32_t filterType;
    const void* dftSpec;
    const float* denominator;  // see Denominator
    float lambda;
    double epsilon, power, exponentOrSigma, penaltyC;

    const transforms::FourierRecord2D& transform() const { return *recordIn<transforms::FourierRecord2D>(dftSpec); }

    // There is no tag. But an initialiser leaves whole blocks of 64 bytes between the two pointers.
    bool looksBuilt() const {
        const uintptr_t between = uintptr_t(denominator) - uintptr_t(dftSpec);
        return dftSpec && between > 0 && between % 64 == 0 && between <= INT32_MAX;
    }
};

// In a packed spectrum the first column is real, and the last one if the width is even. The others are complex pairs.
inline bool isRealColumn(int64_t x, int64_t width) { return x == 0 || (x == width - 1 && width % 2 == 0); }

// A multiplier for every float of a packed spectrum, in a row for each of its columns. The values of a pair of columns,
// real part first, run through both of their rows.
template <class Float> struct Denominator {
    Float* first;
    Size2DL region;

    static int64_t step(Size2DL region) { return roundedUp(region.height * int64_t(sizeof(float)), 64); }

    // Of the spectrum's float (x, y), at any address.
    Float* at(int64_t x, int64_t y) const {
        const Rows<Float> rows = {first, step(region)};
        if (isRealColumn(x, region.width)) return rows.at(y, x);
        const int64_t part = (x - 1) % 2, firstRow = x - part, place = 2 * y + part;
        return place < region.height ? rows.at(place, firstRow) : rows.at(place - region.height, firstRow + 1);
    }
};

inline int64_t planeStep(Size2DL region) { return roundedUp(region.width * int64_t(sizeof(float)), 64); }

inline Rows<float> takePlane(Cursor& block, Size2DL region) {
    return {(float*)block.take<uint8_t>(ByteCount(planeStep(region)) * region.height, 64), planeStep(region)};
}

}  // namespace q6::smoothing
