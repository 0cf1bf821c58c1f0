// What the difference of two pixels makes them weigh for each other.
//
// weigh(weights, centres, neighbours, spatial, count) writes spatial weight times value weight for `count` pairs of
// pixels, and for a few more: up to a whole block. Lines are read up to a multiple of sixteen pixels.
#pragma once

#include <cmath>

#include "filters/bilateral/lines.h"
#include "frame/rounding.h"

namespace q6::bilateral {

// 8-bit pixels whose weight is listed for every sum of absolute differences. Their windows know what a centre weighs.
template <int channels> struct ListedWeights {
    static constexpr int distances = 255 * channels + 1;
    const float* listed;

    bool areMutual() const { return true; }
    void weigh(float* weights, const Line<float>& centres, const Line<float>& neighbours, float spatial,
               int64_t count) const;
};

enum class Exponent {
    L1,       // (the sum of absolute differences)^2 * factor
    L2,       // (the sum of squared differences) * factor
    oneByOne  // (factor * difference) * difference, for the more accurate exponential of one float; one channel
};

// e^exponent, or 0 unless the exponent lies above the cut-off.
template <class W, int channels> struct ComputedWeights {
    Exponent exponent;
    W factor, cutOff;
    bool differencesAreExact = false;

    // Whether two pixels weigh the same for each other: directed rounding tells a - b from b - a.
    bool areMutual() const { return differencesAreExact || roundsToNearest(); }
    void weigh(W* weights, const Line<W>& centres, const Line<W>& neighbours, W spatial, int64_t count) const;
    // The same for pixels that are their own neighbours: e^0, or 0 for those that are not finite.
    void weighCentres(W* weights, const Line<W>& centres, W spatial, int64_t count) const;
};

// Whether one of the variances is so small that the factor of its exponent is infinite. Times a difference of 0 that is
// NaN, but what it means is clear: only the centre counts, and the source stays as it is.
template <class W> bool smoothNothing(double valueVariance, double spatialVariance) {
    return std::isinf(W(-0.5 / valueVariance)) || std::isinf(W(-0.5 / spatialVariance));
}

// The weights of the differences from 0 to count - 1 in one channel; writes whole blocks.
void listWeights(float* listed, int count, float factor, float cutOff);

}  // namespace q6::bilateral
